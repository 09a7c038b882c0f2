using Engine.Maths;
using Framework.Presentation;

namespace Game.Screens;

/// <summary>Glides the view to a boss and back. The look is added to the player's own view, which therefore stays as it was.</summary>
public sealed class BossLook
{
    /// <summary>The seconds from the start until the view returns, and those of the way there or back.</summary>
    private const float Seconds = 2, GlideSeconds = 0.6f;

    /// <summary>The seconds of the way back when the player goes on playing.</summary>
    private const float CutSeconds = 0.15f;

    /// <summary>
    /// The parts of the way to the boss that the view goes aside and forwards. Up and down it goes the whole way, away from his name.
    /// </summary>
    private const float Aside = 0.5f, Forwards = 0.3f;

    private float3 _way;
    private float _left;
    private float _glide;

    /// <summary>How much of the way the view has gone, from 0 to 1.</summary>
    private float _part;

    public void Begin(float3 place)
    {
        var camera = CameraManager.Instance!.Camera;
        var sight = camera.RayThrough(new float2(camera.PixelWidth, camera.PixelHeight) / 2);
        var middle = CombatUtility.RayHit(sight, place.Y);
        var right = camera.Transform.Right;
        _way = place - middle + sight.Direction * (Forwards * float3.Distance(sight.Origin, middle));
        _way -= right * ((1 - Aside) * float3.Dot(_way, right));
        _left = Seconds;
        _glide = GlideSeconds;
    }

    /// <summary>Returns the view at once, but not in one leap.</summary>
    public void Cut()
    {
        _left = 0;
        _glide = CutSeconds;
    }

    public void Update(float seconds)
    {
        if (_left <= 0 && _part == 0)
            return;
        _left -= seconds;
        _part = Math.Clamp(_part + (_left > 0 ? seconds : -seconds) / _glide, 0, 1);
        Show();
    }

    public void End()
    {
        _left = 0;
        _part = 0;
        Show();
    }

    private void Show() => CameraManager.Instance!.SetOffset(_way * EaserMath.sinEaseInOut(_part));
}
