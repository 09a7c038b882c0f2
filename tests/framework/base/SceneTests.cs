/*
 * Tests scene helpers on real objects: layers set down a hierarchy, one area measured in the space
 * of another, and routines run by a host component. The objects hang below one root, which Dispose
 * destroys together with them.
 */
using System.Collections;
using Engine.Objects;
using Framework.Base;

namespace Framework.Tests.Base;

public sealed class SceneTests : IDisposable
{
    private readonly Journal _journal = new();
    private readonly GameObject _root = new("root");

    public void Dispose()
    {
        Lifetime.DestroyNow(_root);
        _journal.Dispose();
    }

    [Theory]
    [InlineData(false, "5 0 0")]
    [InlineData(true, "5 5 5")]
    public void A_layer_is_set_for_an_object_or_for_all_below_it(bool recursive, string layers)
    {
        var child = new GameObject("child", _root);
        var grandchild = new GameObject("grandchild", child);
        // A missing object must be passed over without an exception.
        EngineUtility.SetLayer((GameObject?)null, 5, true);
        EngineUtility.SetLayer(_root, 5, recursive);
        Assert.Equal(layers, $"{_root.Layer} {child.Layer} {grandchild.Layer}");
    }

    [Fact]
    public void An_area_is_told_in_the_units_of_another()
    {
        // The centres lie (-40, 10) apart, which is (-20, 5) at scale 2. The size 40 by 20 becomes
        // 20 by 10, and taking off half of it gives the corner (-30, 0).
        var parent = Place(_root, new(100, 100), new(200, 100), 2);
        var sub = Place(_root, new(60, 110), new(40, 20), 1);
        // The first area is stretched to twice its size, and its own space begins in its middle.
        Assert.Equal(new Rect(-30, 0, 20, 10), EngineUtility.CalculateRelativeRect(parent, sub));

        Assert.Equal(default, EngineUtility.CalculateRelativeRect(parent, null));
        Assert.Equal("Null Error", _journal.ReadError());
    }

    [Fact]
    public void Routines_run_on_the_host()
    {
        // The manager needs a host before Instance is used, and is disposed at the end because it
        // is shared statically.
        RoutineManager.Create(_root.AddComponent<Host>());
        var routine = RoutineManager.Instance.Start(Count());
        FrameLoop.Run();
        // The routine never ends by itself, so a 2 in the journal would mean that it ran on after
        // Stop.
        RoutineManager.Instance.Stop(routine);
        FrameLoop.Run();
        Assert.Equal("0 1", _journal.Read());
        RoutineManager.Dispose();

        IEnumerator Count()
        {
            for (var i = 0; ; i++)
            {
                _journal.Write(i.ToString());
                yield return null;
            }
        }
    }

    private static RectTransform Place(GameObject parent, float2 position, float2 size, float scale)
    {
        var area = new GameObject("area", parent).AddComponent<RectTransform>();
        area.LocalPosition = new(position.X, position.Y, 0);
        area.LocalScale = new(scale);
        area.SizeDelta = size;
        return area;
    }

    private sealed class Host : Behaviour;
}
