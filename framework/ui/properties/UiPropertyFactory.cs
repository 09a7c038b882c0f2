using Framework.Base;
using Orvek.Canvas;

namespace Framework.Ui;

public interface IUiPropertyFactory
{
    /// <summary>Makes a property of this kind for an element; null if this factory doesn't.</summary>
    T? Create<T>(object element) where T : class, IUiProperty;
}

/// <summary>Asks whoever makes bound properties, in the order in which they were added.</summary>
public class UiPropertyFactory
{
    private readonly List<IUiPropertyFactory> subs = [];

    public static UiPropertyFactory Instance => Singleton<UiPropertyFactory>.Instance;

    public void AddFactory(IUiPropertyFactory factory) => subs.Add(factory);

    public T? Create<T>(object element) where T : class, IUiProperty
    {
        foreach (var factory in subs)
        {
            if (factory.Create<T>(element) is { } made)
                return made;
        }
        return null;
    }
}

/// <summary>Makes the bound properties of the canvas's controls.</summary>
public class CanvasPropertyFactory : IUiPropertyFactory
{
    /// <summary>The properties by kind. For a kind the first row counts that it is or derives from.</summary>
    private static readonly (Type Kind, Func<UiProperty> Make)[] Kinds =
    [
        (typeof(IUiText), () => new UiText()),
        (typeof(IUiProgress), () => new UiProgress()),
        (typeof(IUiImage), () => new UiImage()),
        (typeof(IUiActive), () => new UiActive()),
        (typeof(IUiNumber), () => new UiNumber()),
        (typeof(IUiSelectedAction), () => new UiSelectedAction()),
        (typeof(IUiUnChanegdList), () => new UnChangedUiList()),
        (typeof(IUiList), () => new UiList()),
        (typeof(IUiSelectedIndex), () => new UiSelectedIndex()),
        (typeof(IUiSelectedKey), () => new UiSelectedKey()),
        (typeof(IUiToggle), () => new UiToggle()),
        (typeof(IUiFixedMap), () => new UiFixedMap()),
        (typeof(IUiSelectable), () => new UiSelectable()),
        (typeof(IUiDropDown), () => new UiDropdown()),
        (typeof(IUiRect), () => new UiRect()),
    ];

    private static bool _isAdded;

    public static void Initilize()
    {
        if (_isAdded)
            return;
        _isAdded = true;
        UiPropertyFactory.Instance.AddFactory(Singleton<CanvasPropertyFactory>.Instance);
    }

    public T? Create<T>(object element) where T : class, IUiProperty
    {
        if (element is not UiElement)
            return null;
        foreach (var (kind, make) in Kinds)
        {
            if (kind.IsAssignableFrom(typeof(T)))
                return make() as T;
        }
        return null;
    }
}
