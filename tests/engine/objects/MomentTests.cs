using Engine.Objects;

namespace Engine.Tests.Objects;

public sealed class MomentTests : Stage
{
    /// <summary>An object that sleeps until the test wakes it.</summary>
    private Actor Make(string name, GameObject? parent = null)
    {
        var thing = new GameObject(name, parent);
        thing.SetActive(false);
        var actor = thing.AddComponent<Actor>();
        return actor;
    }

    [Fact]
    public void Moments_come_in_their_order_and_a_whole_tree_is_created_before_it_is_enabled()
    {
        var parent = Make("a");
        var child = Make("b", parent.GameObject);
        child.GameObject.SetActive(true);
        RunFrame();
        Assert.Equal("", Read());

        parent.GameObject.SetActive(true);
        Assert.Equal("a.created b.created a.enabled b.enabled", Read());
        RunFrame();
        Assert.Equal("a.started b.started a.frame b.frame a.fixed b.fixed a.late b.late", Read());

        child.Enabled = false;
        parent.GameObject.SetActive(false);
        Assert.Equal("b.disabled a.disabled", Read());
        child.Enabled = true;
        parent.GameObject.SetActive(true);
        RunFrame(0);
        Assert.Equal("a.enabled b.enabled a.frame b.frame a.late b.late", Read());

        Lifetime.Destroy(parent.GameObject);
        Assert.True(Lifetime.IsMissing(child));
        Assert.Equal("", Read());
        RunFrame();
        Assert.Equal("a.disabled b.disabled a.destroyed b.destroyed", Read());
    }
}
