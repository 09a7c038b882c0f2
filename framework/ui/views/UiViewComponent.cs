using System.Text.RegularExpressions;
using Engine.Canvas;
using Engine.Canvas.Screens;
using Engine.Content;
using Engine.Objects;
using Framework.Base;
using Framework.Services;

namespace Framework.Ui;

/// <summary>A control of a view, under the key by which the screen's business knows it.</summary>
[Authored]
public class UiElement
{
    public string Key = "";

    /// <summary>An object that gets the element's data too, if it can take them.</summary>
    public EngineObject? Setter;

    /// <summary>A parameter for the setter: a format or an option.</summary>
    public string Parameter = "";

    public UiBehaviour? Element;

    /// <summary>The object to show and hide, if the control is only a part of it, as a list is of its frame.</summary>
    public GameObject? Whole;

    public UiElement() { }

    public UiElement(UiBehaviour element, EngineObject? setter, string parameter)
    {
        Element = element;
        Setter = setter;
        Parameter = parameter;
    }
}

[Authored]
public class UiElementCollection
{
    public List<UiElement> elements = [];

    public UiElement? Find(string key) => elements.Find(element => element.Key == key);

    public T? Find<T>(string key) where T : class => Find(key)?.Element as T;
}

/// <summary>Stands on the root of a view and lists what is in it.</summary>
public partial class UiViewComponent : UiBehaviour, IViewRoot
{
    public UiElementCollection elements = new();
    public List<UiMount> Mounts = [];

    /// <summary>Parts of the view that join the screen's node.</summary>
    public List<UiComponent> UiComponents = [];

    /// <summary>The parts that have a depth, from back to front.</summary>
    public List<UiBehaviour> UiDepthElements = [];

    public List<LocalizationComponentItem> LocalizationComponentItems = [];

    public virtual void SetDepth(int depth) { }

    /// <summary>Takes the parts of a view that was read from its file.</summary>
    public void SetElements(IReadOnlyList<KeyedElement> keyed)
    {
        foreach (var (key, thing, control, setter, parameter) in keyed)
            elements.elements.Add(new(control, setter, parameter) { Key = key, Whole = thing });
        Collect(GameObject);
    }

    /// <summary>Lists the Chinese texts of the view, each under its hash, for tools that have them translated.</summary>
    public void CollectText()
    {
        LocalizationComponentItems.Clear();
        var parts = new List<UiBehaviour>();
        GameObject.GetComponentsInChildren(parts, includeInactive: true);
        foreach (var part in parts)
        {
            if (part is Label label)
                Add(label, 0, label.Text);
            for (var i = 0; part is Dropdown dropdown && i < dropdown.Options.Count; i++)
                Add(dropdown, i, dropdown.Options[i].Text);
        }

        void Add(UiBehaviour part, int index, string text)
        {
            if (Chinese().IsMatch(text))
                LocalizationComponentItems.Add(new() { component = part, Index = index, localizationKey = EncryptUtil.Md5(text)! });
        }
    }

    [GeneratedRegex("[一-龥]")]
    private static partial Regex Chinese();

    /// <summary>Collects the parts below an object, but not those of inner views and list items.</summary>
    private void Collect(GameObject thing)
    {
        var parts = new List<UiBehaviour>();
        thing.GetComponents(parts);
        if (thing != GameObject && parts.Exists(part => part is UiViewComponent))
            return;
        Mounts.AddRange(parts.OfType<UiMount>());
        UiComponents.AddRange(parts.OfType<UiComponent>());
        UiDepthElements.AddRange(parts.Where(part => part is IUiDepthElement));
        for (var i = 0; i < thing.Transform.ChildCount; i++)
            Collect(thing.Transform.GetChild(i).GameObject);
    }
}

/// <summary>A view with a canvas of its own, which is drawn at the view's depth.</summary>
public class UiPanel : UiViewComponent
{
    private UiCanvas? canvas;
    private int depth;

    public override void SetDepth(int depth)
    {
        this.depth = depth;
        Apply();
    }

    protected override void OnCreated()
    {
        canvas = CanvasOf(GameObject);
        Apply();
    }

    protected override void OnStarted() => Apply();

    /// <summary>The canvas of an object; where there is none, it gets one that takes touches.</summary>
    internal static UiCanvas CanvasOf(GameObject thing)
    {
        if (thing.GetComponent<UiCanvas>() is { } there)
            return there;
        var made = thing.AddComponent<UiCanvas>();
        thing.AddComponent<CanvasRaycaster>();
        return made;
    }

    private void Apply()
    {
        if (canvas == null)
            return;
        canvas.HasOwnSorting = true;
        canvas.SortingOrder = depth;
    }
}
