using Engine.Drawing;
using Engine.Machine;
using Engine.Maths;
using Engine.Objects;

namespace Framework.Rendering;

/// <summary>Tells all shaders a value of the scene when it becomes active. The last value stays.</summary>
public abstract class GlobalSetter : Behaviour
{
    /// <summary>The name under which shaders read the value.</summary>
    public string Key = "";

    protected int s_Key { get; private set; }

    protected abstract void OnUpdateSetter();

    protected override void OnEnabled()
    {
        s_Key = ShaderProperty.Id(Key);
        OnUpdateSetter();
    }
}

public sealed class GlobalColorSetter : GlobalSetter
{
    public float4 Value;

    protected override void OnUpdateSetter() => ShaderGlobals.Set(s_Key, Value);
}

public sealed class GlobalFloatSetter : GlobalSetter
{
    public float Value;

    protected override void OnUpdateSetter() => ShaderGlobals.Set(s_Key, Value);
}

public sealed class GlobalTextureSetter : GlobalSetter
{
    public Texture2D? Value;

    protected override void OnUpdateSetter() => ShaderGlobals.Set(s_Key, Value);
}

public sealed class GlobalVectorSetter : GlobalSetter
{
    public float4 Value;

    protected override void OnUpdateSetter() => ShaderGlobals.Set(s_Key, Value);
}

/// <summary>Tells shaders how large things of the interface are that hang in the world, against a screen of the reference size.</summary>
public sealed class GlobalHudScaleSetter : GlobalSetter
{
    private int2 LastScreenSize;

    public int2 ReferenceSize = new(1920, 1080);
    /// <summary>Whether the size follows the screen's width (0), its height (1), or something between them.</summary>
    public float MatchWithOrHeight = 1;

    protected override void OnUpdateSetter() => ShaderGlobals.Set(
        s_Key, Mathematics.Lerp((float)Display.Width / ReferenceSize.x, (float)Display.Height / ReferenceSize.y, MatchWithOrHeight));

    protected override void OnFrame()
    {
        var size = new int2(Display.Width, Display.Height);
        if (size == LastScreenSize)
            return;
        LastScreenSize = size;
        OnUpdateSetter();
    }
}

/// <summary>The scene's time for shaders that repeat: what is left of it after whole seconds, tens, hundreds and thousands.</summary>
public sealed class GlobalTimeSetter : Behaviour
{
    private static readonly int s_Key = ShaderProperty.Id("_GlobalTime");

    protected override void OnFrame()
    {
        var t = GameTime.SinceSceneLoad;
        ShaderGlobals.Set(s_Key, new float4(t - MathF.Floor(t), t % 10, t % 100, t % 1000));
    }
}

/// <summary>A picture that is spread over the ground, for every shader that asks what lies where.</summary>
public sealed class GlobalMapSetter : Behaviour
{
    private static readonly int MapKey = ShaderProperty.Id("_GlobalMap");
    private static readonly int TransformKey = ShaderProperty.Id("_GlobalMap_ST");

    public Texture2D? Texture;
    public float2 MapSize = new(100, 100);
    public float2 MapCenter;

    protected override void OnCreated()
    {
        ShaderGlobals.Set(MapKey, Texture);
        var offset = (MapSize * 0.5f - MapCenter) / MapSize;
        ShaderGlobals.Set(TransformKey, new float4(1 / MapSize.X, 1 / MapSize.Y, offset.X, offset.Y));
    }
}
