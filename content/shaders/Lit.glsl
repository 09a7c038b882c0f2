@shader Lit
@texture _BaseMap
@texture _DetailMap
@colour _BaseColor 1 1 1 1 instanced
@vector _BaseMap_ST 1 1 0 0 instanced
@colour _Emission 0 0 0 0 instanced
@colour _RimColor 0 0 0 0 instanced
@float _Float0 0
@vector _LineShades 0 0 0 0
@keyword _RIM
@keyword _DETAIL
@keyword _FOOTPRINTS
@keyword QUICK
@keyword _PACK_SHADOW_MAP_ON
@include Light
@include Picture
// In the colour of lamps what falls on a surface, in its own what it gives off.
vec3 ownLight(float glowing) { return glowing < 0.0 ? vec3(1.0, 0.552, 0.147) * -glowing : vec3(glowing); }
#if defined(_DETAIL) && defined(_FOOTPRINTS) && !defined(VERTEX)
// How footprints turn the ground.
uniform sampler2D _SSBump;
vec2 leanOfPrints() { return texture(_SSBump, gl_FragCoord.xy * screen.zw).rg * 2.0 - 1.0; }
#endif
@pass Forward
@vertex
// The colour's alpha is the occlusion that was baked into the mesh; the second uv's x is how much of its own colour a surface gives off, or,
// below 0, how much lamplight falls on it, and _Float0 how many tenths more of that there is. Its y counts in quick pictures only: how much a
// surface is lit as if it lay flat. In a mesh with motions it is the number of the part.
#ifdef QUICK
// A machine without a graphics card has to do as little as it can for each pixel. So the colours in the sun and in the shade are finished
// at the corners: faces of models have one colour of the base's picture each, and the details of the ground are faint.
out vec3 lit;
out vec3 shaded;
out vec3 seen;
flat out float cover;
#else
out vec3 place;
out vec3 normal;
out vec4 colour;
out float glowing;
flat out vec4 emission;
flat out float cover;
#ifdef _RIM
flat out vec4 rim;
#endif
#endif
#if defined(_DETAIL) || !defined(QUICK)
out vec2 uv;
#endif

void main() {
    mat4 world = toWorld();
    vec4 at = world * vec4(vertexPosition, 1.0);
    // Right for stretched and mirrored objects too.
    mat3 turned = mat3(cross(world[1].xyz, world[2].xyz), cross(world[2].xyz, world[0].xyz), cross(world[0].xyz, world[1].xyz));
    vec3 facing = turned * vertexNormal * sign(dot(world[0].xyz, turned[0]));
    vec4 own = _BaseColor;
    vec3 albedo = vertexColour.rgb * own.rgb;
    vec4 transform = _BaseMap_ST;
    vec2 picked = vertexUv * transform.xy + transform.zw;
#if defined(_DETAIL) || !defined(QUICK)
    uv = picked;
#endif
#ifdef QUICK
    cover = own.a;
#ifndef _DETAIL
    vec4 base = textureLod(_BaseMap, picked, 0.0);
    albedo *= toLight(base.rgb / max(base.a, 1e-3));
    cover *= base.a;
#endif
    facing = normalize(facing);
    vec3 further = _Emission.rgb;
#ifdef _RIM
    vec3 sight = eye.w > 0.5 ? -ahead.xyz : normalize(eye.xyz - at.xyz);
    vec4 rim = _RimColor;
    further += rim.rgb * rim.a * pow(1.0 - max(dot(facing, sight), 0.0), 3.0);
#endif
#ifndef MOVES
    facing = normalize(mix(facing, vec3(0.0, 1.0, 0.0), vertexUv2.y));
#endif
    seen = seenBySun(at.xyz, facing);
    seen.z -= dot(abs(slopeOf(facing)), mapPixel());
    vec4 haze = hazeTo(at.xyz);
    vec3 shade = albedo * (ambientOn(facing, vertexColour.a) + ownLight(vertexUv2.x * (1.0 + 0.1 * _Float0))) + further;
    vec3 sun = albedo * _SunColour.rgb * facingSun(facing, vertexColour.a);
    lit = asDrawn(mix(shade + sun, haze.rgb, haze.a));
    shaded = asDrawn(mix(shade + sun * sunInShadow(), haze.rgb, haze.a));
#else
    place = at.xyz;
    normal = facing;
    colour = vec4(albedo, vertexColour.a);
    glowing = vertexUv2.x * (1.0 + 0.1 * _Float0);
    emission = _Emission;
    cover = own.a;
#ifdef _RIM
    rim = _RimColor;
#endif
#endif
    gl_Position = projection * (view * at);
}
@fragment
#ifdef QUICK
in vec3 lit;
in vec3 shaded;
in vec3 seen;
flat in float cover;
#ifdef _DETAIL
in vec2 uv;
#endif
layout(location = 0) out vec4 picture;

#ifdef _DETAIL
// The lines between tiles as the first smaller copy of the ground's picture shows them. Working them out costs less than to look there. To the
// left the picture has a tile of paving, to the right one of wild land; _LineShades says by how much the lines of both are darker.
const float PIXELS = 32.0;
float betweenLines() {
    vec2 fromMiddle = abs(fract(uv * vec2(2.0, 1.0)) - 0.5);
    float line = clamp((max(fromMiddle.x, fromMiddle.y) - 0.5) * PIXELS + 1.5, 0.0, 1.0);
    return 1.0 - line * (uv.x < 0.5 ? _LineShades.x : _LineShades.y);
}
#endif

void main() {
    picture = vec4(mix(lit, shaded, coveredAt(seen)), cover);
#ifdef _DETAIL
    picture.rgb *= betweenLines();
#ifdef _FOOTPRINTS
    picture.rgb *= 1.0 + dot(leanOfPrints(), _SunDirection.xz);
#endif
#endif
}
#else
in vec3 place;
in vec3 normal;
in vec4 colour;
in float glowing;
flat in vec4 emission;
in vec2 uv;
flat in float cover;
#ifdef _RIM
flat in vec4 rim;
#endif
layout(location = 0) out vec4 picture;
layout(location = 1) out vec4 glow;

void main() {
#ifdef _DETAIL
    vec4 base = texture(_DetailMap, uv);
#else
    vec4 base = texture(_BaseMap, uv);
#endif
    // Textures hold their colours times their opacity.
    vec3 albedo = toLight(base.rgb / max(base.a, 1e-3)) * colour.rgb;
    vec3 facing = normalize(gl_FrontFacing ? normal : -normal);
#if defined(_DETAIL) && defined(_FOOTPRINTS)
    vec2 lean = leanOfPrints();
    facing = normalize(facing + vec3(lean.x, 0.0, lean.y));
#endif
    vec3 light = albedo * (lightOn(place, facing, colour.a) + ownLight(glowing));
    light += emission.rgb;
#ifdef _RIM
    vec3 sight = eye.w > 0.5 ? -ahead.xyz : normalize(eye.xyz - place);
    light += rim.rgb * rim.a * pow(1.0 - max(dot(facing, sight), 0.0), 3.0);
#endif
    vec4 haze = hazeTo(place);
    picture = vec4(asDrawn(mix(light, haze.rgb, haze.a)), base.a * cover);
    // What lamps throw on a surface has no halo, and neither has the light on edges: it would colour the whole unit.
    glow = vec4((albedo * max(glowing, 0.0) + emission.rgb) * (1.0 - haze.a), base.a * cover);
}
#endif
