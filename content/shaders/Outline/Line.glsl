@shader Outline/Line
@colour _Color 0 0 0 1
@float _Thickness 5
@include Overlay
@include Picture
@pass Forward
@fragment
uniform sampler2D _SSAlpha;
uniform float _WorldScale;
in vec2 uv;
layout(location = 0) out vec4 picture;

void main() {
    // Round what is marked, not on it.
    float marked = texture(_SSAlpha, uv).r, near = 0.0;
    vec2 reach = screen.zw * _Thickness * _WorldScale;
    for (int i = 0; i < 24; i++) {
        float turn = float(i) * 2.3999632;
        near = max(near, texture(_SSAlpha, uv + vec2(cos(turn), sin(turn)) * reach * sqrt((float(i) + 0.5) / 24.0)).r);
    }
    if (near <= marked) discard;
    picture = vec4(asDrawn(_Color.rgb), _Color.a * (near - marked));
}
