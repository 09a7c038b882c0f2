/*
 * Looks up the ids of shader properties once, when the class is initialised, so that code which
 * sets them often need not search by name each time. The keyword stays a string, as it is no
 * property and has no id here.
 */
using Engine.Drawing;

namespace Framework.Assets;

/// <summary>The properties of shaders that code sets, by their ids.</summary>
public static class MaterialConstant
{
    /// <summary>The keyword of shaders that let edges shine.</summary>
    public const string RIM_KEY = "_RIM";

    /// <summary>
    /// The string has to match the name in the shader; the name of the field is free. COLOR, for
    /// example, stands for _BaseColor and TEX_LERP for _TexInterpo.
    /// </summary>
    public static readonly int COLOR = ShaderProperty.Id("_BaseColor");
    public static readonly int RIM = ShaderProperty.Id("_RimColor");
    public static readonly int EMISSION = ShaderProperty.Id("_Emission");
    public static readonly int TEX_LERP = ShaderProperty.Id("_TexInterpo");
    public static readonly int BASE_MAP = ShaderProperty.Id("_BaseMap");
    public static readonly int BASE_MAP_ST = ShaderProperty.Id("_BaseMap_ST");
    public static readonly int FRAME = ShaderProperty.Id("_frame");
    public static readonly int _SrcFactor = ShaderProperty.Id("_SrcFactor");
    public static readonly int _DstFactor = ShaderProperty.Id("_DstFactor");
    public static readonly int _SrcFactorA = ShaderProperty.Id("_SrcFactorA");
    public static readonly int _DstFactorA = ShaderProperty.Id("_DstFactorA");
    public static readonly int _BlendOp = ShaderProperty.Id("_BlendOp");
    public static readonly int _CullMode = ShaderProperty.Id("_CullMode");
    public static readonly int _ZTest = ShaderProperty.Id("_ZTest");
    public static readonly int _ZWrite = ShaderProperty.Id("_ZWrite");
    public static readonly int ColorMask = ShaderProperty.Id("ColorMask");
    public static readonly int _StencilWrite = ShaderProperty.Id("_StencilWrite");
}
