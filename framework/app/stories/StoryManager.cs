/*
 * Plays stories through a CommonActionManager, which is initialised, ticked and ended along with
 * this component. A caller takes an instance from CreateStory and hands it to Run, and StopStory
 * ends it by its number.
 */
using Framework.Actions;
using Framework.Assets;
using Framework.Base;

namespace Framework.App;

public class StoryManagerWrapper : ConfigurableComponentWrapper<StoryManager>;

/// <summary>Plays stories.</summary>
public class StoryManager : FullyComponent, IInitializable, IDestroyable, IUpdate, IConfigurableComponent
{
    private readonly CommonActionManager<StoryInstance> _manager = new();

    public static StoryManager Instance { get; private set; } = null!;

    public virtual void Initialize()
    {
        Instance = this;
        _manager.Initialize();
    }

    public virtual void Destroy()
    {
        _manager.Destroy();
        // A newer manager may have put itself here already, and must not be cleared by the older
        // one's end.
        if (Instance == this)
            Instance = null!;
    }

    public virtual void Update() => _manager.OnUpdate(DriverHelper.delta);

    public override void OnEnd()
    {
        base.OnEnd();
        _manager.OnEnd();
    }

    /// <summary>A story that is ready to run; null where there is no such record.</summary>
    public StoryInstance? CreateStory(int id) => _manager.CreateInstance(ConfigsManager.Instance.Read<Story>(id));

    /// <summary>Plays a story in the scene that the player sees.</summary>
    public void Run(StoryInstance instance, float speed)
    {
        // Written before the run, since steps read the scene from the input. Without a scene in
        // focus the story runs all the same, with that input left as it was.
        if (SceneManager.Instance?.FocusScene is { } scene)
            instance.SetScene(scene);
        _manager.Run(instance, DriverHelper.time, speed);
    }

    public void StopStory(int instance) => _manager.Stop(instance);
}
