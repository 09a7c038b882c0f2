using Framework.World;

namespace Framework.Combat;

/// <summary>Changes the hits that the parent makes.</summary>
public unsafe class AccessoryHitModiferAttachmentWrapper : IAccessoryAttachmentWrapper
{
    /// <summary>What remains of a modifer that the parent has got: a restored parent still has what is left of it, or nothing.</summary>
    internal const int Given = 0;

    /// <summary>It changes any number of hits if the number that remains isn't above 0.</summary>
    public AccessoryHitModifer data;

    public AccessoryAttachment Create(EntityTemplateBuildEssential build)
    {
        var modifer = data;
        modifer.Remain = modifer.Remain > 0 ? modifer.Remain : int.MaxValue;
        return AccessoryAttachment.Create(modifer, &OnAttach, &OnDetach);
    }

    private static void OnAttach(AccessoryAttachment* attachment, EntityNode* accessory, EntityNode* parent, EntityAccessor* accessor)
    {
        var modifer = attachment->Read<AccessoryHitModifer>();
        if (modifer->Remain == Given)
            return;
        accessor->GetHitModifiers(parent).Add(
            new(attachment->Instance, 0, modifer->Type, modifer->ApplyMask, modifer->Value, modifer->Remain));
        modifer->Remain = Given;
    }

    private static void OnDetach(AccessoryAttachment* attachment, EntityNode* accessory, EntityNode* parent, EntityAccessor* accessor) =>
        Remove(accessor->GetHitModifiers(parent), attachment->Instance);

    /// <summary>One that has been used up is gone already.</summary>
    internal static void Remove<T>(DynamicReader<T> modifers, int instance) where T : unmanaged, IGivenModifer
    {
        for (var i = 0; i < modifers.Length; i++)
        {
            if (modifers[i]->InstanceId != instance)
                continue;
            modifers.RemoveAtSafety(i);
            return;
        }
    }
}

/// <summary>Protects the parent, or gives it a shield.</summary>
public unsafe class AccessoryHurtModiferAttachmentWrapper : IAccessoryAttachmentWrapper
{
    /// <inheritdoc cref="AccessoryHitModiferAttachmentWrapper.data"/>
    public AccessoryHurtModifer data;

    /// <inheritdoc cref="AccessoryStrength.Number"/>
    public EntityNumberTypes Number = EntityNumberTypes.MAX_NONE;

    /// <inheritdoc cref="AccessoryStrength.Times"/>
    public float Times = 1;

    public AccessoryAttachment Create(EntityTemplateBuildEssential build)
    {
        var modifer = data;
        modifer.Remain = modifer.Remain > 0 ? modifer.Remain : int.MaxValue;
        return AccessoryAttachment.Create(new StrengthOf<AccessoryHurtModifer>(modifer, new(Number, Times)), &OnAttach, &OnDetach);
    }

    private static void OnAttach(AccessoryAttachment* attachment, EntityNode* accessory, EntityNode* parent, EntityAccessor* accessor)
    {
        var modifer = attachment->Read<AccessoryHurtModifer>();
        if (modifer->Remain == AccessoryHitModiferAttachmentWrapper.Given)
            return;
        var value = modifer->Value + attachment->Read<StrengthOf<AccessoryHurtModifer>>()->Strength.Read(accessory, accessor);
        accessor->GetHurtModifiers(parent).Add(new(attachment->Instance, 0, modifer->Type, modifer->ApplyMask, value, modifer->Remain));
        modifer->Remain = AccessoryHitModiferAttachmentWrapper.Given;
    }

    private static void OnDetach(AccessoryAttachment* attachment, EntityNode* accessory, EntityNode* parent, EntityAccessor* accessor) =>
        AccessoryHitModiferAttachmentWrapper.Remove(accessor->GetHurtModifiers(parent), attachment->Instance);
}
