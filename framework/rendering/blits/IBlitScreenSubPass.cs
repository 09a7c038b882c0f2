using Engine.Drawing;

namespace Framework.Rendering;

/// <summary>The moments of a frame at which full-screen effects run. Each is served by one feature.</summary>
public enum BlitQueue { AfterScene, BeforeUI, AfterAll }

/// <summary>What the parts of a chain of full-screen effects see of what runs them.</summary>
public interface IScreenBlitRenderer
{
    /// <summary>The picture that the camera draws, to be read and to be written.</summary>
    TargetId Sources { get; }
    TargetId Destination { get; }

    /// <summary>Commands of the effect itself; null outside <see cref="IBlitScreenSubPass.OnExecute"/>.</summary>
    CommandList? Execution { get; }

    /// <summary>Commands before and after the camera's drawing; null outside the set-up and the clean-up.</summary>
    CommandList? System { get; }

    /// <summary>Draws the source over the whole destination. Without a material it is a plain copy.</summary>
    void Blit(TargetId source, TargetId destination, Material? material = null, int passIndex = 0);
}

/// <summary>A full-screen effect that all who want it on one queue share.</summary>
public interface IBlitScreenSubPass
{
    int Queue { get; set; }
    int Reference { get; set; }
    /// <summary>How much of the effect shows, from 0 to 1.</summary>
    float Weight { get; set; }

    void OnCreate();
    void OnDestroy();
    void OnCameraSetup(IScreenBlitRenderer renderer);
    void OnExecute(IScreenBlitRenderer renderer);
    void OnCleanup(IScreenBlitRenderer renderer);
}

public abstract class BlitScreenSubPass : IBlitScreenSubPass
{
    public int Queue { get; set; }
    public int Reference { get; set; }
    public float Weight { get; set; }

    public virtual void OnCreate() { }

    public virtual void OnDestroy() { }

    public virtual void OnCameraSetup(IScreenBlitRenderer renderer) { }

    public abstract void OnExecute(IScreenBlitRenderer renderer);

    public virtual void OnCleanup(IScreenBlitRenderer renderer) { }
}
