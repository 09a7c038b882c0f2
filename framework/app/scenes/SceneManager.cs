using Engine.Machine;
using Engine.Maths;
using Framework.Assets;
using Framework.Base;

namespace Framework.App;

[ConfigurableComponent("App", "场景管理", ConfigurableComponentUsage.App, "")]
public class SceneManagerWrapper : ConfigurableComponentWrapper<SceneManager>
{
    /// <summary>The scenes that the domain can run.</summary>
    public SceneDataAsset[] Scenes = [];

    /// <summary>The index of the first scene; an index outside the list starts none.</summary>
    public int StartIndex;
}

/// <summary>Runs one scene of its domain at a time.</summary>
public class SceneManager : ConfigurableComponent<SceneManagerWrapper>, IInitializable, IDestroyable
{
    private readonly List<SceneNode> _scenes = new(4);

    /// <summary>The manager of the running domain.</summary>
    public static SceneManager? Instance { get; private set; }

    /// <summary>Whether the domain is leaving, and so runs no more scenes.</summary>
    private bool HasLeft => Context is not { loader.IsLeaving: false };

    /// <summary>The scene that was run last. Screens without a place of their own open there.</summary>
    public SceneNode? FocusScene { get; set; }

    public override void OnStart()
    {
        base.OnStart();
        if (data.StartIndex >= 0 && data.StartIndex < data.Scenes.Length)
            RunAsync(data.Scenes[data.StartIndex].data.Name);
    }

    public virtual void Initialize() => Instance = this;

    public virtual void Destroy()
    {
        _scenes.Clear();
        // The next domain's manager may be there already.
        if (Instance == this)
            Instance = null;
    }

    /// <summary>Puts a scene in the place of the running one, which unloads meanwhile. It loads and starts later.</summary>
    public void RunAsync(string? name)
    {
        if (string.IsNullOrEmpty(name))
        {
            Log.Error("Switch Null Scene");
            return;
        }
        Log.Info("RunWithScene {0}", name);
        if (HasLeft)
            return;
        if (_scenes.Find(scene => scene.Name == name) is { } held)
        {
            FocusScene = held;
            return;
        }
        // Before anything is given up: an unknown name leaves the running scene alone.
        var info = Array.Find(data.Scenes, asset => asset?.data?.Name == name)?.data
            ?? throw new NullReferenceException("Scene" + name + " is null");

        foreach (var old in _scenes.ToArray())
            Leave(old);
        // What ended may have run another scene, or left the domain: that was asked for later.
        if (_scenes.Count > 0 || HasLeft)
            return;
        var scene = new SceneNode(DeterministicRandom.Hash(name), info);
        _scenes.Add(scene);
        Context.AddComponent(scene);
        scene.loader.LoadingAsync.Catch(_ =>
        {
            // A load that its domain cuts short is no damage.
            if (!_scenes.Contains(scene) || !LoadableHelper.IsLoaded(Context))
                return;
            StartFailure.ReportDamage();
            // It can be run again.
            Leave(scene);
            FocusScene = null;
        });
        // What started in it may have run another scene.
        if (_scenes.Contains(scene))
            FocusScene = scene;
    }

    public bool HasScene(string name) => Array.Exists(data.Scenes, asset => asset?.data?.Name == name);

    public static void UnloadScene(SceneNode node) => node.Destroy();

    private void Leave(SceneNode scene)
    {
        _scenes.Remove(scene);
        Context.RemoveComponent(scene);
        UnloadScene(scene);
    }
}
