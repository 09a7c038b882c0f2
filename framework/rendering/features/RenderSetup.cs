using Engine.Drawing;
using Engine.Objects;

namespace Framework.Rendering;

/// <summary>Adds features to what is drawn, in their order, as long as its object lives.</summary>
public sealed class RenderSetup : Behaviour
{
    public CustomRendererFeature[] Features = [];

    protected override void OnCreated() => Array.ForEach(Features, Pipeline.Add);

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        Array.ForEach(Features, Pipeline.Remove);
    }
}
