using Engine.Entities;

namespace Framework.Combat;

/// <summary>Would turn the places of parts into places in the world. This isn't implemented: each of its steps throws.</summary>
public readonly struct Object2WorldSystem : IUnmanagedSystem
{
    public void OnCreate(ref SystemState state) => throw new NotImplementedException();

    public void OnUpdate(ref SystemState state) => throw new NotImplementedException();

    public void OnDestroy(ref SystemState state) => throw new NotImplementedException();
}
