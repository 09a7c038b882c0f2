@shader Bound/Blend
@texture _MainTex
@float _SrcFactor 6
@float _DstFactor 0
@float _SrcFactorA 0
@float _DstFactorA 1
@include FullScreen
@pass Forward
@fragment
in vec2 uv;
layout(location = 0) out vec4 picture;

void main() { picture = texture(_MainTex, uv); }
