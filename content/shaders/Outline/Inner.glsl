@shader Outline/Inner
@colour _Color 0 0 0 0
@float _SrcFactor 4
@float _DstFactor 5
@float _SrcFactorA 0
@float _DstFactorA 1
@float _CullMode 0
@float _ZTest 7
@float _ZWrite 0
@include FullScreen
@pass Forward
@fragment
uniform sampler2D _SSAlpha;
in vec2 uv;
layout(location = 0) out vec4 picture;

void main() { picture = vec4(_Color.rgb, _Color.a * texture(_SSAlpha, uv).r); }
