using Engine.Entities;

namespace Framework.World;

/// <summary>Would look for what entities have together. This isn't implemented: no world with it can be created.</summary>
public class InventoryPatternMatchingSystemWrapper : UnmanagedCombatSystemWrapper<InventoryPatternMatchingSystem>;

/// <inheritdoc cref="InventoryPatternMatchingSystemWrapper"/>
public struct InventoryPatternMatchingSystem : IUnmanagedSystem
{
    public readonly void OnCreate(ref SystemState state) => throw new NotImplementedException();

    public readonly void OnUpdate(ref SystemState state) => throw new NotImplementedException();

    public readonly void OnDestroy(ref SystemState state) => throw new NotImplementedException();
}
