/*
 * Builds the attachments through which an accessory changes a number or a status of its parent
 * while it is attached. Create packs the authored settings into the attachment along with static
 * callbacks, which work on that stored data. What OnAttach adds, OnDetach takes back with the same
 * values, so the calculated gain is kept in the attachment instead of being worked out again on
 * removal.
 */
using Framework.World;

namespace Framework.Combat;

/// <summary>Changes one of the parent's numbers.</summary>
public unsafe class AccessoryNumberAttachmentWrapper : IAccessoryAttachmentWrapper
{
    public EntityNumberGain data;

    /// <inheritdoc cref="AccessoryStrength.Number"/>
    public EntityNumberTypes Number = EntityNumberTypes.MAX_NONE;

    /// <inheritdoc cref="AccessoryStrength.Times"/>
    public float Times = 1;

    public AccessoryAttachment Create(EntityTemplateBuildEssential build) => AccessoryAttachment.Create(
        new StrengthOf<AccessoryNumber>(new() { Gain = data }, new(Number, Times)), &OnAttach, &OnDetach, &OnReset);

    /// <summary>Adds to the number. A restored attachment adds the same amount as before.</summary>
    private static void OnAttach(AccessoryAttachment* attachment, EntityNode* accessory, EntityNode* parent, EntityAccessor* accessor)
    {
        var number = attachment->Read<AccessoryNumber>();
        // Value 0 stands for an amount that is not calculated yet, so a first attach goes through
        // OnReset. Another value is added as it is, even if the accessory's strength has changed
        // since.
        if (number->Value == 0)
            OnReset(attachment, accessory, parent, accessor);
        else
            accessor->AddGain(parent, number->Gain.Property, number->Value);
    }

    /// <summary>Calculates the amount anew. The old one remains, unless the parent has lost it.</summary>
    private static void OnReset(AccessoryAttachment* attachment, EntityNode* accessory, EntityNode* parent, EntityAccessor* accessor)
    {
        var number = attachment->Read<AccessoryNumber>();
        var gain = number->Gain;
        // TimesOrigin scales the parent's origin number, the other types its current one.
        var part = gain.Type == NumberGainType.TimesOrigin
            ? accessor->GetOrigin(parent)->Value[gain.Property]
            : accessor->GetNumber(parent)->Value[gain.Property];
        var value = gain.Value + attachment->Read<StrengthOf<AccessoryNumber>>()->Strength.Read(accessory, accessor);
        // Plus adds the value itself. The other types treat it as a factor and keep just the
        // difference: a part of 50 and a value of 1.2 give 50 * 1.2 - 50 = 10.
        number->Value = gain.Type == NumberGainType.Plus ? value : part * value - part;
        accessor->AddGain(parent, gain.Property, number->Value);
    }

    private static void OnDetach(AccessoryAttachment* attachment, EntityNode* accessory, EntityNode* parent, EntityAccessor* accessor)
    {
        var number = attachment->Read<AccessoryNumber>();
        accessor->AddGain(parent, number->Gain.Property, -number->Value);
        // Without this, the next attach would add the old amount instead of calculating a new one.
        number->Value = 0;
    }
}

/// <summary>Gives the parent a status.</summary>
public unsafe class AccessoryStatusAttachmentWrapper : IAccessoryAttachmentWrapper
{
    public AccessoryStatusAttachment data = new() { Type = ActorStatusType.CannotMove, Layer = 1 };

    /// <summary>
    /// A layer below 1 is raised to 1, so an authored 0 still gives the status.
    /// </summary>
    public AccessoryAttachment Create(EntityTemplateBuildEssential build) =>
        AccessoryAttachment.Create(data with { Layer = Math.Max(data.Layer, 1) }, &OnAttach, &OnDetach);

    private static void OnAttach(AccessoryAttachment* attachment, EntityNode* accessory, EntityNode* parent, EntityAccessor* accessor)
    {
        var status = attachment->Read<AccessoryStatusAttachment>();
        accessor->GetStatus(parent)->Add(status->Type, status->Layer);
    }

    private static void OnDetach(AccessoryAttachment* attachment, EntityNode* accessory, EntityNode* parent, EntityAccessor* accessor)
    {
        var status = attachment->Read<AccessoryStatusAttachment>();
        accessor->GetStatus(parent)->Remove(attachment->Instance, status->Type, status->Layer);
    }
}
