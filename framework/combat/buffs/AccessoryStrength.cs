using Framework.World;

namespace Framework.Combat;

/// <summary>What an accessory's own numbers add to what it does, so that whoever spawns it decides how strong it is.</summary>
/// <param name="Number">Which of its own numbers counts besides the constant value; MAX_NONE for none.</param>
/// <param name="Times">How much each point of that number counts.</param>
public readonly record struct AccessoryStrength(EntityNumberTypes Number, float Times)
{
    public unsafe float Read(EntityNode* accessory, EntityAccessor* accessor) =>
        Number == EntityNumberTypes.MAX_NONE ? 0 : Times * accessor->GetNumber(accessory)->Value[Number];
}

/// <summary>What an attachment does, with its strength behind it.</summary>
internal record struct StrengthOf<T>(T Data, AccessoryStrength Strength) where T : unmanaged;
