using Engine.Machine;

namespace Engine.Objects;

/// <summary>Game objects that were loaded together and go together.</summary>
public sealed class Scene
{
    internal Scene(string name) => Name = name;

    public string Name { get; }
    public bool IsLoaded { get; internal set; } = true;
    public IReadOnlyList<GameObject> Roots => RootList;

    internal SiblingList RootList { get; } = new();

    /// <summary>Puts a template or an object from elsewhere here, as the last root. A template comes to life by that.</summary>
    public void Add(GameObject thing)
    {
        if (!IsLoaded || thing.IsDestroyed)
        {
            var reason = IsLoaded ? "it has been destroyed" : "that is unloaded";
            throw new InvalidOperationException($"{thing} can't enter the scene {Name}: {reason}.");
        }
        thing.Transform.Move(null, this, keepWorldPlace: thing.Transform.Parent != null);
    }

    /// <summary>Makes roots of what stands below a template. All of them are here before the first comes to life.</summary>
    internal void TakeChildren(Transform holder)
    {
        var things = holder.Children.ToArray();
        foreach (var thing in things)
            thing.Enter(null, this);
        foreach (var thing in things)
        {
            if (!thing.IsDestroyed)
                thing.GameObject.UpdateActivity();
        }
    }
}

/// <summary>The scenes of the running program. New objects go to the base scene, which stays until the end.</summary>
public static class Scenes
{
    private static readonly List<Scene> All = [new("Base")];

    public static Scene Base => All[0];

    public static IReadOnlyList<Scene> Loaded => All;

    public static Scene Add(string name)
    {
        var scene = new Scene(name);
        All.Add(scene);
        GameTime.MarkSceneStart();
        return scene;
    }

    /// <summary>Destroys what stands in the scene.</summary>
    public static void Unload(Scene scene)
    {
        if (scene == Base)
            throw new ArgumentException("The base scene stays until the end.", nameof(scene));
        if (!All.Remove(scene))
            return;
        scene.IsLoaded = false;
        while (scene.Roots.Count > 0)
            Lifetime.Destroy(scene.Roots[^1]);
    }

    /// <summary>The first active object of this name.</summary>
    public static GameObject? Find(string name)
    {
        foreach (var scene in All)
        {
            if (Find(scene.RootList.Items, name) is { } found)
                return found;
        }
        return null;
    }

    private static GameObject? Find(ReadOnlySpan<Transform> things, string name)
    {
        foreach (var thing in things)
        {
            if (!thing.GameObject.IsActive)
                continue;
            if (thing.GameObject.Name == name)
                return thing.GameObject;
            if (Find(thing.Children, name) is { } found)
                return found;
        }
        return null;
    }
}
