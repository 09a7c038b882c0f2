using Framework.World;

namespace Game.Data;

/// <summary>A building of the running city.</summary>
public unsafe struct BuildDataSelect(EntityNode* node)
{
    public EntityNode* Node = node;

    /// <summary>Whether the building still exists.</summary>
    public bool Enable = true;
}
