@shader Water
@colour _Color 0.0242 0.1070 0.1500 1
@colour _FoamColor 0.2747 0.4735 0.5210 0.35
@float _Glow 0
@include WaterSurface
@pass Forward
@fragment
// Streaks of foam that the current carries along x.
void main() {
    float streak = clouds(vec2((place.x - drift() * 0.15) * 0.35, -place.z * 2.2)) - 0.66;
    float edge = fwidth(streak);
    vec3 light = mix(_Color.rgb, _FoamColor.rgb, _FoamColor.a * smoothstep(-edge, edge, streak));
    show(light, _Glow);
}
