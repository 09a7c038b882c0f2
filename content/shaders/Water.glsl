@shader Water
@queue 2470
@colour _Color 0.0242 0.1070 0.1500 1
@colour _FoamColor 0.2747 0.4735 0.5210 0.35
@include Light
@include Picture
@include Noise
@pass Forward
@vertex
out vec3 place;

void main() {
    vec4 at = toWorld() * vec4(vertexPosition, 1.0);
    place = at.xyz;
    gl_Position = projection * (view * at);
}
@fragment
// Streaks of foam that the current carries along x.
in vec3 place;
layout(location = 0) out vec4 picture;

void main() {
    float streak = clouds(vec2((place.x - drift() * 0.15) * 0.35, -place.z * 2.2)) - 0.66;
    float edge = fwidth(streak);
    vec3 light = mix(_Color.rgb, _FoamColor.rgb, _FoamColor.a * smoothstep(-edge, edge, streak));
    vec4 haze = hazeTo(place);
    light = mix(light, haze.rgb, haze.a);
    picture = vec4(asDrawn(light), 1.0);
}
