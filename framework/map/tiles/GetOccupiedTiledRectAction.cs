using Framework.Actions;
using Framework.World;

namespace Framework.Map;

/// <summary>The tiles on which an entity stands.</summary>
public unsafe struct GetOccupiedTiledRectAction : IEntityRead<TiledRect>
{
    public static TiledRect Read(EntityAccessor accessor, EntityNode* entity) => accessor.Get<TileOccupier>(entity)->Rect;
}

public class SkillGetOccupiedTiledRectAction : EntityReadWrapper<GetOccupiedTiledRectAction, TiledRect>;
