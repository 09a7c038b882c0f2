/*
 * Gives skills the rect stored in an entity's TileOccupier, without consulting the map; once the
 * tiles are freed, it is empty.
 */
using Framework.Actions;
using Framework.World;

namespace Framework.Map;

/// <summary>Reads the tiles that an entity occupies.</summary>
public unsafe struct GetOccupiedTiledRectAction : IEntityRead<TiledRect>
{
    public static TiledRect Read(EntityAccessor accessor, EntityNode* entity) => accessor.Get<TileOccupier>(entity)->Rect;
}

public class SkillGetOccupiedTiledRectAction : EntityReadWrapper<GetOccupiedTiledRectAction, TiledRect>;
