using Engine.Drawing;

namespace Game.Modes;

/// <summary>Makes the paint of signs that lie on the ground of a fight.</summary>
internal static class GroundPaint
{
    /// <summary>Behind everything else that is transparent.</summary>
    private const int Queue = 2600;

    public static Material Make(string name, float4 colour)
    {
        var paint = new Material(Shader.Find("Unlit")!) { Name = name, RenderQueue = Queue, Colour = colour };
        paint.SetInt(ShaderProperty.Id("_SrcFactor"), (int)BlendFactor.SourceAlpha);
        paint.SetInt(ShaderProperty.Id("_DstFactor"), (int)BlendFactor.OneMinusSourceAlpha);
        paint.SetInt(ShaderProperty.Id("_ZWrite"), 0);
        return paint;
    }
}
