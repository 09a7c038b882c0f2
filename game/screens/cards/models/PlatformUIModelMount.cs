using Engine.Drawing;
using Engine.Machine;
using Engine.Maths;
using Engine.Objects;

namespace Game.Screens;

/// <summary>The platform on which models stand that are shown in screens, with the camera that looks at it.</summary>
public sealed class PlatformUIModelMount : Behaviour
{
    /// <summary>Pixels of a drag within one frame that count at most.</summary>
    private const float MostDelta = 250;

    /// <summary>The parent of all models.</summary>
    public Transform? m_Mount;

    public Camera? m_RenderCamera;

    /// <summary>Degrees in a second for each pixel of a drag.</summary>
    public float RotationSpeed = 2;

    private RenderTexture? m_ShadowRenderTexture;
    private Quaternion m_InitRot = Quaternion.Identity;

    public Transform? Mount => m_Mount;

    public Camera? RenderCamera => m_RenderCamera;

    /// <summary>For platforms that draw their shadows apart.</summary>
    public RenderTexture ShadowRenderTexture => m_ShadowRenderTexture ??=
        RenderTexture.TakeTemporary(new(256, 256, TextureFormat.RgbaHalf, DepthBits: 16));

    /// <summary>Turns the models by a drag.</summary>
    public void Rotation(float delta)
    {
        if (m_Mount != null)
            Turn(m_Mount, delta, RotationSpeed);
    }

    public void ResetRot()
    {
        if (m_Mount != null)
            m_Mount.Rotation = m_InitRot;
    }

    public void SetRenderTexture(RenderTexture? target)
    {
        if (m_RenderCamera != null && target != null)
            m_RenderCamera.Target = target;
    }

    /// <summary>Turns something about its own up axis as far as a drag of this frame asks for.</summary>
    internal static void Turn(Transform thing, float delta, float speed)
    {
        var degrees = Math.Clamp(delta, -MostDelta, MostDelta) * GameTime.Delta * speed;
        thing.LocalRotation = Mathematics.Multiply(thing.LocalRotation, Mathematics.AxisAngle(float3.UnitY, degrees * Mathematics.DegreesToRadians));
    }

    protected override void OnCreated() => m_InitRot = m_Mount?.Rotation ?? Quaternion.Identity;

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        if (m_ShadowRenderTexture != null)
            RenderTexture.ReturnTemporary(m_ShadowRenderTexture);
    }
}
