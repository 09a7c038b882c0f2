namespace Framework.Rendering;

// Names for numbers that materials hold.

/// <summary>The marks of a thing in the stencil, by which things drawn later are kept off it.</summary>
[Flags]
public enum StencilMask { None = 0, Outline = 1, NoDecal = 2, User3 = 4, User4 = 8 }

public enum Directional { Normal = 1, Inverse = -1 }

public enum TextureChannel { R, G, B, A }

public enum ParticleCustomType
{
    CONSTANT_0, CONSTANT_1, TEXCOORD0_X, TEXCOORD0_Y, TEXCOORD0_Z, TEXCOORD0_W, TEXCOORD1_X, TEXCOORD1_Y, TEXCOORD1_Z, TEXCOORD1_W,
}

public enum ShaderTimeType { Elapsed, SinElapsed, CosElapsed }
