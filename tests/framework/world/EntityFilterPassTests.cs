/*
 * Runs entity filters on live nodes of a small world, where the first argument of Pass is the
 * viewer and the second the entity under test. The facts cover three things that need nodes: how
 * authored entries are linked, how relations are followed, and how camp and life state combine.
 * Each test makes its own stage and disposes it at the end, so node pointers must not outlive the
 * method.
 */
using Engine.Entities;
using Framework.World;

namespace Framework.Tests.World;

public unsafe class EntityFilterPassTests
{
    /// <summary>A and B pass, x and y don't. A comma joins by "or", a plus by "and", and nothing binds more closely.</summary>
    [Theory]
    [InlineData("", true)]
    [InlineData("A", true)]
    [InlineData("x", false)]
    [InlineData("!x", true)]
    [InlineData("A+x", false)]
    [InlineData("A,x", true)]
    [InlineData("A,x+y", false)]
    [InlineData("A,x+B", true)]
    [InlineData("A+x,B", true)]
    public void Entries_are_joined_from_left_to_right(string formula, bool passes)
    {
        using var stage = new WorldStage();
        // This entity matches TypeId 0 and not TypeId 1, which is what upper and lower case
        // letters stand for below.
        var target = stage.Node(stage.Create(7));
        var entries = new List<EntityFilterInfo>();
        var isExcluded = false;
        foreach (var sign in formula)
        {
            if (sign is '+' or ',')
                entries[^1].LogicNext = sign == '+' ? EntityFilterLogicNext.And : EntityFilterLogicNext.Or;
            else if (sign == '!')
                isExcluded = true;
            else
            {
                entries.Add(new()
                {
                    MatchType = EntityMatchType.TypeId,
                    TypeId = char.IsUpper(sign) ? 0 : 1,
                    Include = isExcluded ? EntityFilterType.Exclude : EntityFilterType.Include,
                });
            }
        }
        // "A,x+y" is read as (A or x) and y, which fails; if "and" bound more closely, A alone
        // would let it pass. "A+x,B" is (A and x) or B and passes.
        var plain = new EntityFilterCombinationInfo { _filters = [.. entries] };
        var inverse = new EntityFilterCombinationInfo { _filters = [.. entries], _option = EntityFilterCombinationOption.Inverse };
        Assert.Equal(passes, plain.Data.Pass(target, target));
        // Expects the opposite of the plain result, except for the empty formula, which passes in
        // both forms: true == true.
        Assert.Equal(passes == (formula == ""), inverse.Data.Pass(target, target));
    }

    [Fact]
    public void Relations_are_seen_from_the_master()
    {
        using var stage = new WorldStage();
        var all = new Dictionary<string, Entity>();
        Add("grandparent");
        Add("parent", "grandparent");
        Add("band");
        Add("me", "parent", "band");
        Add("brother", "parent");
        Add("mate", "", "band");
        Add("child", "me");
        Add("follower", "", "me");

        Assert.Equal("parent", Find(EntityRelationshipFilter.Parent));
        Assert.Equal("grandparent parent", Find(EntityRelationshipFilter.Ancestor));
        Assert.Equal("band", Find(EntityRelationshipFilter.Group));
        // "me" is its own sibling here. The brother shares the parent and the mate shares the
        // band, so either link is enough.
        Assert.Equal("me brother mate", Find(EntityRelationshipFilter.Sibling));
        // Combined flags widen the filter: the child matches by its parent, the follower by its
        // group.
        Assert.Equal("child follower", Find(EntityRelationshipFilter.Children | EntityRelationshipFilter.Members));
        Assert.Throws<NotImplementedException>(() => Find(EntityRelationshipFilter.Descendant));

        void Add(string name, string parent = "", string group = "") =>
            all.Add(name, stage.Create(0, all.GetValueOrDefault(parent), all.GetValueOrDefault(group)));

        string Find(EntityRelationshipFilter relation)
        {
            var filter = new EntityFilterCombination(0, new EntityFilterEntry(EntityMatchType.Relationship, (int)relation));
            // Join runs the lazy query before Find returns, so an exception from Pass reaches the
            // caller. Names come out in the order of adding, which the expected strings follow.
            return string.Join(' ', all.Where(one => filter.Pass(stage.Node(all["me"]), stage.Node(one.Value))).Select(one => one.Key));
        }
    }

    [Theory]
    [InlineData(EntityCamp.CampA)]
    [InlineData(EntityCamp.CampB)]
    public void My_own_camp_is_camp_a_to_me(EntityCamp camp)
    {
        using var stage = new WorldStage();
        var me = stage.Node(stage.Create());
        var friend = stage.Node(stage.Create());
        var enemy = stage.Node(stage.Create());
        me->Classify = friend->Classify = new(camp);
        // Takes the side opposite to "me", so the enemy fits both rows.
        enemy->Classify = new(CampSettingHelper.GetCamp(SpawnEntityCamp.TargetInverse, null, null, me));
        friend->LiveState = EntityLiveState.Alive;
        var filter = new EntityFilterCombinationInfo
        {
            _filters =
            [
                new()
                {
                    // Without this link the life state alone could let an entity pass.
                    LogicNext = EntityFilterLogicNext.And,
                    Filters = { new EntityCampFilterSegment { Value = EntityCampFilterRelative.CampA } },
                },
                new() { MatchType = EntityMatchType.LifeCycle, LifeCycle = EntityLiveStateMask.Alive },
            ],
        };
        Assert.True(filter.Data.Pass(me, friend));
        Assert.False(filter.Data.Pass(me, enemy));
        // Only the life state changes, so the refusal below comes from the second entry.
        friend->LiveState = EntityLiveState.Dying;
        Assert.False(filter.Data.Pass(me, friend));
    }
}
