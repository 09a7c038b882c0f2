using Engine.Content;
using Framework.Base;
using Framework.Combat;
using Framework.World;

namespace Framework.Presentation;

/// <summary>Shows a presentation on the bearer of an accessory, as long as it is attached. Simulations show nothing.</summary>
public unsafe class AccessoryPresentationAttachmentWrapper : IAccessoryAttachmentWrapper, IAssetCollector, IInitializable
{
    /// <summary>The most steps that are shown.</summary>
    public const int MAX = AccessoryPresentationAttachment.MAX;

    /// <summary>The duration in seconds for steps that end with their accessory.</summary>
    private const float Endless = 999;

    public RpActionList Actions = [];

    public AccessoryAttachment Create(EntityTemplateBuildEssential build)
    {
        if (build.RuntimeType == CombatRuntimeType.Simulation || PresentationRegister.Instance is not { } register)
            return new() { Instance = int.MinValue };
        var shown = default(AccessoryPresentationAttachment);
        foreach (var step in Actions.Take(MAX))
        {
            step.Duration = Endless;
            // A renewed state attaches before the old one goes, and several states may have the same effect.
            if (step is RpPlayFX effect)
                effect.Info.Mask |= AppearanceOptions.Renewable;
            if (register.GetIndex(step) is >= 0 and var index)
                shown.Entries[2 * shown.Count++] = (ushort)index;
        }
        // Restored attachments are told by what their kind shows. One that shows nothing would take over what is stored.
        return shown.Count > 0 ? AccessoryAttachment.Create(shown, &OnAttach, &OnDetach) : new() { Instance = int.MinValue };
    }

    public void CollectAssets(List<AssetReference> assets) => PresentationData.CollectAssets(Actions, assets);

    public void Initialize()
    {
        foreach (var step in Actions)
            (step as IInitializable)?.Initialize();
    }

    private static void OnAttach(AccessoryAttachment* attachment, EntityNode* accessory, EntityNode* parent, EntityAccessor* accessor)
    {
        var body = accessor->GetBody(parent, safety: true);
        if (body == null)
        {
            // A new entity gets its body at the end of the tick, so the attachment is tried again.
            attachment->Instance = 0;
            return;
        }
        var shown = attachment->Read<AccessoryPresentationAttachment>();
        for (var i = 0; i < shown->Count; i++)
        {
            shown->Entries[2 * i + 1] = body->GetInstance();
            body->Events.Add(PresentationEvent.Run(shown->Entries[2 * i], shown->Entries[2 * i + 1], PresentationEvent.NormalSpeed, 0));
        }
    }

    private static void OnDetach(AccessoryAttachment* attachment, EntityNode* accessory, EntityNode* parent, EntityAccessor* accessor)
    {
        var body = accessor->GetBody(parent, safety: true);
        if (body == null || attachment->Instance == 0)
            return;
        var shown = attachment->Read<AccessoryPresentationAttachment>();
        for (var i = 0; i < shown->Count; i++)
        {
            body->Events.Add(PresentationEvent.Stop(shown->Entries[2 * i], shown->Entries[2 * i + 1]));
            shown->Entries[2 * i + 1] = 0;
        }
    }
}
