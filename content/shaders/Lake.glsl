@shader Lake
@colour _Color 0.0070 0.0296 0.0452 1
@colour _ShoreColor 0.0123 0.0284 0.0452 0.8
@vector _Shore 0 0 1 1
@include WaterSurface
@include DuskSky
@pass Forward
@fragment
// Mirrors the sky, broken by small waves, and near an island its dark walls. _Shore is the island's middle and half its width and depth.
void main() {
    vec3 way = place - eye.xyz;
    float distance = length(way), calm = 60.0 / (60.0 + distance);
    way /= distance;
    vec2 p = vec2(place.x, drift() * 0.25 - place.z);
    float wide = clouds(p * vec2(0.25, 1.3)) - 0.5, narrow = noise(p * vec2(0.9, 4.0)) - 0.5;
    vec3 normal = normalize(vec3(wide * 0.08 * calm, 1.0, -(wide + narrow) * 0.17 * calm));
    vec3 mirrored = reflect(way, normal);
    float part = 0.1 + 0.75 * pow(1.0 - max(0.0, -dot(way, normal)), 3.0);
    vec3 light = mix(_Color.rgb, skyAt(normalize(vec3(mirrored.x, abs(mirrored.y), mirrored.z))), part);
    float away = max(0.0, length((place.xz - _Shore.xy) / _Shore.zw) - 1.0) * _Shore.w;
    light = mix(light, _ShoreColor.rgb, exp(-away / 7.0) * _ShoreColor.a);
    show(light, 0.0);
}
