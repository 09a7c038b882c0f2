using Engine.Input;
using Engine.Machine;
using Engine.Maths;
using Engine.Objects;
using Framework.Base;

namespace Framework.Presentation;

public enum CamViewMode
{
    FREE,

    /// <summary>The camera looks straight down.</summary>
    TOP,

    /// <summary>The camera stays where it is.</summary>
    LIMIT,
}

/// <summary>
/// Lets the keyboard and the mouse fly a camera, to look at a scene from anywhere: the letters WASD or the arrows move it, the middle
/// button pushes the view, the right one turns it, the wheel goes ahead, and the space bar leads back.
/// </summary>
public class FreeCameraX : Behaviour
{
    /// <summary>The pixels that the mouse moves for one unit of the speeds, and the part of a unit in one notch of the wheel.</summary>
    private const float PixelsPerUnit = 20, UnitsPerNotch = 0.1f;

    private const float Circle = 360, SteepestPitch = 70;

    private Transform camTrans = null!;
    private bool _isFirstClick = true;
    private float m_deltX, m_deltY;

    public CamViewMode viewMode;

    /// <summary>The position and the angles to which the space bar leads back. The first turn starts from these angles.</summary>
    public float3 _resetTrans, _resetAngles;

    /// <summary>The units per second while a key is held.</summary>
    public float m_speed = 3;

    /// <summary>The units by which the middle button moves the view.</summary>
    public float m_mSpeed = 0.5f;

    /// <summary>The degrees by which the right button turns the view.</summary>
    public float m_rSpeed = 5;

    /// <summary>The units that the wheel goes ahead.</summary>
    public float m_sSpeed = 5;

    /// <summary>The wheel doesn't lead farther than this from the parent's origin.</summary>
    public float m_maxDistance = 10;

    /// <summary>The part of a push that is carried out at once, from 0 to 1.</summary>
    public float moveSmoothing = 0.2f;

    /// <summary>Brings an angle back by one full turn if it has gone that far, and keeps it in a range.</summary>
    public static float ClampAngle(float angle, float minAngle, float maxAngle)
    {
        if (angle <= -Circle)
            angle += Circle;
        else if (angle >= Circle)
            angle -= Circle;
        return Mathematics.Clamp(angle, minAngle, maxAngle);
    }

    protected override void OnCreated() => camTrans = Transform;

    protected override void OnFrame()
    {
        if (viewMode != CamViewMode.LIMIT)
        {
            Walk();
            var mouse = Pointer.Delta / PixelsPerUnit;
            if (Pointer.IsHeld(PointerButton.Middle))
                Push(mouse);
            if (Pointer.IsHeld(PointerButton.Right))
                Turn(mouse);
            if (Pointer.Wheel.Y != 0)
                GoAhead(Pointer.Wheel.Y * UnitsPerNotch);
        }
        if (viewMode == CamViewMode.TOP)
            camTrans.LocalRotation = Mathematics.FromEuler(Mathematics.ToEuler(camTrans.LocalRotation) with { X = 90 });
        if (!Keys.WasReleased(Key.Space))
            return;
        camTrans.LocalPosition = _resetTrans;
        camTrans.LocalRotation = Mathematics.FromEuler(_resetAngles);
    }

    private void Walk()
    {
        var ahead = Ask(Key.W, Key.Up) - Ask(Key.S, Key.Down);
        var right = Ask(Key.D, Key.Right) - Ask(Key.A, Key.Left);
        camTrans.Position += (camTrans.Forward * ahead + camTrans.Right * right) * (GameTime.Delta * m_speed);
    }

    private static int Ask(Key letter, Key arrow) => Keys.IsHeld(letter) || Keys.IsHeld(arrow) ? 1 : 0;

    private void Push(float2 mouse)
    {
        var ahead = (camTrans.Forward + camTrans.Up) with { Y = 0 };
        camTrans.Position -= (ahead * mouse.Y + camTrans.Right * mouse.X) * (m_mSpeed * Mathematics.Clamp(moveSmoothing, 0, 1));
    }

    private void Turn(float2 mouse)
    {
        if (_isFirstClick)
        {
            m_deltX = _resetAngles.Y;
            m_deltY = _resetAngles.X;
        }
        else
        {
            m_deltX += mouse.X * m_rSpeed;
            m_deltY -= mouse.Y * m_rSpeed;
        }
        _isFirstClick = false;
        m_deltX = ClampAngle(m_deltX, -Circle, Circle);
        m_deltY = ClampAngle(m_deltY, -SteepestPitch, SteepestPitch);
        camTrans.LocalRotation = Mathematics.FromEuler(new(m_deltY, m_deltX, 0));
    }

    private void GoAhead(float steps)
    {
        var place = camTrans.LocalPosition + camTrans.Forward * (steps * m_sSpeed);
        var distance = Mathematics.Length(place);
        Log.Debug("{0}", distance);
        if (distance < m_maxDistance)
            camTrans.LocalPosition = place;
    }
}
