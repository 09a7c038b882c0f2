/*
 * Gives a business its bound properties by key, making each at the first request and keeping it
 * until Destroy. Initialize must come first, since it sets the view that GetProperty searches and
 * the business that new properties are bound to. It also has DefaultReactCanvas connect the input
 * handlers, where the provider has a view component.
 */
using Framework.Base;

namespace Framework.Ui;

/// <summary>Binds the elements that a business asks for, once for each key and kind, and brings it the player's deeds.</summary>
public class UiPropertyManger
{
    private readonly List<IUiProperty> properties = new(8);
    private IUieleProvider? view;
    private IComponent business = null!;

    public void Initialize(IUieleProvider? provider, IComponent owner)
    {
        view = provider;
        business = owner;
        var wired = provider switch
        {
            UiView_Canvas canvas => canvas.Component,
            AbstractItemBusiness item => item.Item,
            AbstractFixedMapItemBusiness item => item.Item,
            _ => null,
        };
        if (wired != null)
            DefaultReactCanvas.Process(wired, owner);
    }

    public T? GetProperty<T>(string key) where T : class, IUiProperty
    {
        foreach (var known in properties)
        {
            // Kind and key must both fit, so one element can have several properties of different
            // kinds.
            if (known is T fits && known.Key == key)
                return fits;
        }
        var element = view?.FindUiele(key);
        if (element == null)
        {
            Log.Warn("find uielement " + key + " is null");
            return null;
        }
        if (UiPropertyFactory.Instance.Create<T>(element) is not { } made)
            return null;
        // Only a property that could be initialized is kept. A failed one is destroyed and not
        // remembered, so the next request tries again.
        if (made.Initialize(key, element, business, true))
        {
            properties.Add(made);
            return made;
        }
        (made as IDestroyable)?.Destroy();
        return null;
    }

    public void Destroy()
    {
        foreach (var property in properties)
            (property as IDestroyable)?.Destroy();
        properties.Clear();
    }
}
