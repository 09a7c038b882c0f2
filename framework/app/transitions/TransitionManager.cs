/*
 * Carries out changes of scenes and screens on behalf of callers, who name a transition by key or
 * by story number. Initialize registers the preset stories and notes their numbers in Keys, and it
 * makes this object the one that UIHelper uses. A later call turns its key into a number and asks
 * StoryManager for the story, so StoryManager must exist by then.
 */
using Engine.Content;
using Framework.Assets;
using Framework.Base;
using Framework.Ui;

namespace Framework.App;

[Authored]
public class TransitionItem
{
    public TransitionKey Key;
    public StoryAsset Story = null!;
}

public class TransitionManagerWrapper : ConfigurableComponentWrapper<TransitionManager>
{
    public TransitionItem[] Presets = [];
}

/// <summary>
/// Makes changes of scenes and screens for everyone, so that a story could play over them. So far no transition has one, and a change
/// is made at once.
/// </summary>
public class TransitionManager : ConfigurableComponent<TransitionManagerWrapper>, IInitializable, IDestroyable, ITransitions
{
    /// <summary>The number of each transition's story; 0 for none.</summary>
    private readonly int[] Keys = new int[(int)TransitionKey.MAX_NONE];

    public static TransitionManager Instance { get; private set; } = null!;

    public virtual void Initialize()
    {
        Instance = this;
        UIHelper.Transitions = this;
        foreach (var preset in data.Presets)
        {
            // The asset's instance id becomes the story's key, and ConfigsManager takes the story
            // in under it, so that CreateStory can read it back by number. SetKey has to come
            // first. If two presets share a transition key, the later one wins.
            var story = preset.Story.data;
            story.SetKey(preset.Story.InstanceId);
            ConfigsManager.Instance.Update(story, true);
            Keys[(int)preset.Key] = story.Key;
        }
    }

    public virtual void Destroy()
    {
        // When a newer manager has taken over, both references are its own and stay.
        if (Instance != this)
            return;
        Instance = null!;
        UIHelper.Transitions = null;
    }

    public void DoTransition(TransitionKey key, StoryInvokeFunction? execution, StoryInvokeFunction? waiting, float speed)
    {
        // MAX_NONE is the length of Keys, one past the last index, so it must not get as far as
        // the lookup.
        if (key != TransitionKey.MAX_NONE)
            DoTransition(Keys[(int)key], execution, waiting, speed);
    }

    public void DoTransition(int id, float speed) => DoTransition(id, null, null, speed);

    public void DoTransition(int id, StoryInvokeFunction? execution, StoryInvokeFunction? waiting, float speed)
    {
        // With 0 nothing happens, and execution isn't called either. SwitchScene doesn't pass
        // through this check, so its scene changes without a story too.
        if (id != 0)
            _DoTransition(StoryManager.Instance.CreateStory(id), execution, waiting, speed);
    }

    public void SwitchScene(string name, TransitionKey key, float speed) => SwitchScene(name, Keys[(int)key], speed);

    public void SwitchScene(string name, int id, float speed) => _DoTransition(StoryManager.Instance.CreateStory(id),
        () =>
        {
            // Only begins the change: the true means that the scene was asked for, not that it is
            // there.
            SceneManager.Instance!.RunAsync(name);
            return true;
        },
        () => SceneManager.Instance?.FocusScene is { runner.Started: true } scene && scene.Name == name, speed);

    public void OpenUi(RunnableNode context, UIKey ui, object? parameter, TransitionKey key, float speed)
    {
        if (StoryManager.Instance.CreateStory(Keys[(int)key]) != null)
            throw new NotImplementedException();
        UIHelper.Show(context, ui, parameter);
    }

    private static void _DoTransition(StoryInstance? transition, StoryInvokeFunction? execution, StoryInvokeFunction? waiting, float speed)
    {
        if (transition != null)
            throw new NotImplementedException();
        // Without a story, execution runs at once, its result is dropped, and waiting is never
        // asked.
        Log.Error("Transition is Null, Executed Immediately");
        execution?.Invoke();
    }
}
