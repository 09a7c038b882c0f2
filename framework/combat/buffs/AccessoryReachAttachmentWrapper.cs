/*
 * Scales the parent's trigger by an authored factor while the accessory is attached, and by its
 * reciprocal on detaching.
 */
using Framework.World;

namespace Framework.Combat;

/// <summary>Lets the parent notice others from farther away.</summary>
public unsafe class AccessoryReachAttachmentWrapper : IAccessoryAttachmentWrapper
{
    /// <summary>The factor for the width of the parent's trigger.</summary>
    public float Times = 1;

    public AccessoryAttachment Create(EntityTemplateBuildEssential build) => AccessoryAttachment.Create(Times, &OnAttach, &OnDetach);

    private static void OnAttach(AccessoryAttachment* attachment, EntityNode* accessory, EntityNode* parent, EntityAccessor* accessor) =>
        Widen(parent, accessor, *attachment->Read<float>());

    private static void OnDetach(AccessoryAttachment* attachment, EntityNode* accessory, EntityNode* parent, EntityAccessor* accessor) =>
        Widen(parent, accessor, 1 / *attachment->Read<float>());

    /// <summary>
    /// Scales x and z and leaves y alone; a parent without a trigger is skipped. With Times = 2, a
    /// width of 3 becomes 6, and detaching multiplies by 0.5 to return to 3. This needs a factor
    /// other than 0.
    /// </summary>
    private static void Widen(EntityNode* parent, EntityAccessor* accessor, float times)
    {
        var trigger = accessor->Get<PhysicsTrigger>(parent, safety: true);
        if (trigger != null)
            trigger->Shape.Values *= new float3(times, 1, times);
    }
}
