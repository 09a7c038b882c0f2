/*
 * Checks the order in which a state machine starts, updates and leaves its states, by letting them
 * write into one common list.
 */
using Game.Screens;

namespace Game.Tests;

public sealed class StateMachineTests
{
    /// <summary>
    /// Shared by all states, so that the order between them shows and not just that within one.
    /// </summary>
    private readonly List<string> _told = [];
    private readonly FSMStateManagerBase _machine;

    public StateMachineTests()
    {
        _machine = new(this, 2);
        Assert.True(_machine.AddState(new State(_machine, "Ready", _told)));
        Assert.True(_machine.AddState(new State(_machine, "Fight", _told)));
        // A name that is taken is refused, even for a new object.
        Assert.False(_machine.AddState(new State(_machine, "Fight", _told)));
    }

    [Fact]
    public void States_begin_and_end_in_pairs_however_often_they_are_asked_for()
    {
        Assert.True(_machine.ChangeState("Ready"));
        Assert.False(_machine.ChangeState("Ready"));
        Assert.False(_machine.ChangeState("Unknown"));
        _machine.Update();
        Assert.True(_machine.ChangeState("Fight"));
        Assert.Equal("Fight", _machine.GetCurState());
        // Null leaves the current state without entering another, so the Update after it tells
        // nothing. The cast picks the overload that takes a state.
        Assert.True(_machine.ChangeState((FSMStateBase?)null));
        _machine.Update();
        Assert.Null(_machine.GetCurState());
        Assert.Equal(["start Ready", "update Ready", "exit Ready", "start Fight", "exit Fight"], _told);
    }

    private sealed class State(FSMStateManagerBase machine, string name, List<string> told) : FSMStateBase(machine, name)
    {
        public override void Start() => told.Add("start " + Name);

        public override void Update() => told.Add("update " + Name);

        public override void Exit() => told.Add("exit " + Name);
    }
}
