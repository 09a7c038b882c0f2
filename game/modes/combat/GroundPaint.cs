using Engine.Drawing;

namespace Game.Modes;

/// <summary>Makes the materials of signs that lie on the ground of a fight.</summary>
internal static class GroundPaint
{
    /// <summary>The place in the order of drawing, before all other transparent materials.</summary>
    private const int Queue = 2600;

    public static Material Make(string name, float4 colour)
    {
        var material = new Material(Shader.Find("Unlit")!) { Name = name, RenderQueue = Queue, Colour = colour };
        material.SetInt(ShaderProperty.Id("_SrcFactor"), (int)BlendFactor.SourceAlpha);
        material.SetInt(ShaderProperty.Id("_DstFactor"), (int)BlendFactor.OneMinusSourceAlpha);
        material.SetInt(ShaderProperty.Id("_ZWrite"), 0);
        material.WarmUp(ShaderUse.Single);
        return material;
    }
}
