// What the parts of a canvas have in common: a texture whose colours are already multiplied by their opacity, and the area that masks leave.
@texture _MainTex
@vector _ClipRect -1e9 -1e9 1e9 1e9 instanced
@state _SrcFactor One
@state _DstFactor OneMinusSourceAlpha
@state _SrcFactorA One
@state _DstFactorA OneMinusSourceAlpha
@state _CullMode None
@state _ZTest Always
@state _ZWrite Off
