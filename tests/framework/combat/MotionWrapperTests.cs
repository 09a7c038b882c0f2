/*
 * Checks which component values the authoring wrappers produce. Build lets a wrapper name its
 * component types, makes an archetype of them, has the template written into one shared native
 * buffer and returns a copy of the wanted component.
 */
using Engine.Entities;
using Engine.Memory;
using Framework.Combat;
using Framework.Tests.World;
using Framework.World;

namespace Framework.Tests.Combat;

public sealed unsafe class MotionWrapperTests : IDisposable
{
    private readonly WorldStage _stage = new();
    /// <summary>
    /// Native memory that the garbage collector doesn't free, so Dispose must, with the same
    /// allocator kind.
    /// </summary>
    private readonly EntityTemplateBuffer* _values =
        (EntityTemplateBuffer*)NativeMemory.Allocate(EntityTemplateBuffer.MaxBytes, 8, AllocatorKind.Persistent);

    public void Dispose()
    {
        NativeMemory.Free(_values, AllocatorKind.Persistent);
        _stage.Dispose();
    }

    [Fact]
    public void Kinds_move_as_authored()
    {
        var mover = Build<Movement>(new PhysicsMovementWrapper());
        Assert.Equal(20, mover.MaxAcceleration);
        Assert.Equal(20, mover.MaxSpeed);
        Assert.Equal(0, mover.ResistanceFactor);
        Assert.Equal((MovementOptions)10, mover.Options);

        Assert.Equal(6, Build<Movement>(new PhysicsMovementWrapper { ResistanceFactor = 6 }).ResistanceFactor);

        var drive = Build<Propulsion>(new IndividualSteeringAccelerationWrapper { LocalAcceleration = new(0, 0, 3) });
        Assert.Equal(new float3(0, 0, 3), drive.LocalAcceleration);
        // A curve that isn't authored gives a steady factor of 1.
        Assert.Equal(1, drive.TimeVariate.Convert(5));

        var field = Build<MagneticField>(new MagneticFieldWrapper
        {
            Filters = { new EntityCampFilterSegment { Value = EntityCampFilterRelative.CampB } },
            Range = new(2, 5),
            Delay = 0.7f,
        });
        // The range is stored as squares: 2 and 5 become 4 and 25.
        Assert.Equal(new float2(4, 25), field.RangeSq);
        // Seconds become ticks, 30 to the second: 0.7 * 30 = 21.
        Assert.Equal(21, field.Delay);
        Assert.True(field.Filter.Have(new EntityClassify(EntityCamp.CampB)));
        Assert.False(field.Filter.Have(new EntityClassify(EntityCamp.CampA)));
        Assert.Equal(1, field.TimeVibrate.Evaluate(3));
    }

    private T Build<T>(IComponentWrapper wrapper) where T : unmanaged, IEntityComponent
    {
        var types = new List<ComponentType>();
        wrapper.BuildArchetypes(types);
        // Clears what the previous Build left in the buffer.
        _values->Initialize();
        wrapper.BuildTemplate(new(_values, _stage.Entities.CreateArchetype([.. types]), _stage.World.World.State));
        // Returned by value, so the result outlives the next Build.
        return *_values->Find<T>()->As<T>();
    }
}
