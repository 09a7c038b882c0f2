@shader Blit/Blend
@texture _MainTex
@float _Progress 1
@include Overlay
@pass Forward
@fragment
in vec2 uv;
layout(location = 0) out vec4 picture;
layout(location = 1) out vec4 glow;

void main() {
    picture = vec4(texture(_MainTex, uv).rgb, _Progress);
    // What is covered has no halo.
    glow = vec4(0.0, 0.0, 0.0, _Progress);
}
