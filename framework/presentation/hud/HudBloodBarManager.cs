using System.Runtime.InteropServices;
using Engine.Canvas;
using Engine.Drawing;
using Engine.Maths;

namespace Framework.Presentation;

/// <summary>When a bar is shown, and where.</summary>
public enum HudBloodShowWhen
{
    Always,
    /// <summary>The bar is shown only after some life was lost.</summary>
    NotFull,
    /// <summary>The bar is shown at a fixed position on the screen.</summary>
    AlwaysFixedOnScreen,
    /// <summary>The bar stays in the window as long as its body stands there, even if the body is too tall for it.</summary>
    AlwaysInWindow,
}

/// <summary>The bar of a body.</summary>
/// <param name="When">When the bar is shown, and where.</param>
/// <param name="Offset">The offset from the body, rotated with it. On the screen, y is the distance from the upper edge in pixels.</param>
/// <param name="Body">The body whose life is shown.</param>
public readonly record struct HudBar(HudBloodShowWhen When, float3 Offset, ActorBody Body);

/// <summary>Draws the bars of a world, with one draw call for each kind.</summary>
public class HudBloodBarManager
{
    private static readonly int HudLayer = Layers.Find("Hud");

    public List<HudBloodGroup> Groups { get; } = [];

    /// <summary>The index of the group that draws this kind of bar; -1 for none.</summary>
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

    public void Update()
    {
        // The size of the window may have changed.
        var scale = UiCanvas.ScaleFor(Display.Width, Display.Height);
        var camera = CameraManager.Instance?.Camera ?? Camera.Main;
        foreach (var group in Groups)
            group.Render(camera, scale, HudLayer);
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

    /// <summary>The part of life from which on it counts as full.</summary>
    private const float Full = 0.999f;

    /// <summary>The part of life below which it counts as empty.</summary>
    private const float Empty = 0.0001f;

    /// <summary>The speed at which the trailing bar shrinks, relative to its gap, and the smallest gap that is used for this.</summary>
    private const float TrailSpeed = 5, LeastGap = 0.04f;

    /// <summary>The height above the ground of bars that are fixed on the screen.</summary>
    private const float FixedHeight = 3;

    /// <summary>The least distance between the window's edge and a bar that stays in the window, in units of the interface.</summary>
    private const float EdgeRoom = 12;

    private static readonly int Values = ShaderProperty.Id("INS_VALUES"), Scale = ShaderProperty.Id("_uiScale");

    private readonly List<float4x4> lstMatrix = new(Capacity);
    private readonly List<float4> lstValues = new(Capacity);
    private readonly PropertyBlock propertyBlock = new();

    public HudBlood Blood { get; } = blood;
    public List<HudBar> LstBars { get; } = new(Capacity);

    public HudBar this[int index] => LstBars[index];

    public void Add(HudBar bar) => LstBars.Add(bar);

    /// <summary>Removes the first bar of a body, if there is one.</summary>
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

    public void Render(Camera? camera, float hudScale, int layer)
    {
        lstMatrix.Clear();
        lstValues.Clear();
        for (var i = LstBars.Count - 1; i >= 0; i--)
        {
            var bar = LstBars[i];
            if (!bar.Body.Visible)
                continue;
            var values = bar.Body.Native.Values;
            if (values.Y < Empty || (bar.When == HudBloodShowWhen.NotFull && values.X > Full)
                || FindPlace(bar, camera, hudScale) is not { } place)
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

    /// <summary>Lets a body's trailing bar shrink to its life. Once in a frame, since several bars may show it.</summary>
    internal static void FollowLife(ref float4 values, float delta)
    {
        var gap = values.Y - values.X;
        // NaN is treated as the largest gap.
        gap = gap < 1 ? MathF.Max(gap, LeastGap) : 1;
        values.Y = Mathematics.Max(values.X, values.Y - TrailSpeed * delta * gap);
    }

    private float3? FindPlace(HudBar bar, Camera? camera, float hudScale)
    {
        if (bar.When != HudBloodShowWhen.AlwaysFixedOnScreen)
        {
            var place = bar.Body.Position + Mathematics.Rotate(bar.Body.Rotation, bar.Offset);
            return bar.When == HudBloodShowWhen.AlwaysInWindow && camera != null
                ? KeepInWindow(place, bar.Body.Position, camera, (Blood.HalfSize + new float2(EdgeRoom)) * hudScale)
                : place;
        }
        if (camera == null)
            return null;
        var ray = camera.RayThrough(new(camera.PixelWidth * 0.5f, camera.PixelHeight - bar.Offset.Y));
        return ray.Direction.Y == 0 ? null : ray.Origin + ray.Direction * ((FixedHeight - ray.Origin.Y) / ray.Direction.Y);
    }

    private static float3 KeepInWindow(float3 place, float3 feet, Camera camera, float2 room)
    {
        var window = new float2(camera.PixelWidth, camera.PixelHeight);
        var ground = camera.WorldToScreen(feet);
        if (ground.X < 0 || ground.X > window.X || ground.Y < 0 || ground.Y > window.Y)
            return place;
        var point = camera.WorldToScreen(place);
        return camera.ScreenToWorld(new(float2.Clamp(new(point.X, point.Y), room, window - room), point.Z));
    }
}
