// The light of the scene, which reaches every surface alike.
uniform vec4 _SunDirection;     // towards the sun
uniform vec4 _SunColour;
uniform vec4 _SkyColour;        // ambient light from above and from below
uniform vec4 _GroundColour;
uniform vec4 _HazeColour;
uniform vec4 _HazeSunColour;    // towards the sun
uniform vec4 _HazeReach;        // where it starts, how far it reaches, and the height at which it thins out (0: never)

// The shadow map holds, for each place that the sun sees, how much of it is covered (red) and that times the depth of what covers it
// (green), so that it can be blurred. Nothing is covered where there is no map.
uniform sampler2D _MyShadowMap;
uniform mat4 _MyShadowV;
uniform mat4 _MyShadowVP;
uniform vec4 _MyShadowParameter;    // z is the bias, w what makes a distance a depth
uniform vec4 _MyShadowColor;

vec3 sunlight(vec3 place) {
    vec4 seen = _MyShadowVP * vec4(place, 1.0);
    vec2 uv = seen.xy / max(seen.w, 1e-6) * 0.5 + 0.5;
    if (!receivesShadows || uv != clamp(uv, 0.0, 1.0)) return _SunColour.rgb;
    vec2 caster = texture(_MyShadowMap, uv).rg;
    float depth = (_MyShadowV * vec4(place, 1.0)).z * _MyShadowParameter.w;
    float behind = depth - _MyShadowParameter.z - caster.g / max(caster.r, 1e-3);
    float shadow = caster.r * smoothstep(0.0, max(_MyShadowParameter.z, 1e-5), behind);
    return _SunColour.rgb * mix(vec3(1.0), _MyShadowColor.rgb, shadow * _MyShadowColor.a);
}

// occlusion: 1 is open to the sky. It takes a little of the sun too.
vec3 lightOn(vec3 place, vec3 normal, float occlusion) {
    vec3 sun = sunlight(place) * max(dot(normal, _SunDirection.xyz), 0.0) * (0.75 + 0.25 * occlusion);
    return sun + mix(_GroundColour.rgb, _SkyColour.rgb, normal.y * 0.5 + 0.5) * occlusion;
}

// The colour and, in w, the part of the haze between the eye and a place.
vec4 hazeTo(vec3 place) {
    if (_HazeReach.y <= 0.0 || finished.x > 0.5) return vec4(0.0);
    vec3 way = place - eye.xyz;
    float amount = 1.0 - exp(-max(0.0, length(way) - _HazeReach.x) / _HazeReach.y);
    if (_HazeReach.z > 0.0) amount *= exp(-max(0.0, place.y) / _HazeReach.z);
    vec3 sunwards = normalize(vec3(_SunDirection.x, 0.02, _SunDirection.z));
    float facing = pow(max(0.0, dot(normalize(way), sunwards)), 3.0);
    return vec4(mix(_HazeColour.rgb, _HazeSunColour.rgb, facing), amount);
}
