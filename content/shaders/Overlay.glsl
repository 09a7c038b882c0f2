@state _SrcFactor SourceAlpha
@state _DstFactor OneMinusSourceAlpha
@state _SrcFactorA Zero
@state _DstFactorA One
@state _CullMode None
@state _ZTest Always
@state _ZWrite Off
@include FullScreen
