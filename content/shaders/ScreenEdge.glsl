@shader ScreenEdge
@colour _Color 0.776 0.095 0.072 1
@float _Progress 1
@include Overlay
@pass Forward
@fragment
// The colour is strongest at the border of the picture and gone at this part of its height.
const float DEPTH = 0.15;
in vec2 uv;
layout(location = 0) out vec4 picture;

void main() {
    vec2 away = min(uv, 1.0 - uv) * vec2(screen.x * screen.w, 1.0);
    vec2 near = max(vec2(0.0), 1.0 - away / DEPTH);
    float strength = min(1.0, length(near));
    picture = vec4(toScreen(_Color.rgb), strength * strength * _Progress);
}
