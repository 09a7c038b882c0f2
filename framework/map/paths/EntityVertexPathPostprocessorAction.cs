using Framework.Actions;
using Framework.World;

namespace Framework.Map;

/// <summary>Sets the path that a new entity follows.</summary>
public struct EntityVertexPathPostprocessor : ISpawnEntityPostprocess
{
    public Variable<EntitySelector> Entity;
    public Variable<int> Index;

    public readonly unsafe void Execute(in NativeActionCall call, EntitySnapWriter writer) => writer.WriteRaw(new VertexPathRefComponent
    {
        RefEntity = new EntitySerialized(call.GetEntity(Entity)),
        RefIndex = call.Get(Index),
    });
}

public class EntityVertexPathPostprocessorAction : SpawnEntityPostprocessWrapper<EntityVertexPathPostprocessor>
{
    /// <summary>The entity that has the path.</summary>
    public VariableEntitySelector? Value;

    /// <summary>The index of the path; below 0 for any of them.</summary>
    public VariableInfo<int> Index = -1;

    protected override EntityVertexPathPostprocessor Data => new() { Entity = Value, Index = Index };
}
