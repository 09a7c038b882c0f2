/*
 * Looks up texts by key for the current language and writes them into labels, drop-downs and
 * images. Init takes the loader and reads the stored language, then LoadData asks for its texts
 * and raises LocalizationChangeEvent when they arrive. Changing the language stores the choice and
 * goes the same way. Views pass their elements to LocalizationChanged, which resolves the keys;
 * for an image the resolved text is the address of a sprite that is loaded separately.
 */
using Engine.Canvas;
using Engine.Content;
using Engine.Drawing;
using Engine.Machine;
using Engine.Objects;
using Framework.Base;

namespace Framework.App;

/// <summary>Supplies the texts of a language.</summary>
public interface ILocalizationTextLoader
{
    /// <summary>Calls back once, with the texts by their keys. The address is the language's name.</summary>
    void LoadDataAsync(string address, Action<Dictionary<string, string>> callback);
}

/// <summary>An element of a view whose text or picture depends on the language.</summary>
[Authored]
public class LocalizationComponentItem
{
    public UiBehaviour? component;

    /// <summary>Without one the element stays as it is.</summary>
    public string localizationKey = "";

    public string defaultValue = "";

    /// <summary>Of a drop-down's options.</summary>
    public int Index;

    /// <summary>Whether an image takes the size of its new picture, and not the one that it had at first.</summary>
    public bool setNativeSize;

    /// <summary>
    /// Filled by Apply the first time a picture is replaced; a zero size means that it has not been
    /// measured yet.
    /// </summary>
    [NonSerialized]
    public float2 originalImageSize;
}

public delegate void LocalizationChangeHandler();

/// <summary>Keeps the texts of the chosen language, and puts them into the elements of views.</summary>
public class LocalizationManager : RunnableComponent
{
    public const string LocalizeLanKey = "Localization_Current_Language";

    /// <summary>
    /// These numbers are positions in Languages: 6 is "Chinese", 10 "English" and 40
    /// "ChineseSimplified". The chosen number is also what the preferences store, so reordering the
    /// names would change the meaning of saved choices.
    /// </summary>
    public const int Chinese = 6;
    public const int English = 10;
    public const int ChineseSimplified = 40;

    private static readonly string[] Languages =
    [
        "Afrikaans", "Arabic", "Basque", "Belarusian", "Bulgarian", "Catalan", "Chinese", "Czech", "Danish", "Dutch", "English",
        "Estonian", "Faroese", "Finnish", "French", "German", "Greek", "Hebrew", "Hungarian", "Icelandic", "Indonesian", "Italian",
        "Japanese", "Korean", "Latvian", "Lithuanian", "Norwegian", "Polish", "Portuguese", "Romanian", "Russian", "SerboCroatian",
        "Slovak", "Slovenian", "Spanish", "Swedish", "Thai", "Turkish", "Ukrainian", "Vietnamese", "ChineseSimplified",
        "ChineseTraditional", "Unknown",
    ];

    /// <summary>
    /// Maps a numeric code to a text key, not to a text, so codes stay valid across languages.
    /// </summary>
    private readonly Dictionary<int, string> m_CodeDic = [];
    private Dictionary<string, string> m_LocalDic = [];
    private ILocalizationTextLoader? m_CurLocalizationTextLoader;

    public LocalizationManager() => Instance = this;

    public static LocalizationManager? Instance { get; private set; }

    /// <summary>Raised once the texts of a language are there.</summary>
    public static event LocalizationChangeHandler? LocalizationChangeEvent;

    public int CurLanguage { get; set; }

    /// <summary>That of the device, where the program can tell it. Chinese counts as simplified.</summary>
    public static int SystemLanguageType
    {
        get
        {
            // Judges by the start of LANG: "zh_TW.UTF-8" gives 41, "ChineseTraditional", and
            // "en_US" gives 10. Anything else, an unset variable included, gives 40.
            var code = Environment.GetEnvironmentVariable("LANG") ?? "";
            return code.StartsWith("zh_TW", StringComparison.Ordinal) ? ChineseSimplified + 1
                : code.StartsWith("en", StringComparison.Ordinal) ? English : ChineseSimplified;
        }
    }

    public void Init(ILocalizationTextLoader loader)
    {
        m_CurLocalizationTextLoader = loader;
        LoadLanaguage();
    }

    public void LoadLanaguage()
    {
        // Without a stored choice the language is English; the device's language is not consulted
        // here.
        CurLanguage = Preferences.Current.GetInt(LocalizeLanKey, English);
        LoadData();
    }

    /// <summary>
    /// The language's name is the address, so CurLanguage must be an index into Languages. Until
    /// the callback runs, lookups still answer from the previous texts. The dictionary is copied,
    /// so later changes to the loader's own one don't show here, and it is replaced before the
    /// event so that handlers read the new texts.
    /// </summary>
    public void LoadData() => m_CurLocalizationTextLoader?.LoadDataAsync(Languages[CurLanguage], texts =>
    {
        m_LocalDic = new(texts);
        LocalizationChangeEvent?.Invoke();
    });

    public void ChangeLanguage(int language)
    {
        // Choosing the current language again neither saves nor reloads, and so raises no event.
        if (language == CurLanguage)
            return;
        CurLanguage = language;
        Preferences.Current.SetInt(LocalizeLanKey, language);
        Preferences.Current.Save();
        LoadData();
    }

    /// <summary>
    /// Any language other than English leads to English, so 6 goes to 10, and from there to 40.
    /// </summary>
    public void _SwitchLanguage() => ChangeLanguage(CurLanguage == English ? ChineseSimplified : English);

    public void SetCodes(Dictionary<int, string>? codes)
    {
        // Null adds nothing. Codes add up over several calls, and one that is already there makes
        // Add throw.
        foreach (var (code, key) in codes ?? [])
            m_CodeDic.Add(code, key);
    }

    /// <summary>The key itself where there is no text for it.</summary>
    public string GetLocalizedText(string key)
    {
        if (m_LocalDic.Count == 0)
            Log.Warn("Miss Code :m_CodeDic is null", [key]);
        // Texts carry line breaks as a backslash followed by n, which become real ones here.
        if (m_LocalDic.TryGetValue(key, out var text))
            return text.Replace("\\n", "\n");
        Log.Warn("Localization: Miss localized text key: " + key);
        return key;
    }

    /// <summary>
    /// The text is looked up first and then filled in: "Level {0}" with 3 gives "Level 3". A key
    /// without a text is itself used as the format.
    /// </summary>
    public string GetLocalizedText(string key, object argument) => Format(GetLocalizedText(key), argument);

    public string GetLocalizedText(string key, object argument1, object argument2) => Format(GetLocalizedText(key), argument1, argument2);

    public string? GetLocalizedTextByCode(int code)
    {
        if (m_CodeDic.Count == 0)
            Log.Error("Localization: Miss Code :m_CodeDic is null", [code]);
        // Two steps, from code to key and from key to text. Null means that the code is unknown; a
        // known code whose key has no text returns the key.
        if (m_CodeDic.TryGetValue(code, out var key))
            return GetLocalizedText(key);
        Log.Error("Localization: Miss Code :{0} text", code);
        return null;
    }

    /// <summary>
    /// The event is static and outlives any one manager, so a handler stays referenced until it is
    /// removed with the same delegate.
    /// </summary>
    public static void AddChanEvent(LocalizationChangeHandler handler) => LocalizationChangeEvent += handler;

    public static void RemoveChanEvent(LocalizationChangeHandler handler) => LocalizationChangeEvent -= handler;

    public void LocalizationChanged(List<LocalizationComponentItem> items)
    {
        foreach (var item in items)
        {
            // Elements without a key, or whose component is gone, are passed over, so a list may
            // outlast parts of its view.
            if (item.localizationKey.Length > 0 && !Lifetime.IsMissing(item.component))
                Apply(item, GetLocalizedText(item.localizationKey));
        }
    }

    public static void LoadLocalizationAssetAsync<T>(string address, Action<T?> callBack) where T : EngineObject =>
        ResManager.Instance.GetResAsync<T>(address).Then(request => callBack(request.GetResult()));

    private static string Format(string text, params object[] arguments) => text.Length == 0 ? text : string.Format(text, arguments);

    private static void Apply(LocalizationComponentItem item, string text)
    {
        switch (item.component)
        {
            case Label label:
                label.Text = text;
                break;
            case Dropdown dropdown:
                // The option is replaced by a copy with only its text changed, which keeps its
                // other values. Index must lie within the options.
                dropdown.Options[item.Index] = dropdown.Options[item.Index] with { Text = text };
                dropdown.RefreshShownValue();
                break;
            case Image image:
                // Measured before the first new picture is shown, and only once, so that later
                // language changes return to the authored size and not to that of an earlier
                // picture.
                if (item.originalImageSize == default)
                    item.originalImageSize = image.RectTransform.Rect.Size;
                LoadLocalizationAssetAsync<Sprite>(text, sprite => Show(item, image, sprite));
                break;
        }
    }

    private static void Show(LocalizationComponentItem item, Image image, Sprite? sprite)
    {
        // The sprite arrives later, when the image may have been destroyed; a failed load without
        // a result leaves the old picture.
        if (sprite == null || Lifetime.IsMissing(image))
            return;
        image.Sprite = sprite;
        if (item.setNativeSize)
        {
            image.SetNativeSize();
            return;
        }
        // Axis 0 is the width and axis 1 the height.
        image.RectTransform.SetSize(0, item.originalImageSize.X);
        image.RectTransform.SetSize(1, item.originalImageSize.Y);
    }
}
