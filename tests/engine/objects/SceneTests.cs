/*
 * Checks how objects enter, leave and outlive scenes, and what large scenes cost. The first tests
 * move objects with Scenes.Add, city.Add, KeepAcrossScenes and Unload, and read the Actors' notes
 * to see when each comes to life or ends. The last two fill the scene with thousands of small
 * behaviours, one to show that a settled frame allocates nothing, the other to limit the time for
 * starting and destroying a crowd.
 */
using System.Collections;
using Engine.Machine;
using Engine.Objects;
using Tests.Shared;

namespace Engine.Tests.Objects;

public sealed class SceneTests : Stage
{
    [Fact]
    public void Scenes_come_and_go_beside_each_other_and_the_base_stays()
    {
        var (city, map) = (Scenes.Add("City"), Scenes.Add("Map"));
        Assert.Equal(["Base", "City", "Map"], Scenes.Loaded.Select(scene => scene.Name));

        // A loader builds its objects aside; they come to life when they enter the scene.
        var root = GameObject.CreateTemplate("root");
        var kept = new GameObject("kept", root);
        root.AddComponent<Actor>();
        kept.AddComponent<Actor>();
        Assert.Null(Scenes.Find("kept"));
        city.Add(root);
        Assert.Equal("root.created kept.created root.enabled kept.enabled", Read());
        Assert.Equal(city, kept.Scene);
        Assert.Equal(kept, Scenes.Find("kept"));
        var sleeping = new GameObject("sleeping");
        sleeping.SetActive(false);
        // Find passes over inactive objects, even those in a loaded scene.
        Assert.Null(Scenes.Find("sleeping"));

        // Takes kept out from under root, which root notes as "children". Without this, Unload
        // would destroy it together with root.
        Lifetime.KeepAcrossScenes(kept);
        Scenes.Unload(city);
        Assert.True(root.IsDestroyed);
        Assert.False(kept.IsDestroyed);
        Assert.False(city.IsLoaded);
        RunFrame(0);
        // root was destroyed before its first frame, so it never starts; it is only disabled and
        // destroyed once the frame's other moments are over.
        Assert.Equal("root.children kept.started kept.frame kept.late root.disabled root.destroyed", Read());
        Assert.Equal(Scenes.Base, kept.Scene);
        Scenes.Unload(map);
        Assert.Throws<ArgumentException>(() => Scenes.Unload(Scenes.Base));
        Assert.Throws<InvalidOperationException>(() => city.Add(kept));
    }

    [Fact]
    public void An_object_that_is_destroyed_on_its_way_into_a_scene_does_not_stay_there()
    {
        var parent = new GameObject("parent").AddComponent<Actor>();
        var child = new GameObject("child", parent.GameObject);
        // Fires while city.Add is taking the child from its parent, so the child is destroyed
        // halfway through the move and must not end up among the city's roots.
        parent.Deeds["children"] = _ => Lifetime.Destroy(child);
        var city = Scenes.Add("City");
        city.Add(child);
        Assert.Empty(city.Roots);
        Scenes.Unload(city);
    }

    [Fact]
    public void A_quiet_frame_of_a_full_scene_allocates_nothing()
    {
        var root = new GameObject("root");
        for (var i = 0; i < 10_000; i++)
            new GameObject("plain", root).AddComponent<Plain>();
        for (var i = 0; i < 1_000; i++)
            new GameObject("mover", root).AddComponent<Mover>();
        root.AddComponent<Plain>().StartCoroutine(Forever());
        // Lets starting and other first-time work happen before allocations are counted.
        for (var i = 0; i < 3; i++)
            RunFrame();

        Garbage.AssertNone(() =>
        {
            for (var i = 0; i < 20; i++)
                RunFrame();
        });
        // 1,000 movers times 3 + 20 frames. The exact number also proves that the movers really
        // ran in the measured frames.
        Assert.Equal(23_000, Mover.Moves);
    }

    [Fact]
    public void A_crowd_comes_and_goes_without_a_halt()
    {
        var root = new GameObject("root");
        for (var i = 0; i < 20_000; i++)
        {
            var one = new GameObject("one", root);
            // Added before the Walker but given a different frame order, so the two kinds arrive
            // alternately and still have to be kept apart by order. Building the crowd isn't
            // timed; only its first frame, the destruction and the frame that carries it out are.
            one.AddComponent<Follower>();
            one.AddComponent<Walker>().StartCoroutine(Forever());
        }
        var milliseconds = Work.Of(() =>
        {
            RunFrame();
            Lifetime.Destroy(root);
            RunFrame();
        });
        Assert.InRange(milliseconds, 0, 1000);
    }

    private static IEnumerator Forever()
    {
        while (true)
            yield return null;
    }

    private sealed class Plain : Behaviour;

    private class Walker : Behaviour
    {
        protected override void OnFrame() { }
    }

    [FrameOrder(1)]
    private sealed class Follower : Walker;

    private sealed class Mover : Behaviour
    {
        public static int Moves { get; private set; }

        protected override void OnFrame()
        {
            Transform.LocalPosition += new float3(GameTime.Delta, 0, 0);
            // Holds from the first frame with a positive Delta, since each mover starts at x 0 and
            // only moves to the right.
            if (Transform.Position.X > 0)
                Moves++;
        }
    }
}
