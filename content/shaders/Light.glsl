// The light of the scene, which reaches every surface alike.
uniform vec4 _SunDirection;     // towards the sun
uniform vec4 _SunColour;
uniform vec4 _SkyColour;        // ambient light from above and from below
uniform vec4 _GroundColour;
uniform vec4 _HazeColour;
uniform vec4 _HazeSunColour;    // towards the sun
uniform vec4 _HazeReach;        // where it starts, how far it reaches, the height at which it thins out, and how far away the ground was then

// The shadow map holds, for each place that the sun sees, how much of it is covered (green) and that times how near to the sun its
// cover is (red: 1 at the sun, 0 at the far plane), so that it can be blurred. Quick pictures have only the red. Nothing is covered
// where there is no map.
uniform sampler2D _MyShadowMap;
uniform mat4 _MyShadowV;
uniform mat4 _MyShadowP;
uniform mat4 _MyShadowVP;
uniform vec4 _MyShadowParameter;    // z is the bias, w what makes a distance a depth
uniform vec4 _MyShadowColor;

#ifdef _PACK_SHADOW_MAP_ON
// Where eight bits have to hold the depth, a surface must lie clearly behind its cover.
float shadowBias() { return max(_MyShadowParameter.z, 1.5 / 255.0); }
#else
float shadowBias() { return max(_MyShadowParameter.z, 1e-5); }
#endif

// Half the width of a shadow's edge for each unit of distance from what casts it. It grows up to this part of the map's depth.
const float PENUMBRA = 0.03;
const float FARTHEST = 0.17;
const int TAPS = 24;
const vec2 SPREAD[TAPS] = vec2[](
    vec2(0.144, 0.000), vec2(-0.184, 0.169), vec2(0.028, -0.322), vec2(0.232, 0.303),
    vec2(-0.426, -0.075), vec2(0.404, -0.257), vec2(-0.135, 0.503), vec2(-0.258, -0.496),
    vec2(0.559, 0.204), vec2(-0.582, 0.240), vec2(0.280, -0.599), vec2(0.207, 0.660),
    vec2(-0.624, -0.362), vec2(0.733, -0.161), vec2(-0.447, 0.636), vec2(-0.103, -0.797),
    vec2(0.634, 0.534), vec2(-0.853, 0.035), vec2(0.622, -0.619), vec2(-0.042, 0.900),
    vec2(-0.592, -0.710), vec2(0.938, 0.126), vec2(-0.795, 0.553), vec2(0.217, -0.965));

// How much of the sun the cover at one place of the map takes from what lies at a depth.
float coverAt(vec2 uv, float depth) {
    vec2 caster = texture(_MyShadowMap, uv).gr;
    return caster.r * smoothstep(0.0, shadowBias(), depth - 1.0 + caster.g / max(caster.r, 1e-3));
}

// The place on the map where the sun sees a surface, and its depth.
vec3 seenBySun(vec3 place, vec3 normal) {
    // Lifted off the surface, which else would cover itself.
    vec4 lifted = vec4(place + normal * (shadowBias() / max(_MyShadowParameter.w, 1e-6)), 1.0);
    vec4 seen = _MyShadowVP * lifted;
    return vec3(seen.xy / max(seen.w, 1e-6) * 0.5 + 0.5, (_MyShadowV * lifted).z * _MyShadowParameter.w);
}

// How wide a pixel of the map is, and how much deeper a surface lies for each unit beside a place: where the sun grazes it, it else would
// cover itself.
vec2 mapPixel() { return 2.0 / (vec2(_MyShadowP[0][0], _MyShadowP[1][1]) * vec2(textureSize(_MyShadowMap, 0))); }

vec2 slopeOf(vec3 normal) {
    vec3 facing = mat3(_MyShadowV) * normal;
    return facing.xy / max(-facing.z, 0.05) * _MyShadowParameter.w;
}

bool hasShadows(vec2 uv) { return receivesShadows && _MyShadowParameter.w > 0.0 && uv == clamp(uv, 0.0, 1.0); }

#ifdef QUICK
// How much of the sun a surface lacks.
float coveredAt(vec3 seen) {
    if (!hasShadows(seen.xy)) return 0.0;
    // The edge is as wide as a pixel of the map. Where nothing covers, the height is 0, which is at the far plane: ground beyond it is lit too.
    vec4 shadows = step(shadowBias(), min(seen.z, 1.0) - 1.0 + textureGather(_MyShadowMap, seen.xy, 0));
    vec2 part = fract(seen.xy * vec2(textureSize(_MyShadowMap, 0)) - 0.5);
    vec2 across = mix(shadows.wx, shadows.zy, part.x);
    return mix(across.x, across.y, part.y);
}

vec3 sunInShadow() { return mix(vec3(1.0), _MyShadowColor.rgb, _MyShadowColor.a); }

vec3 sunlight(vec3 place, vec3 normal) { return _SunColour.rgb * mix(vec3(1.0), sunInShadow(), coveredAt(seenBySun(place, normal))); }
#else
vec3 sunlight(vec3 place, vec3 normal) {
    vec3 seen = seenBySun(place, normal);
    if (!hasShadows(seen.xy)) return _SunColour.rgb;
    vec2 uv = seen.xy;
    float depth = seen.z;
    vec2 unit = vec2(_MyShadowP[0][0], _MyShadowP[1][1]) * 0.5;
    vec2 slope = slopeOf(normal), pixel = mapPixel();
    depth -= dot(abs(slope), pixel);
    float widest = PENUMBRA * FARTHEST / _MyShadowParameter.w;

    // How far away the cover is, all round the place: the farther, the wider the edge.
    float behind = 0.0, covered = 0.0;
    for (int i = 0; i < TAPS; i += 2) {
        vec2 beside = SPREAD[i] * widest;
        vec2 caster = texture(_MyShadowMap, uv + beside * unit).gr;
        float distance = (depth + dot(beside, slope) - 1.0) * caster.r + caster.g;
        if (distance <= 0.0) continue;
        behind += distance;
        covered += caster.r;
    }
    if (covered <= 0.0) return _SunColour.rgb;
    float edge = clamp(PENUMBRA * behind / covered / _MyShadowParameter.w, pixel.x, widest);

    float shadow = 0.0;
    for (int i = 0; i < TAPS; i++) {
        vec2 beside = SPREAD[i] * edge;
        shadow += coverAt(uv + beside * unit, depth + dot(beside, slope)) / float(TAPS);
    }
    return _SunColour.rgb * mix(vec3(1.0), _MyShadowColor.rgb, shadow * _MyShadowColor.a);
}
#endif

// occlusion: 1 is open to the sky. It takes a little of the sun too.
float facingSun(vec3 normal, float occlusion) { return max(dot(normal, _SunDirection.xyz), 0.0) * (0.75 + 0.25 * occlusion); }

vec3 ambientOn(vec3 normal, float occlusion) { return mix(_GroundColour.rgb, _SkyColour.rgb, normal.y * 0.5 + 0.5) * occlusion; }

vec3 lightOn(vec3 place, vec3 normal, float occlusion) {
    float facing = facingSun(normal, occlusion);
    return (facing > 0.0 ? sunlight(place, normal) * facing : vec3(0.0)) + ambientOn(normal, occlusion);
}

// Seen from farther away the ground looks as it did.
float hazeStart() { return _HazeReach.w > 0.0 && ahead.y < -0.1 ? _HazeReach.x * eye.y / (-ahead.y * _HazeReach.w) : _HazeReach.x; }

// The colour and, in w, the part of the haze between the eye and a place.
vec4 hazeTo(vec3 place) {
    if (_HazeReach.y <= 0.0 || finished.y < 0.5) return vec4(0.0);
    vec3 way = place - eye.xyz;
    float distance = length(way);
    float amount = 1.0 - exp(-max(0.0, distance - hazeStart()) / _HazeReach.y);
    if (_HazeReach.z > 0.0) amount *= exp(-max(0.0, place.y) / _HazeReach.z);
    vec3 sunwards = normalize(vec3(_SunDirection.x, 0.02, _SunDirection.z));
    float facing = max(0.0, dot(way, sunwards) / distance);
    return vec4(mix(_HazeColour.rgb, _HazeSunColour.rgb, facing * facing * facing), amount);
}
