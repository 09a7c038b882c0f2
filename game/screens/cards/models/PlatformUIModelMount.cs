using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;

namespace Game.Screens;

/// <summary>The platform for models in screens, with the camera that films it.</summary>
public sealed class PlatformUIModelMount : Behaviour
{
    /// <summary>The largest movement of a drag within a frame that counts, in pixels.</summary>
    private const float MostDelta = 250;

    /// <summary>The parent of all models.</summary>
    public Transform? m_Mount;

    public Camera? m_RenderCamera;

    /// <summary>The degrees by which models turn for 60 pixels of a drag.</summary>
    public float RotationSpeed = 2;

    private RenderTexture? m_ShadowRenderTexture;
    private Quaternion m_InitRot = Quaternion.Identity;

    public Transform? Mount => m_Mount;

    public Camera? RenderCamera => m_RenderCamera;

    /// <summary>The texture for the shadows, on platforms that draw them separately.</summary>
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

    /// <summary>Turns an object about its own up axis, by the movement of a drag within this frame.</summary>
    internal static void Turn(Transform thing, float delta, float speed)
    {
        var degrees = Math.Clamp(delta, -MostDelta, MostDelta) * speed / 60;
        var turn = Mathematics.AxisAngle(float3.UnitY, degrees * Mathematics.DegreesToRadians);
        thing.LocalRotation = Mathematics.Multiply(thing.LocalRotation, turn);
    }

    protected override void OnCreated() => m_InitRot = m_Mount?.Rotation ?? Quaternion.Identity;

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        if (m_ShadowRenderTexture != null)
            RenderTexture.ReturnTemporary(m_ShadowRenderTexture);
    }
}
