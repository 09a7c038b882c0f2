using Framework.World;

namespace Framework.Combat;

/// <summary>The part of an accessory's effect that depends on its own numbers, which are set by whoever spawns it.</summary>
/// <param name="Number">The accessory's own number that is added to the constant value; MAX_NONE for none.</param>
/// <param name="Times">The factor for that number.</param>
public readonly record struct AccessoryStrength(EntityNumberTypes Number, float Times)
{
    public unsafe float Read(EntityNode* accessory, EntityAccessor* accessor) =>
        Number == EntityNumberTypes.MAX_NONE ? 0 : Times * accessor->GetNumber(accessory)->Value[Number];
}

/// <summary>The data of an attachment, followed by its strength.</summary>
internal record struct StrengthOf<T>(T Data, AccessoryStrength Strength) where T : unmanaged;
