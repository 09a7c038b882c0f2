using Engine.Content;
using Engine.Maths;
using Engine.Objects;

namespace Engine.Drawing;

/// <summary>Sun, sky and haze of a scene. The defaults are the city's at dusk: the camera looks along z with the sun behind it.</summary>
[Authored]
public sealed record Daylight
{
    private static readonly int SunDirectionId = ShaderProperty.Id("_SunDirection");
    private static readonly int SunColourId = ShaderProperty.Id("_SunColour");
    private static readonly int SkyColourId = ShaderProperty.Id("_SkyColour");
    private static readonly int GroundColourId = ShaderProperty.Id("_GroundColour");
    private static readonly int HazeColourId = ShaderProperty.Id("_HazeColour");
    private static readonly int HazeSunColourId = ShaderProperty.Id("_HazeSunColour");
    private static readonly int HazeReachId = ShaderProperty.Id("_HazeReach");

    /// <summary>The direction towards the sun.</summary>
    public float3 Sun { get; init; } = new(-0.44f, 0.54f, -0.71f);
    public float4 SunColour { get; init; } = Colour.FromHex("#FFC48E") * 1.95f;

    /// <summary>The light from above that reaches places in the shade.</summary>
    public float4 SkyColour { get; init; } = Colour.FromHex("#739ECC") * 0.74f;
    public float4 GroundColour { get; init; } = Colour.FromHex("#4C4A58") * 0.6f;

    public float4 HazeColour { get; init; } = Colour.FromHex("#5E8298");
    /// <summary>The haze where one looks towards the sun.</summary>
    public float4 HazeSunColour { get; init; } = Colour.FromHex("#B59A88");
    /// <summary>The distance from which on there is haze.</summary>
    public float HazeStart { get; init; } = 80;
    /// <summary>The distance of the ground for which the haze was chosen: from farther away it begins later, unless this is 0.</summary>
    public float ViewDistance { get; init; }
    /// <summary>
    /// The distance from the beginning of the haze at which a third of a thing's own colour is left; 0 for no haze at all.
    /// </summary>
    public float HazeRange { get; init; } = 110;
    /// <summary>The height at which the haze thins out; 0 where it doesn't.</summary>
    public float HazeTop { get; init; }

    internal void Publish()
    {
        ShaderGlobals.Set(SunDirectionId, new float4(Mathematics.Normalise(Sun), 0));
        ShaderGlobals.Set(SunColourId, SunColour);
        ShaderGlobals.Set(SkyColourId, SkyColour);
        ShaderGlobals.Set(GroundColourId, GroundColour);
        ShaderGlobals.Set(HazeColourId, HazeColour);
        ShaderGlobals.Set(HazeSunColourId, HazeSunColour);
        ShaderGlobals.Set(HazeReachId, new float4(HazeStart, HazeRange, HazeTop, ViewDistance));
    }
}

/// <summary>Gives the scene its light while it is enabled. The one that was enabled last counts.</summary>
public sealed class SceneLight : Behaviour
{
    private static readonly List<SceneLight> Shining = [];

    private Daylight _light = new();

    public Daylight Light
    {
        get => _light;
        set
        {
            _light = value;
            PublishLast();
        }
    }

    /// <summary>The light that counts; null where none was set.</summary>
    internal static Daylight? Last => Shining.Count > 0 ? Shining[^1]._light : null;

    internal static void PublishLast() => (Last ?? new()).Publish();

    protected override void OnEnabled()
    {
        Shining.Add(this);
        PublishLast();
    }

    protected override void OnDisabled()
    {
        Shining.Remove(this);
        PublishLast();
    }
}
