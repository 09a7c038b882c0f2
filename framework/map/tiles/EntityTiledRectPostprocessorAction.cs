/*
 * Evaluates the rect variable for the current call while an entity is being spawned, and writes it
 * with the rotation flag as a raw TileOccupier, without checking here whether the tiles are free.
 */
using Framework.Actions;
using Framework.World;

namespace Framework.Map;

/// <summary>Sets the tiles that a new entity occupies.</summary>
public struct EntityTiledRectPostprocessor : ISpawnEntityPostprocess
{
    public Variable<TiledRect> Rect;
    public bool NotRotateWithRect;

    public readonly void Execute(in NativeActionCall call, EntitySnapWriter writer) =>
        writer.WriteRaw(TileOccupier.Raw(call.Get(Rect), NotRotateWithRect));
}

public partial class EntityTiledRectPostprocessorAction : SpawnEntityPostprocessWrapper<EntityTiledRectPostprocessor>
{
    public VariableInfo<TiledRect> Rect = new();
    public bool NotRotateWithRect;
}
