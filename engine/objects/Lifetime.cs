using System.Diagnostics.CodeAnalysis;
using Engine.Machine;

namespace Engine.Objects;

/// <summary>Copying and destroying.</summary>
public static class Lifetime
{
    private static readonly Stack<List<GameObject>> FreeLists = new();
    private static readonly List<EngineObject> Condemned = [];

    /// <summary>Whether there is no such object, or no longer.</summary>
    public static bool IsMissing([NotNullWhen(false)] object? thing) => thing is null or EngineObject { IsDestroyed: true };

    /// <summary>
    /// Copies an object with everything below it. References inside the original become references inside the copy; assets stay
    /// shared. A component stands for its whole object. The copy of an active template is created and enabled inside this call.
    /// Fields that a copy has to begin without are marked with <see cref="NonSerializedAttribute"/>.
    /// </summary>
    public static T Instantiate<T>(T original, Transform? parent = null) where T : EngineObject => Copying.Instantiate(original, parent);

    /// <summary>
    /// The object is missing from now on, it has left its parent, and nothing calls it any more. Its last moments run at the end of
    /// the frame. A missing object is ignored.
    /// </summary>
    public static void Destroy(EngineObject? thing)
    {
        if (Condemn(thing))
            Condemned.Add(thing);
    }

    /// <summary>Destroys at once, its last moments included.</summary>
    public static void DestroyNow(EngineObject? thing)
    {
        if (Condemn(thing))
            Bury(thing);
    }

    /// <summary>Moves the object to the base scene, where no scene change reaches it.</summary>
    public static void KeepAcrossScenes(GameObject thing) => Scenes.Base.Add(thing);

    /// <summary>Runs the last moments of what this frame destroyed, and of what they destroy in turn.</summary>
    internal static void BuryCondemned()
    {
        for (var i = 0; i < Condemned.Count; i++)
            Bury(Condemned[i]);
        Condemned.Clear();
    }

    internal static List<GameObject> RentList() => FreeLists.TryPop(out var list) ? list : [];

    internal static void Return(List<GameObject> list)
    {
        list.Clear();
        FreeLists.Push(list);
    }

    private static bool Condemn([NotNullWhen(true)] EngineObject? thing)
    {
        if (IsMissing(thing))
            return false;
        switch (thing)
        {
            case Transform:
                throw new ArgumentException($"{thing} goes with its game object only.", nameof(thing));
            case Component component:
                component.GameObject.Remove(component);
                component.IsDestroyed = true;
                break;
            case GameObject gameObject:
                Mark(gameObject);
                gameObject.Transform.Siblings?.Remove(gameObject.Transform);
                gameObject.Transform.Parent?.GameObject.NoticeChildren();
                break;
            default:
                thing.IsDestroyed = true;
                break;
        }
        return true;
    }

    private static void Mark(GameObject thing)
    {
        thing.IsDestroyed = true;
        foreach (var component in thing.Components)
            component.IsDestroyed = true;
        foreach (var child in thing.Transform.Children)
            Mark(child.GameObject);
    }

    private static void Bury(EngineObject thing)
    {
        if (thing is not GameObject root)
        {
            (thing as Behaviour)?.UpdateLive();
            End(thing);
            return;
        }
        var things = RentList();
        Collect(root, things);
        foreach (var one in things)
            one.UpdateLive();
        foreach (var one in things)
        {
            foreach (var component in one.Components)
                End(component);
            End(one);
        }
        Return(things);
    }

    private static void Collect(GameObject thing, List<GameObject> into)
    {
        into.Add(thing);
        foreach (var child in thing.Transform.Children)
            Collect(child.GameObject, into);
    }

    private static void End(EngineObject thing)
    {
        if (thing is Behaviour behaviour)
        {
            Coroutines.StopAll(behaviour);
            if (!behaviour.WasCreated)
                return;
        }
        try { thing.OnDestroyed(); }
        catch (Exception exception) { ConsoleLog.Exception(exception); }
    }
}
