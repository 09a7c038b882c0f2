/*
 * Checks the compact forms in which entities are referred to: a handle of index and version, a
 * stored form that holds either a handle or an instance id, and a selector of one byte. Values are
 * converted from one form to another and must come back the same, or stay null. One fact follows
 * the disposal counter of a node from request to execution and reset.
 */
using Engine.Entities;
using Framework.World;

namespace Framework.Tests.World;

public class EntityHandleTests
{
    [Theory]
    [InlineData(5, 7, 5, 7, true)]
    [InlineData(5, 7, 5, 4103, true)]
    [InlineData(5, 7, 5, 8, false)]
    [InlineData(5, 7, 6, 7, false)]
    public void A_handle_knows_its_entity_by_index_and_the_low_bits_of_the_version(int index, int version,
        int otherIndex, int otherVersion, bool same)
    {
        var handle = new EntityAbbr(index, version);

        Assert.Equal(index, handle.Index);
        Assert.Equal(version, handle.Version);
        // 4103 is 4096 + 7 and differs from 7 only in bit 12, which the handle doesn't compare.
        // Version 8 differs in the low bits and is refused.
        Assert.Equal(same, handle == new Entity(otherIndex, otherVersion));
    }

    [Fact]
    public unsafe void No_entity_is_null_in_every_form()
    {
        Assert.True(((EntityAbbr)Entity.Null).IsNull);
        Assert.True(((EntityAbbr)(EntityNode*)null).IsNull);
        Assert.True(((EntitySerialized)EntityAbbr.Null).IsNull);
        Assert.True(new EntitySerialized(0).IsNull);
        Assert.Equal("EntityAbbr(0,0)", EntityAbbr.Null.ToString());
    }

    [Fact]
    public void Every_version_that_a_world_gives_survives_being_stored()
    {
        // Uses the highest version, 2047, because a version too wide for the stored form would
        // lose bits or look like an instance id.
        var last = new Entity(1023, Entity.LastVersion);
        EntitySerialized stored = last;

        Assert.True(stored.IsEntity);
        Assert.False(stored.IsInstanceId);
        Assert.True(stored.Entity == last);
        Assert.Equal("EntityAbbr(1023,2047)", stored.ToString());
    }

    [Fact]
    public void An_instance_id_is_stored_apart_from_handles()
    {
        EntitySerialized stored = 5;

        Assert.True(stored.IsInstanceId);
        Assert.False(stored.IsEntity);
        Assert.Equal(5, stored.InstanceId);
        // 2147483653 is 2^31 + 5: the top bit marks an instance id, and the rest is the id itself.
        Assert.Equal("2147483653", stored.ToString());
    }

    [Fact]
    public void Requests_for_disposal_add_up_to_a_limit_and_only_their_execution_ends_the_entity()
    {
        var node = new EntityNode { Entity = new(3, 1) };
        // Forty requests show that the counter stops at TOBE_DISPOSE. Until the disposal is
        // carried out the entity still validates.
        for (var i = 0; i < 40; i++)
            node.SetDispose();
        Assert.Equal(EntityNode.TOBE_DISPOSE, node.Disposing);
        Assert.True(node.NeedDispose);
        Assert.True(node.IsValidate(new Entity(3, 1)));

        Assert.True(node.SetDisposed(EntityNode.DISPOSED, EntityNode.DISPOSED_THRESHOLD));
        // The second call returns false and adds nothing, so only one caller can carry out the
        // disposal.
        Assert.False(node.SetDisposed(EntityNode.DISPOSED, EntityNode.DISPOSED_THRESHOLD));
        Assert.Equal(EntityNode.DISPOSED + EntityNode.TOBE_DISPOSE, node.Disposing);
        Assert.False(node.IsValidate(new Entity(3, 1)));

        node.SetAlive();
        node.SetReset();
        Assert.True(node.IsReset);
    }

    [Theory]
    [InlineData(TrackTargetType.Master, EntityRelation.Group, 130, "Master'Group")]
    [InlineData(TrackTargetType.None, EntityRelation.Parent, 64, "None'Parent")]
    public void A_selector_is_one_byte(TrackTargetType type, EntityRelation relation, byte value, string text)
    {
        var selector = new EntitySelector(type, relation);

        // The relation sits in the high bits and the type below it: 130 is 128 for Group plus 2
        // for Master, and 64 is Parent with None.
        Assert.Equal(value, (byte)selector);
        Assert.Equal(type, selector.Type);
        Assert.Equal(relation, selector.Relation);
        Assert.Equal(text, selector.ToString());
    }
}
