@shader Copy
@texture _MainTex
@include FullScreen
@pass Forward
@fragment
in vec2 uv;
layout(location = 0) out vec4 picture;

void main() { picture = texture(_MainTex, uv); }
