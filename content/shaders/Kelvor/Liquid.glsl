@shader Kelvor/Liquid
@colour _Color 0.06 0.25 0.34 1
@colour _TopColor 0.14 0.42 0.52 1
@float _LiquidH 1
@float _Glow 0
@state _CullMode None
@keyword QUICK
@keyword _PACK_SHADOW_MAP_ON
@include Light
@include Picture
#ifdef VERTEX
// _LiquidH is the height up to which the vessel is full; a full one shows its lid. Else its surface is what one sees of the walls behind,
// through the open rest.
out vec3 place;
out vec3 normal;
out float height;

void main() {
    vec4 at = toWorld() * vec4(vertexPosition, 1.0);
    place = at.xyz;
    normal = mat3(toWorld()) * vertexNormal;
    height = vertexPosition.y;
    gl_Position = projection * (view * at);
}
#else
in vec3 place;
in vec3 normal;
in float height;
layout(location = 0) out vec4 picture;
layout(location = 1) out vec4 glow;

void show(vec3 albedo, vec3 facing) {
    vec3 light = albedo * (lightOn(place, facing, 1.0) + _Glow);
    vec4 haze = hazeTo(place);
    light = mix(light, haze.rgb, haze.a);
    picture = vec4(asDrawn(light), 1.0);
    glow = vec4(albedo * _Glow * (1.0 - haze.a), 1.0);
}
#endif
@pass LiquidFront
@fragment
void main() {
    if (height > _LiquidH + 1e-3 || !gl_FrontFacing) discard;
    show(_Color.rgb, normalize(normal));
}
@pass LiquidBack
@fragment
void main() {
    if (height > _LiquidH + 1e-3 || gl_FrontFacing) discard;
    show(_TopColor.rgb, vec3(0.0, 1.0, 0.0));
}
