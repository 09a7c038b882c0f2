using Engine.Entities;
using Framework.Base;

namespace Framework.World;

/// <summary>
/// Takes the requests for new entities, from any job. The entity system answers them in its next tick: nobody else creates entities.
/// Copies are the same spawner.
/// </summary>
public partial struct EntitySpawner : IEntityComponent
{
    public EntitySnapsStream Snaps;

    /// <summary>Gives new entities their instance ids.</summary>
    public UniqueIdentityGetter TaskIdentityGetter;

    public ComponentSerializerManager Serializer;
}
