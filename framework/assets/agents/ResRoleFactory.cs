using Engine.Objects;
using Framework.Base;

namespace Framework.Assets;

/// <summary>
/// Makes the agent that fits an asset: templates and scriptable assets are copied for each holder, everything else is shared.
/// </summary>
public class ResRoleFactory : IReuseFactory<IAssetAgent, string, Type>
{
    public virtual IAssetAgent Create(string key, Type type)
    {
        if (type == typeof(SceneObject))
            return new SceneResrole(key);
        if (type == typeof(AppearanceAsset))
            return new AppearanceAssetAgent(key);
        return IsSharedRes(type) ? new SharedAssetAgent(key) : new ClonedAssetAgent(key);
    }

    public virtual void Destroy(IAssetAgent role) => role.Destroy();

    public virtual string IdentifyKey(IAssetAgent role) => role.Path;

    public static bool IsSharedRes(Type type) =>
        type.IsAssignableTo(typeof(ISharedAsset)) || (type != typeof(GameObject) && !type.IsAssignableTo(typeof(ScriptableAsset)));
}
