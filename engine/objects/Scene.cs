namespace Engine.Objects;

/// <summary>Game objects that were loaded together and go together.</summary>
public sealed class Scene
{
    internal Scene(string name) => Name = name;

    public string Name { get; }
    public bool IsLoaded { get; internal set; }
    public IReadOnlyList<GameObject> Roots => throw new NotImplementedException();
}

/// <summary>The scenes of the running program. New objects go to the base scene, which stays until the end.</summary>
public static class Scenes
{
    public static Scene Base => throw new NotImplementedException();
    public static IReadOnlyList<Scene> Loaded => throw new NotImplementedException();

    public static Scene Add(string name) => throw new NotImplementedException();

    public static void Unload(Scene scene) => throw new NotImplementedException();

    /// <summary>The first active object of this name.</summary>
    public static GameObject? Find(string name) => throw new NotImplementedException();
}
