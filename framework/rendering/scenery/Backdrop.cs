using Engine.Drawing;
using Engine.Objects;

namespace Framework.Rendering;

/// <summary>Fills the picture behind all else with what a shader paints. Its object has to stand where the camera looks.</summary>
public sealed class Backdrop : Behaviour
{
    [NonSerialized] private Material? _material;

    public Shader? Shader;

    protected override void OnCreated()
    {
        var renderer = GameObject.AddComponent<MeshRenderer>();
        renderer.Mesh = Mesh.Quad;
        renderer.SharedMaterial = _material = new(Shader!);
        renderer.ShadowCasting = ShadowCasting.Off;
    }

    protected override void OnDestroyed() => Lifetime.Destroy(_material);
}
