/*
 * Compares the sizes of records with fixed numbers, so that a field added, widened or moved can't
 * change a layout unnoticed. One test takes the types as data, one for each case. The other
 * measures a private struct made of several small parts, where padding between them would show.
 * Both look only at the total: two fields of equal size that change places pass, although data
 * stored earlier would then be read wrongly.
 */
using System.Runtime.CompilerServices;
using Framework.World;

namespace Framework.Tests.World;

/// <summary>Records lie side by side in native memory, and some are stored as they are: their sizes are fixed.</summary>
public class RecordSizeTests
{
    /// <summary>
    /// A Variable is four bytes larger than what it holds: 4 + 1 = 5 for EntitySelector, 4 + 4 = 8
    /// for int, 4 + 12 = 16 for float3. The 5 also shows that it isn't padded to a multiple of
    /// four. GroupFormation has 8 bytes against 64 for its header, so it can only refer to its
    /// seats and not contain them. When a number has to change, look first for code and stored data
    /// that rely on the old size.
    /// </summary>
    [Theory]
    [InlineData(typeof(EntityAbbr), 4)]
    [InlineData(typeof(EntitySerialized), 4)]
    [InlineData(typeof(AccessorIndex), 4)]
    [InlineData(typeof(EntityNode), 80)]
    [InlineData(typeof(EntityClassify), 4)]
    [InlineData(typeof(EntityClassifyFilter), 4)]
    [InlineData(typeof(EntityFilterCombination), 32)]
    [InlineData(typeof(EntitySelector), 1)]
    [InlineData(typeof(SystemEvent), 4)]
    [InlineData(typeof(RandomAccessor), 48)]
    [InlineData(typeof(NativeBlackboard), 64)]
    [InlineData(typeof(BlackboardAccessor), 4)]
    [InlineData(typeof(Variable<EntitySelector>), 5)]
    [InlineData(typeof(Variable<int>), 8)]
    [InlineData(typeof(Variable<float3>), 16)]
    [InlineData(typeof(Variable<float4>), 20)]
    [InlineData(typeof(Variable<Quaternion>), 20)]
    [InlineData(typeof(Variable<TiledRect>), 20)]
    [InlineData(typeof(Variable<FormulaNumberAccessor>), 20)]
    [InlineData(typeof(NativeAction), 32)]
    [InlineData(typeof(NativeActionHeader), 16)]
    [InlineData(typeof(NativeTrackStatic), 8)]
    [InlineData(typeof(NativeRoutineData), 276)]
    [InlineData(typeof(EntityNumberElements), 64)]
    [InlineData(typeof(EntityNumberGain), 12)]
    [InlineData(typeof(ActorStaticDummy), 16)]
    [InlineData(typeof(HitResult), 8)]
    [InlineData(typeof(Hit), 40)]
    [InlineData(typeof(PhysicsShape), 28)]
    [InlineData(typeof(CollisionBody), 52)]
    [InlineData(typeof(CollisionBody<MiniTile>), 40)]
    [InlineData(typeof(MiniSphere), 12)]
    [InlineData(typeof(MiniPoint), 12)]
    [InlineData(typeof(PiecewiseTimeVariate2), 40)]
    [InlineData(typeof(EntityTargetEvaluator), 32)]
    [InlineData(typeof(BlobEvaluators), 168)]
    [InlineData(typeof(EntityClassifyEvaluator), 24)]
    [InlineData(typeof(EntityTargetEvaluatorByState), 24)]
    [InlineData(typeof(EntityTargetAttackingTargetEvaluatorData), 24)]
    [InlineData(typeof(TiledRect), 16)]
    [InlineData(typeof(NativeTile), 20)]
    [InlineData(typeof(TiledPattern), 448)]
    [InlineData(typeof(NativePathVertex), 28)]
    [InlineData(typeof(NativeVertexPath), 32)]
    [InlineData(typeof(VertexPathIterator), 12)]
    [InlineData(typeof(WeightedIntElement), 12)]
    [InlineData(typeof(GroupFormationHeader), 64)]
    [InlineData(typeof(GroupFormationSeat), 48)]
    [InlineData(typeof(GroupFormation), 8)]
    [InlineData(typeof(PathFindingTask), 36)]
    [InlineData(typeof(AccessoryPresentationAttachment), 36)]
    [InlineData(typeof(AiMotionPeriod), 24)]
    [InlineData(typeof(AiTilePeriod), 36)]
    [InlineData(typeof(ActorTransform), 48)]
    [InlineData(typeof(PresentationEvent), 8)]
    [InlineData(typeof(PresentationEvents), 132)]
    [InlineData(typeof(EntitySetting), 8)]
    [InlineData(typeof(EntityFixedSubNode), 8)]
    [InlineData(typeof(EntitySpawning), 8)]
    [InlineData(typeof(EntityInstanceId), 4)]
    [InlineData(typeof(EntityId), 4)]
    [InlineData(typeof(EntityTypeId), 4)]
    [InlineData(typeof(EntityLived), 12)]
    [InlineData(typeof(EntityTimeData), 12)]
    [InlineData(typeof(EntityAbilitySwitch), 8)]
    [InlineData(typeof(EntityParent), 4)]
    [InlineData(typeof(EntityGroup), 4)]
    [InlineData(typeof(EntityTarget), 4)]
    [InlineData(typeof(EntityCount), 4)]
    [InlineData(typeof(EntityLevel), 4)]
    [InlineData(typeof(EntityCustomData), 4)]
    [InlineData(typeof(EntityBlackboard), 64)]
    [InlineData(typeof(EntityEventListener), 40)]
    [InlineData(typeof(CombatTick), 8)]
    [InlineData(typeof(CombatTime), 4)]
    [InlineData(typeof(CombatType), 4)]
    [InlineData(typeof(SystemEnabledComponent), 4)]
    [InlineData(typeof(WeightedSpawnCountElement), 12)]
    [InlineData(typeof(WeightedSpawnEntityElement), 12)]
    [InlineData(typeof(ActorStaticDummies), 48)]
    [InlineData(typeof(MainPlayerComponent), 8)]
    [InlineData(typeof(EntitySnap), 8)]
    [InlineData(typeof(ComponentSnap), 8)]
    public void Every_record_has_its_size(Type type, int bytes)
    {
        // The type is known only at run time here, so its handle is measured instead of a type
        // argument. The result is the size in managed memory, padding included, which can differ
        // from what marshalling would report.
        Assert.Equal(bytes, RuntimeHelpers.SizeOf(type.TypeHandle));
    }

    /// <summary>The bodies of actions are made of such parts.</summary>
    [Fact]
    public void Parameters_lie_close_together()
    {
        // The two selectors take 5 + 5 = 10 bytes and the float 8, which leaves 26 of the 44 for
        // the status, the other four fields and any padding.
        Assert.Equal(44, Unsafe.SizeOf<HitBody>());
    }

    /// <summary>
    /// Exists only to be measured. The order of its fields is part of the test, because it decides
    /// where padding could arise: the float comes right after two parts of odd size.
    /// </summary>
    private record struct HitBody(Variable<EntitySelector> From, Variable<EntitySelector> To, Variable<float> Value,
        Variable<HitStatus> Status, HitOptions Options, HitClassify Classify, HitFunctionType Function, EntityResourceType Resource);
}
