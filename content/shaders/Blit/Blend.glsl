@shader Blit/Blend
@texture _MainTex
@float _Progress 1
@include Overlay
@pass Forward
@fragment
in vec2 uv;
layout(location = 0) out vec4 picture;

void main() { picture = vec4(texture(_MainTex, uv).rgb, _Progress); }
