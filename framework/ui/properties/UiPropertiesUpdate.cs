using Framework.Base;

namespace Framework.Ui;

/// <summary>Applies, at the end of each late frame, the properties that were marked as changed.</summary>
public static class UiPropertiesUpdate
{
    private static readonly List<IUiProperty> Waiting = new(128);

    public static void Registry(IUiProperty? property)
    {
        if (property is not { HasRegistered: false })
            return;
        Waiting.Add(property);
        property.HasRegistered = true;
    }

    public static void UnRegistry(IUiProperty? property)
    {
        if (property is not { HasRegistered: true })
            return;
        Waiting.Remove(property);
        property.HasRegistered = false;
    }

    /// <summary>Applies all changed properties, also those that change meanwhile.</summary>
    public static void Update()
    {
        for (var i = 0; i < Waiting.Count; i++)
        {
            var property = Waiting[i];
            property.HasRegistered = false;
            if (property.IsDisposed)
                continue;
            try { property.Apply(); }
            catch (Exception exception) { Log.Exception(exception); }
        }
        Waiting.Clear();
    }
}
