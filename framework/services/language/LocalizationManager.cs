using Engine.Canvas;
using Engine.Content;
using Engine.Drawing;
using Engine.Machine;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;

namespace Framework.Services;

/// <summary>Supplies the texts of a language.</summary>
public interface ILocalizationTextLoader
{
    /// <summary>Calls back once, with the texts by their keys, or null for some. The address is the language's name.</summary>
    void LoadDataAsync(string address, Action<Dictionary<string, string?>> callback);
}

/// <summary>An element of a view, or a picture in the world, that depends on the language.</summary>
[Authored]
public class LocalizationComponentItem
{
    public Behaviour? component;

    /// <summary>The key of the text or picture. Without one the element stays as it is.</summary>
    public string localizationKey = "";

    /// <summary>What is shown if the key has no text in the language.</summary>
    public string defaultValue = "";

    /// <summary>The index of a drop-down's option.</summary>
    public int Index;

    /// <summary>Whether an image takes the size of its new picture, and not the one that it had at first.</summary>
    public bool setNativeSize;

    [NonSerialized]
    public float2 originalImageSize;
}

public delegate void LocalizationChangeHandler();

/// <summary>Keeps the texts of the chosen language, and puts them into the elements of views.</summary>
public class LocalizationManager : RunnableComponent, IDestroyable
{
    public const string LocalizeLanKey = "Localization_Current_Language";

    public const int Chinese = 6;
    public const int English = 10;
    public const int ChineseSimplified = 40;
    public const int Unknown = 42;

    /// <summary>The languages: first the name, which is the address of the texts, then the codes that systems use for it.</summary>
    private static readonly string[][] Languages =
    [
        ["Afrikaans", "af"], ["Arabic", "ar"], ["Basque", "eu"], ["Belarusian", "be"], ["Bulgarian", "bg"], ["Catalan", "ca"],
        ["Chinese", "zh"], ["Czech", "cs"], ["Danish", "da"], ["Dutch", "nl"], ["English", "en"], ["Estonian", "et"], ["Faroese", "fo"],
        ["Finnish", "fi"], ["French", "fr"], ["German", "de"], ["Greek", "el"], ["Hebrew", "he"], ["Hungarian", "hu"],
        ["Icelandic", "is"], ["Indonesian", "id"], ["Italian", "it"], ["Japanese", "ja"], ["Korean", "ko"], ["Latvian", "lv"],
        ["Lithuanian", "lt"], ["Norwegian", "no", "nb", "nn"], ["Polish", "pl"], ["Portuguese", "pt"], ["Romanian", "ro"],
        ["Russian", "ru"], ["SerboCroatian", "sh", "sr", "hr", "bs"], ["Slovak", "sk"], ["Slovenian", "sl"], ["Spanish", "es"],
        ["Swedish", "sv"], ["Thai", "th"], ["Turkish", "tr"], ["Ukrainian", "uk"], ["Vietnamese", "vi"], ["ChineseSimplified"],
        ["ChineseTraditional", "zh_TW", "zh_HK", "zh_MO"], ["Unknown"],
    ];

    /// <summary>The listeners, in a list since items come and go while they scroll: a delegate would be built anew each time.</summary>
    private static readonly List<LocalizationChangeHandler> Handlers = [];

    private readonly Dictionary<int, string> m_CodeDic = [];
    private Dictionary<string, string?> m_LocalDic = [];
    private ILocalizationTextLoader? m_CurLocalizationTextLoader;

    /// <summary>The pictures that elements show, to be given back.</summary>
    private readonly Dictionary<Behaviour, Sprite> _pictures = [];

    public LocalizationManager() => Instance = this;

    public static LocalizationManager? Instance { get; private set; }

    /// <summary>Raised once the texts of a language are there.</summary>
    public static event LocalizationChangeHandler LocalizationChangeEvent
    {
        add => Handlers.Add(value);
        remove => Handlers.Remove(value);
    }

    public int CurLanguage { get; set; }

    /// <summary>The language of the device. Chinese counts as simplified unless the country says otherwise.</summary>
    public static int SystemLanguageType
    {
        get
        {
            var system = Device.Language;
            var number = Array.FindLastIndex(Languages, language => language.Contains(system) || language.Contains(system.Split('_')[0]));
            return number < 0 ? Unknown : number == Chinese ? ChineseSimplified : number;
        }
    }

    public virtual void Destroy()
    {
        if (Instance == this)
            Instance = null;
    }

    public void Init(ILocalizationTextLoader loader)
    {
        m_CurLocalizationTextLoader = loader;
        LoadLanaguage();
    }

    public void LoadLanaguage()
    {
        var stored = Preferences.Current.GetInt(LocalizeLanKey, English);
        CurLanguage = stored >= 0 && stored < Languages.Length ? stored : English;
        LoadData();
    }

    /// <summary>Loads the texts of the chosen language. They are ignored if another one was chosen meanwhile.</summary>
    public void LoadData()
    {
        var language = CurLanguage;
        m_CurLocalizationTextLoader?.LoadDataAsync(Languages[language][0], texts =>
        {
            if (language != CurLanguage)
                return;
            m_LocalDic = new(texts);
            foreach (var handler in Handlers.ToArray())
            {
                try { handler(); }
                catch (Exception exception) { Log.Exception(exception); }
            }
        });
    }

    public void ChangeLanguage(int language)
    {
        if (language == CurLanguage)
            return;
        CurLanguage = language;
        Preferences.Current.SetInt(LocalizeLanKey, language);
        Preferences.Current.Save();
        LoadData();
    }

    public void _SwitchLanguage() => ChangeLanguage(CurLanguage == English ? ChineseSimplified : English);

    public void SetCodes(Dictionary<int, string>? codes)
    {
        foreach (var (code, key) in codes ?? [])
            m_CodeDic.Add(code, key);
    }

    /// <summary>The text of a key, or the key itself if the language doesn't know it.</summary>
    public string? GetLocalizedText(string key)
    {
        if (m_LocalDic.Count == 0)
            Log.Warn("Miss Code :m_CodeDic is null", [key]);
        if (m_LocalDic.TryGetValue(key, out var text))
            return text?.Replace("\\n", "\n");
        Log.Warn("Localization: Miss localized text key: " + key);
        return key;
    }

    public string? GetLocalizedText(string key, object argument) => Format(GetLocalizedText(key), argument);

    public string? GetLocalizedText(string key, object argument1, object argument2) => Format(GetLocalizedText(key), argument1, argument2);

    public string? GetLocalizedTextByCode(int code)
    {
        if (m_CodeDic.Count == 0)
            Log.Error("Localization: Miss Code :m_CodeDic is null", [code]);
        if (m_CodeDic.TryGetValue(code, out var key))
            return GetLocalizedText(key);
        Log.Error("Localization: Miss Code :{0} text", code);
        return null;
    }

    public static void AddChanEvent(LocalizationChangeHandler handler) => LocalizationChangeEvent += handler;

    public static void RemoveChanEvent(LocalizationChangeHandler handler) => LocalizationChangeEvent -= handler;

    public void LocalizationChanged(List<LocalizationComponentItem> items)
    {
        foreach (var item in items)
        {
            if (item.localizationKey.Length > 0 && !Lifetime.IsMissing(item.component))
                Apply(item, Translate(item));
        }
    }

    public static void LoadLocalizationAssetAsync<T>(string address, Action<T?> callBack) where T : EngineObject =>
        ResManager.Instance.GetResAsync<T>(address).Then(request => callBack(request.GetResult()));

    private static string? Format(string? text, params object[] arguments) =>
        string.IsNullOrEmpty(text) ? text : string.Format(text, arguments);

    private string Translate(LocalizationComponentItem item) => GetLocalizedText(item.localizationKey) ?? item.defaultValue;

    private void Apply(LocalizationComponentItem item, string text)
    {
        switch (item.component)
        {
            case Label label:
                label.Text = text;
                break;
            case Dropdown dropdown:
                dropdown.Options[item.Index] = dropdown.Options[item.Index] with { Text = text };
                dropdown.RefreshShownValue();
                break;
            case Image or SpriteRenderer:
                if (item.component is Image image && item.originalImageSize == default)
                    item.originalImageSize = image.RectTransform.Rect.Size;
                LoadLocalizationAssetAsync<Sprite>(text, sprite => Take(item, text, sprite));
                break;
        }
    }

    private void Take(LocalizationComponentItem item, string address, Sprite? sprite)
    {
        foreach (var (gone, picture) in _pictures)
        {
            if (Lifetime.IsMissing(gone) && _pictures.Remove(gone))
                ResManager.Instance.RecycleRes(picture);
        }
        if (sprite == null)
            return;
        // It may have arrived after its view was closed, or another language chosen.
        if (Lifetime.IsMissing(item.component) || Translate(item) != address)
        {
            ResManager.Instance.RecycleRes(sprite);
            return;
        }
        var before = _pictures.GetValueOrDefault(item.component);
        _pictures[item.component] = sprite;
        Show(item, sprite);
        ResManager.Instance.RecycleRes(before);
    }

    private static void Show(LocalizationComponentItem item, Sprite sprite)
    {
        if (item.component is SpriteRenderer renderer)
        {
            renderer.Sprite = sprite;
            return;
        }
        var image = (Image)item.component!;
        image.Sprite = sprite;
        if (item.setNativeSize)
        {
            image.SetNativeSize();
            return;
        }
        image.RectTransform.SetSize(0, item.originalImageSize.X);
        image.RectTransform.SetSize(1, item.originalImageSize.Y);
    }
}
