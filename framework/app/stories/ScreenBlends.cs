using Engine.Drawing;
using Framework.Actions;
using Framework.Rendering;

namespace Framework.App;

/// <summary>A step that lets an effect of the whole screen appear over its duration, and removes it at its end.</summary>
public abstract class ScreenBlitBlend : StoryEaseAction
{
    /// <summary>The moment of the frame at which the effect is drawn.</summary>
    public BlitQueue Queue = BlitQueue.AfterAll;

    /// <summary>Whether the effect is there at once, and disappears.</summary>
    public bool TimeInverse;
}

/// <summary>
/// Runs a <see cref="ScreenBlitBlend"/>. Steps that show the same effect at the same moment share it, and the last one to write its weight
/// decides.
/// </summary>
public abstract class ScreenBlitBlendRuntime<TAction, TPass>(TAction data) : StoryEaseRuntime<TAction>(data)
    where TAction : ScreenBlitBlend where TPass : class, IBlitScreenSubPass, new()
{
    private TPass? pass;

    protected override bool OnEnter(IActionTrackContext? context, ActionTime local)
    {
        pass = BlitScreenManager.Instance.AddSingleton<TPass>(data.Queue);
        if (pass != null)
        {
            pass.Weight = 0;
            SetupPass(pass);
        }
        return base.OnEnter(context, local);
    }

    protected override bool Execute(IActionTrackContext? context, ActionTime local, float raw01, float curve01)
    {
        if (pass != null)
            pass.Weight = data.TimeInverse ? 1 - curve01 : curve01;
        return true;
    }

    protected override bool OnExit(IActionTrackContext? context)
    {
        if (pass != null)
            BlitScreenManager.Instance.RemovePass(pass);
        pass = null;
        return true;
    }

    protected virtual void SetupPass(TPass pass) { }
}

/// <summary>Blurs the screen.</summary>
public class ScreenGaussianBlur : ScreenBlitBlend
{
    /// <summary>The number of times that the picture is blurred.</summary>
    public int BlurCount = 4;

    public override IActionRuntime Runtime() => new ScreenGaussianBlurRuntime(this);
}

public class ScreenGaussianBlurRuntime(ScreenGaussianBlur data) : ScreenBlitBlendRuntime<ScreenGaussianBlur, GaussianBlurSubpass>(data)
{
    protected override void SetupPass(GaussianBlurSubpass pass) => pass.Count = data.BlurCount;
}

/// <summary>Draws a material over the screen.</summary>
public class ScreenMaterialBlend : ScreenBlitBlend
{
    public Material? Material;

    /// <summary>The property of the material that gets the weight.</summary>
    public string ProgressName = "_Progress";

    public override IActionRuntime Runtime() => new ScreenMaterialBlendRuntime(this);
}

public class ScreenMaterialBlendRuntime(ScreenMaterialBlend data) : ScreenBlitBlendRuntime<ScreenMaterialBlend, MaterialBlendPass>(data)
{
    protected override void SetupPass(MaterialBlendPass pass)
    {
        pass.Material = data.Material;
        pass.ProgressName = data.ProgressName;
    }
}

/// <summary>Fades between the screen as it was when the step began and as it is now.</summary>
public class ScreenshotBlend : ScreenBlitBlend
{
    public override IActionRuntime Runtime() => new ScreenshotBlendRuntime(this);
}

public class ScreenshotBlendRuntime(ScreenshotBlend data) : ScreenBlitBlendRuntime<ScreenshotBlend, ScreenshotBlendSubpass>(data);
