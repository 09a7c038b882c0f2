using Engine.Content;
using Framework.Assets;
using Framework.Base;

namespace Framework.Presentation;

public class StaticAppearanceManagerWrapper : ConfigurableComponentWrapper<StaticAppearanceManager>
{
    /// <summary>The initial capacity.</summary>
    public int Capacity = 32;
}

/// <summary>The appearances of objects that belong to a scene from the start.</summary>
public class StaticAppearanceManager : ConfigurableComponent<StaticAppearanceManagerWrapper>, IInitializable, IDestroyable
{
    private List<CommonAppearance> _appearances = [];

    public CommonAppearance this[int index] => _appearances[index];

    public void Initialize() => _appearances = new(data.Capacity);

    /// <summary>Adds an asset that is shown itself, not as a copy.</summary>
    public void Register(AppearanceAsset asset) => _appearances.Add(new(asset));

    public void UnRegister(AppearanceAsset asset)
    {
        var last = _appearances.FindLastIndex(appearance => appearance.Asset == asset);
        if (last >= 0)
            _appearances.RemoveAt(last);
    }

    public void Destroy() => _appearances.Clear();
}

/// <summary>An appearance of a scene and its number, as a note for authors.</summary>
[Authored]
public class StaticAppearanceItem
{
    public int Id;
    public AppearanceAsset? Asset;
}
