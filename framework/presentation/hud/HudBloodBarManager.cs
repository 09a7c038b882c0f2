using System.Runtime.InteropServices;
using Engine.Canvas;
using Engine.Drawing;
using Engine.Maths;

namespace Framework.Presentation;

/// <summary>When a bar is seen, and where.</summary>
public enum HudBloodShowWhen
{
    Always,
    /// <summary>Only above who has lost some life.</summary>
    NotFull,
    /// <summary>At a fixed place of the screen.</summary>
    AlwaysFixedOnScreen,
}

/// <summary>A bar that belongs to a body.</summary>
/// <param name="When">When it is seen, and where.</param>
/// <param name="Offset">From the body, turned with it; fixed on the screen y is the distance from its upper edge, in pixels.</param>
/// <param name="Body">Whose life it shows.</param>
public readonly record struct HudBar(HudBloodShowWhen When, float3 Offset, ActorBody Body);

/// <summary>Draws the bars of a world, each kind in one go.</summary>
public class HudBloodBarManager
{
    private static readonly int HudLayer = Layers.Find("Hud");

    public List<HudBloodGroup> Groups { get; } = [];

    /// <summary>Returns the place of the group that draws such bars; -1 for none.</summary>
    public int RegisterHud(HudBlood? blood)
    {
        if (blood == null)
            return -1;
        for (var i = 0; i < Groups.Count; i++)
        {
            if (Groups[i].Blood == blood)
                return i;
        }
        Groups.Add(new(blood));
        return Groups.Count - 1;
    }

    public void AddHudBar(HudBar bar, int group) => Groups[group].Add(bar);

    public void RemoveHudBar(ActorBody body, int group) => Groups[group].Remove(body);

    /// <param name="delta">Seconds of game time.</param>
    public void Update(float delta)
    {
        // The window may have another size by now.
        var scale = UiCanvas.ScaleFor(Display.Width, Display.Height);
        var camera = CameraManager.Instance?.Camera ?? Camera.Main;
        foreach (var group in Groups)
            group.Render(camera, scale, HudLayer, delta);
    }

    public void Destroy()
    {
        foreach (var group in Groups)
            group.Clear();
        Groups.Clear();
    }
}

/// <summary>All bars of one kind.</summary>
public class HudBloodGroup(HudBlood blood)
{
    private const int Capacity = 32;

    /// <summary>The part of life that counts as all of it.</summary>
    private const float Full = 0.999f;

    /// <summary>What is less isn't seen any more.</summary>
    private const float Empty = 0.0001f;

    /// <summary>How much of the lost life the bar behind it gives up in a second, and the least that it counts for.</summary>
    private const float TrailSpeed = 5, LeastGap = 0.04f;

    /// <summary>How high above the ground the bars lie that are fixed on the screen.</summary>
    private const float FixedHeight = 3;

    private static readonly int Values = ShaderProperty.Id("INS_VALUES"), Scale = ShaderProperty.Id("_uiScale");

    private readonly List<float4x4> lstMatrix = new(Capacity);
    private readonly List<float4> lstValues = new(Capacity);
    private readonly PropertyBlock propertyBlock = new();

    public HudBlood Blood { get; } = blood;
    public List<HudBar> LstBars { get; } = new(Capacity);

    public HudBar this[int index] => LstBars[index];

    public void Add(HudBar bar) => LstBars.Add(bar);

    /// <summary>Takes the first bar of the body out, if there is one.</summary>
    public bool Remove(ActorBody body)
    {
        for (var i = 0; i < LstBars.Count; i++)
        {
            if (LstBars[i].Body != body)
                continue;
            LstBars.RemoveAt(i);
            return true;
        }
        return false;
    }

    public void Clear() => LstBars.Clear();

    public void Render(Camera? camera, float hudScale, int layer, float delta)
    {
        lstMatrix.Clear();
        lstValues.Clear();
        for (var i = LstBars.Count - 1; i >= 0; i--)
        {
            var bar = LstBars[i];
            if (!bar.Body.Visible)
                continue;
            ref var values = ref bar.Body.Native.Values;
            values.Y = FollowLife(values.X, values.Y, delta);
            if (values.Y < Empty || (bar.When == HudBloodShowWhen.NotFull && values.X > Full) || FindPlace(bar, camera) is not { } place)
                continue;
            lstMatrix.Add(float4x4.Transformation(place, Quaternion.Identity, float3.One));
            lstValues.Add(values);
        }
        if (lstMatrix.Count == 0)
            return;
        Blood.material.SetFloat(Scale, hudScale);
        propertyBlock.Clear();
        propertyBlock.SetVectors(Values, CollectionsMarshal.AsSpan(lstValues));
        DrawRequests.DrawInstanced(
            Blood.sharedMesh, 0, Blood.material, CollectionsMarshal.AsSpan(lstMatrix), propertyBlock,
            ShadowCasting.Off, receivesShadows: false, layer, camera);
    }

    /// <summary>The bar behind life slides down to it, and is never shorter.</summary>
    internal static float FollowLife(float life, float trail, float delta)
    {
        var gap = trail - life;
        // What is no number counts as much as can be.
        gap = gap < 1 ? MathF.Max(gap, LeastGap) : 1;
        return Mathematics.Max(life, trail - TrailSpeed * delta * gap);
    }

    private static float3? FindPlace(HudBar bar, Camera? camera)
    {
        if (bar.When != HudBloodShowWhen.AlwaysFixedOnScreen)
            return bar.Body.Position + Mathematics.Rotate(bar.Body.Rotation, bar.Offset);
        if (camera == null)
            return null;
        var ray = camera.RayThrough(new(camera.PixelWidth * 0.5f, camera.PixelHeight - bar.Offset.Y));
        return ray.Direction.Y == 0 ? null : ray.Origin + ray.Direction * ((FixedHeight - ray.Origin.Y) / ray.Direction.Y);
    }
}
