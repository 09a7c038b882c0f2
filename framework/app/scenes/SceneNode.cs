using Framework.Assets;
using Framework.Base;
using Framework.Services;
using Framework.Ui;

namespace Framework.App;

/// <summary>A running scene: it lives as long as its domain shows it.</summary>
public class SceneNode(int uid, SceneData info) : ConfigurableNode<SceneData>(uid, info)
{
    private UiWindow? _window;

    public string Name => Info.Name;

    /// <summary>The window in which the scene's screens open.</summary>
    public UiWindow? UI => _window ??= GetComponent<UiWindow>();

    /// <summary>Lets its music sound on until the next scene begins its own, and its ambience fade out. Its end follows at once.</summary>
    public void HandOverSound()
    {
        FindComponent<BackgroundMusicManager>(true)?.HandOver();
        FindComponent<AmbienceManager>(true)?.FadeOut();
    }

    public override string ToString() => "[Scene " + Name + "]";
}

/// <summary>A component that lives on a scene.</summary>
public abstract class SceneComponent : FullyComponent
{
    public SceneNode? Scene => Context as SceneNode;
}
