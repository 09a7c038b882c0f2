using Engine.Content;
using Engine.Entities;
using Framework.Base;
using Framework.World;

namespace Framework.Combat;

/// <summary>An authored effect of an accessory on its parent.</summary>
[Authored]
public interface IAccessoryAttachmentWrapper
{
    AccessoryAttachment Create(EntityTemplateBuildEssential build);
}

public class AccessoryAttachmentList : PolySerializedList<IAccessoryAttachmentWrapper>;

/// <summary>Lists the effects that an accessory, such as a buff or a piece of equipment, has on its parent while it exists.</summary>
public class AccessoryAttachmentWrapper : ComponentWrapper, IAssetCollector, IInitializable
{
    public AccessoryAttachmentList data = [];

    public override void BuildArchetypes(List<ComponentType> types)
    {
        if (data.Count > 0)
            types.Attach<AccessoryAttachment>();
    }

    public override void BuildTemplate(EntityTemplateBuildEssential build)
    {
        var attachments = data.Select(attachment => attachment.Create(build)).Where(attachment => attachment.Instance >= 0).ToArray();
        if (attachments.Length > 0)
            build.AddBuffer(attachments);
    }

    public void CollectAssets(List<AssetReference> assets)
    {
        foreach (var attachment in data)
            (attachment as IAssetCollector)?.CollectAssets(assets);
    }

    public void Initialize()
    {
        foreach (var attachment in data)
            (attachment as IInitializable)?.Initialize();
    }
}
