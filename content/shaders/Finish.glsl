@shader Finish
@texture _MainTex
@include FullScreen
@include Picture
@pass Forward
@fragment
in vec2 uv;
layout(location = 0) out vec4 picture;

// What glows, blurred a little, more, and much.
uniform sampler2D _GlowNear;
uniform sampler2D _GlowMiddle;
uniform sampler2D _GlowFar;

// A value for each pixel that hides the steps of eight bits in soft gradients.
float grain(uvec2 p) {
    uint h = p.x * 1664525u + p.y * 1013904223u;
    h = (h ^ (h >> 16)) * 0x7feb352du;
    h = (h ^ (h >> 15)) * 0x846ca68bu;
    return float((h ^ (h >> 16)) & 0xFFFFu) / 65536.0 - 0.5;
}

void main() {
    vec3 light = texture(_MainTex, uv).rgb;
    light += texture(_GlowNear, uv).rgb * 0.30 + texture(_GlowMiddle, uv).rgb * 0.20 + texture(_GlowFar, uv).rgb * 0.13;
    // Effects leave holes in the opacity, through which the picture would be seen twice where popups show it.
    picture = vec4(develop(light) + grain(uvec2(gl_FragCoord.xy)) / 255.0, 1.0);
}
