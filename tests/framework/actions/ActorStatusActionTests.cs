/*
 * Runs status actions on a routine's master and reads back his status component. One test plays
 * parallel tracks over several frames to see how long statuses last, the other calls single
 * actions on a running routine to see a status counter move. The component has to be set on the
 * master before a routine is launched.
 */
using Framework.Actions;
using Framework.World;
using static Framework.Tests.Actions.RoutineStage;

namespace Framework.Tests.Actions;

public unsafe class ActorStatusActionTests
{
    private readonly RoutineStage _stage = new();

    [Fact]
    public void A_status_holds_as_long_as_any_action_keeps_it()
    {
        using var stage = _stage;
        stage.World.Set(stage.Master, new ActorStatusComponent());
        // Two tracks hold the same mask for 2 and 4, so the shorter one must not clear bits that
        // the longer still needs. The third track raises a counter instead, which has no duration.
        stage.Launch(Track(Keep(2)), Track(Keep(4)), Track(new SkillSetActorStatusAction { Status = ActorStatusType.Angry, Value = 3 }));

        stage.Run(2);
        Assert.Equal(ActorStatusMask.CannotMove | ActorStatusMask.CannotAttack | ActorStatusMask.Angry, Mask());
        stage.Run(2);
        Assert.Equal(ActorStatusMask.CannotMove | ActorStatusMask.CannotAttack | ActorStatusMask.Angry, Mask());
        // Five frames in, both holders are over. Angry stays, since its counter of 3 was never
        // taken back.
        stage.Run(1);
        Assert.Equal(ActorStatusMask.Angry, Mask());

        static SkillActorStatusAction Keep(float duration) => new()
        {
            Mask = ActorStatusMask.CannotMove | ActorStatusMask.CannotAttack,
            m_Duration = duration,
        };

        ActorStatusMask Mask() => (ActorStatusMask)stage.World.Get<ActorStatusComponent>(stage.Master).GetMask();
    }

    [Fact]
    public void An_action_changes_a_counter_and_asks_for_a_status()
    {
        using var stage = _stage;
        stage.World.Set(stage.Master, new ActorStatusComponent());
        var routine = stage.Launch(Track(new ReturnActionWrapper()));

        Assert.False(Has());
        // The counter goes 0, 2, 1, and a status is held while it is above zero.
        Change(SetStatusOperationType.Add, 2);
        Change(SetStatusOperationType.Remove, 1);
        Assert.True(Has());
        Change(SetStatusOperationType.Set, 0);
        // Taking a level from a counter at 0 is reported as an error and leaves the status off.
        Change(SetStatusOperationType.Remove, 1);
        Assert.Equal("Remove 0's status Angry by level 1 is out of exist 0", stage.World.ReadError());
        Assert.False(Has());

        void Change(SetStatusOperationType type, int value) =>
            stage.Call(new SkillSetActorStatusAction { OperationType = type, Status = ActorStatusType.Angry, Value = value }, routine);

        // Asks for the status and for its absence, which must give opposite answers, so each call
        // checks both directions of the condition.
        bool Has()
        {
            var has = Ask(true);
            Assert.NotEqual(has, Ask(false));
            return has;
        }

        bool Ask(bool have) => NativeActionNodeReturn.Succeed ==
            stage.Call(new SkillHasActorStatusConditionWrapper { Have = have, Status = ActorStatusType.Angry }, routine);
    }
}
