@shader Blit/Blend
@texture _MainTex
@float _Progress 1
@float _SrcFactor 4
@float _DstFactor 5
@float _SrcFactorA 0
@float _DstFactorA 1
@include FullScreen
@pass Forward
@fragment
in vec2 uv;
layout(location = 0) out vec4 picture;

void main() { picture = vec4(texture(_MainTex, uv).rgb, _Progress); }
