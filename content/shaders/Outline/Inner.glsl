@shader Outline/Inner
@colour _Color 0 0 0 0
@state _SrcFactor SourceAlpha
@state _DstFactor OneMinusSourceAlpha
@state _SrcFactorA Zero
@state _DstFactorA One
@state _CullMode None
@state _ZTest Always
@state _ZWrite Off
@include FullScreen
@include Picture
@pass Forward
@fragment
uniform sampler2D _SSAlpha;
in vec2 uv;
layout(location = 0) out vec4 picture;

void main() { picture = vec4(asDrawn(_Color.rgb), _Color.a * texture(_SSAlpha, uv).r); }
