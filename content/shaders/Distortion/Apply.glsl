@shader Distortion/Apply
@texture _MainTex
@float _Strength 0.1
@include FullScreen
@pass Forward
@fragment
// Where it is 0.5 nothing is bent.
uniform sampler2D _SSBump;
in vec2 uv;
layout(location = 0) out vec4 picture;

void main() { picture = texture(_MainTex, uv + (texture(_SSBump, uv).rg - 0.5) * _Strength); }
