using Engine.Entities;
using Framework.Base;

namespace Framework.World;

/// <summary>
/// Collects the requests for new entities, from any job. Only the entity system creates entities, in its next tick. Copies share the same
/// memory.
/// </summary>
public partial struct EntitySpawner : IEntityComponent
{
    public EntitySnapsStream Snaps;

    /// <summary>The source of instance ids for new entities.</summary>
    public UniqueIdentityGetter TaskIdentityGetter;

    public ComponentSerializerManager Serializer;
}
