/*
 * Checks that EndedGuard fails a test when a static field still holds a component that has ended,
 * and that it names both.
 */
using Framework.Base;
using Orvek.UIControls;
using Tests.Shared;

namespace Framework.Tests.Base;

public class EndedGuardTests
{
    [Fact]
    public void What_a_static_still_holds_is_told_with_its_holder()
    {
        using var journal = new Journal();
        var (node, actor) = (new RunnableNode(), new Actor(journal, "actor"));
        node.AddComponent(actor);
        LoadableHelper.LoadAsync(node);
        // The delegate's target is the actor, so the static event table keeps it reachable after
        // node.Destroy.
        UIEventSystemExtend.AddListener("storm", actor.OnStart);
        var guard = new EndedGuard();
        guard.OnTestFinished(null!);

        node.Destroy();
        var message = Assert.ThrowsAny<Exception>(() => guard.OnTestFinished(null!)).Message;
        Assert.Equal("What has ended is still held: Actor by UIEventSystemExtend.m_EventTab.value.", message);
        // Empties the static table for later tests.
        UIEventSystemExtend.RemoveListener("storm", actor.OnStart);
    }
}
