@shader Outline/Inner
@colour _Color 0 0 0 0
@include Overlay
@include Picture
@pass Forward
@fragment
uniform sampler2D _SSAlpha;
in vec2 uv;
layout(location = 0) out vec4 picture;

void main() { picture = vec4(asDrawn(_Color.rgb), _Color.a * texture(_SSAlpha, uv).r); }
