using Framework.World;

namespace Framework.Combat;

/// <summary>Changes the hits that the parent makes.</summary>
public unsafe class AccessoryHitModiferAttachmentWrapper : IAccessoryAttachmentWrapper
{
    /// <summary>
    /// Marks a modifier that was already given to the parent. A restored parent still has the rest of it, or has used it up.
    /// </summary>
    internal const int Given = 0;

    /// <summary>The modifier. It applies to an unlimited number of hits unless the remaining number is above 0.</summary>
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

    /// <summary>Removes the modifier of an attachment, unless it was used up before.</summary>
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

/// <summary>Changes the hits that the parent takes, or gives it a shield.</summary>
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
