using Framework.Actions;
using Framework.World;

namespace Framework.Map;

/// <summary>The tiles on which a new entity is to stand.</summary>
public struct EntityTiledRectPostprocessor : ISpawnEntityPostprocess
{
    public Variable<TiledRect> Rect;
    public bool NotRotateWithRect;

    public readonly void Execute(in NativeActionCall call, EntitySnapWriter writer) =>
        writer.WriteRaw(TileOccupier.Raw(call.Get(Rect), NotRotateWithRect));
}

public class EntityTiledRectPostprocessorAction : SpawnEntityPostprocessWrapper<EntityTiledRectPostprocessor>
{
    public VariableInfo<TiledRect> Rect = new();
    public bool NotRotateWithRect;

    protected override EntityTiledRectPostprocessor Data => new() { Rect = Rect, NotRotateWithRect = NotRotateWithRect };
}
