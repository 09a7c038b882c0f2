@shader Lit
@texture _BaseMap
@colour _BaseColor 1 1 1 1 instanced
@vector _BaseMap_ST 1 1 0 0 instanced
@colour _Emission 0 0 0 0 instanced
@colour _RimColor 0 0 0 0 instanced
@keyword _RIM
@keyword QUICK
@keyword _PACK_SHADOW_MAP_ON
@include Light
@include Picture
@pass Forward
@vertex
// The colour's alpha is the occlusion that was baked into the mesh; the second uv's x is how much of its own colour a surface gives off.
// Its y counts in quick pictures only: how much a surface is lit as if it lay flat. In a mesh with motions it is the number of the part.
out vec3 place;
out vec3 normal;
out vec4 colour;
out vec2 uv;
flat out float glowing;
flat out vec4 emission;
flat out float cover;
#ifdef _RIM
flat out vec4 rim;
#endif
#ifdef QUICK
// All but the shadow is worked out for the corners only.
out vec3 sun;
out vec3 ambient;
out vec3 seen;
out vec4 haze;
#endif

void main() {
    mat4 world = toWorld();
    vec4 at = world * vec4(vertexPosition, 1.0);
    place = at.xyz;
    // Right for stretched and mirrored objects too.
    mat3 turned = mat3(cross(world[1].xyz, world[2].xyz), cross(world[2].xyz, world[0].xyz), cross(world[0].xyz, world[1].xyz));
    normal = turned * vertexNormal * sign(dot(world[0].xyz, turned[0]));
    colour = vertexColour * vec4(_BaseColor.rgb, 1.0);
    cover = _BaseColor.a;
    vec4 transform = _BaseMap_ST;
    uv = vertexUv * transform.xy + transform.zw;
    glowing = vertexUv2.x;
    emission = _Emission;
#ifdef _RIM
    rim = _RimColor;
#endif
#ifdef QUICK
    vec3 facing = normalize(normal);
#ifndef MOVES
    facing = normalize(mix(facing, vec3(0.0, 1.0, 0.0), vertexUv2.y));
#endif
    sun = _SunColour.rgb * facingSun(facing, colour.a);
    ambient = ambientOn(facing, colour.a);
    seen = seenBySun(place, facing);
    seen.z -= dot(abs(slopeOf(facing)), mapPixel());
    haze = hazeTo(place);
#endif
    gl_Position = projection * (view * at);
}
@fragment
in vec3 place;
in vec3 normal;
in vec4 colour;
in vec2 uv;
flat in float glowing;
flat in vec4 emission;
flat in float cover;
#ifdef _RIM
flat in vec4 rim;
#endif
#ifdef QUICK
in vec3 sun;
in vec3 ambient;
in vec3 seen;
in vec4 haze;
#endif
layout(location = 0) out vec4 picture;
layout(location = 1) out vec4 glow;

void main() {
    vec4 base = texture(_BaseMap, uv);
    // Textures hold their colours times their opacity.
    vec3 albedo = toLight(base.rgb / max(base.a, 1e-3)) * colour.rgb;
    vec3 facing = normalize(gl_FrontFacing ? normal : -normal);
    vec3 own = albedo * glowing + emission.rgb;
#ifdef _RIM
    vec3 sight = eye.w > 0.5 ? -ahead.xyz : normalize(eye.xyz - place);
    own += rim.rgb * rim.a * pow(1.0 - max(dot(facing, sight), 0.0), 3.0);
#endif
#ifdef QUICK
    vec3 light = albedo * (ambient + sun * sunOn(seen)) + own;
#else
    vec3 light = albedo * lightOn(place, facing, colour.a) + own;
    vec4 haze = hazeTo(place);
#endif
    light = mix(light, haze.rgb, haze.a);
    picture = vec4(asDrawn(light), base.a * cover);
    glow = vec4(own * (1.0 - haze.a), base.a * cover);
}
