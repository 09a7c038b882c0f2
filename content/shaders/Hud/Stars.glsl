@shader Hud/Stars
@queue 3000
@float _uiScale 1
@vector INS_VALUES 1 1 0 0 instanced
@state _SrcFactor One
@state _DstFactor OneMinusSourceAlpha
@state _CullMode None
@state _ZTest Always
@state _ZWrite Off
@pass Forward
@vertex
// The mesh is a dark plate and a square for each star on it, in units of the interface from the place that they belong to. The second uv's
// y is 1 for stars, and its x for those that turn golden once their hero is full of fury,
// which full-fury.json defines.
const float FULL_FURY = 1000.0;
out vec2 at;           // from -1 to 1
flat out float star, golden;

void main() {
    star = vertexUv2.y;
    golden = INS_VALUES.w < FULL_FURY ? 0.0 : vertexUv2.x;
    at = vertexUv * 2.0 - 1.0;
    vec4 middle = projection * view * toWorld() * vec4(0.0, 0.0, 0.0, 1.0);
    // Whole pixels, so that the edges are sharp.
    vec2 point = floor((middle.xy / middle.w * 0.5 + 0.5) * screen.xy + 0.5) + round(vertexPosition.xy * _uiScale);
    gl_Position = vec4(point * screen.zw * 2.0 - 1.0, middle.z / middle.w, 1.0);
    // The fallen have none.
    if (middle.w <= 0.0 || INS_VALUES.x <= 0.0) gl_Position = vec4(2.0, 2.0, 2.0, 1.0);
}
@fragment
in vec2 at;
flat in float star, golden;
layout(location = 0) out vec4 picture;
layout(location = 1) out vec4 glow;

const vec4 PLATE = vec4(0.055, 0.090, 0.122, 0.6);
const vec3 STAR = vec3(0.957, 0.945, 0.910), GOLD = vec3(1.0, 0.690, 0.200);
const float CORNER = 4.0;

// The distance from the edge of a star with five points, which is 1 high from its middle.
float toStar(vec2 p) {
    const vec2 left = vec2(0.809017, -0.587785), right = vec2(-0.809017, -0.587785), side = vec2(0.293893, -0.595492);
    p.x = abs(p.x);
    p -= 2.0 * max(dot(left, p), 0.0) * left;
    p -= 2.0 * max(dot(right, p), 0.0) * right;
    p = vec2(abs(p.x), p.y - 1.0);
    return length(p - side * clamp(dot(p, side) / dot(side, side), 0.0, 1.0)) * sign(p.y * side.x - p.x * side.y);
}

void main() {
    vec2 pixels = 1.0 / fwidth(at);
    float cover;
    if (star > 0.5) {
        // Two pixels of air on each side.
        float size = 1.0 - 2.0 / pixels.x;
        cover = clamp(0.5 - toStar(at / size) * size * pixels.x, 0.0, 1.0);
    } else
        cover = PLATE.a * clamp(CORNER + 0.5 - length(max(abs(at * pixels) - pixels + CORNER, 0.0)), 0.0, 1.0);
    vec3 colour = star > 0.5 ? mix(STAR, GOLD, golden) : PLATE.rgb;
    // A picture that is finished later wants light.
    picture = vec4((finished.x > 0.5 ? colour : toLight(colour)) * cover, cover);
    glow = vec4(0.0, 0.0, 0.0, cover);
}
