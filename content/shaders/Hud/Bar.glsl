@shader Hud/Bar
@queue 3000
@texture _MainTex
@float _uiScale 1
@vector INS_VALUES 1 1 0 0 instanced
@state _SrcFactor One
@state _DstFactor OneMinusSourceAlpha
@state _CullMode None
@state _ZTest Always
@state _ZWrite Off
@pass Forward
@vertex
// The mesh is a square around the middle, in units of the interface: the bar with its edge. The second uv picks the colour of life;
// above 1 its y gives the bar a light frame, and a point below that shows whose it is.
out vec2 at;           // in pixels from the lower left corner
flat out vec2 size;
flat out vec4 values;  // parts of life, of what was just lost, and of mana
flat out vec2 look;

void main() {
    values = INS_VALUES;
    look = vertexUv2;
    size = max(round(abs(vertexPosition.xy) * 2.0 * _uiScale), vec2(8.0, 4.0));
    at = vertexUv * size;
    vec4 middle = projection * view * toWorld() * vec4(0.0, 0.0, 0.0, 1.0);
    // Whole pixels, so that the edges are sharp.
    vec2 corner = floor((middle.xy / middle.w * 0.5 + 0.5) * screen.xy - size * 0.5 + 0.5);
    gl_Position = vec4((corner + at) * screen.zw * 2.0 - 1.0, middle.z / middle.w, 1.0);
    if (middle.w <= 0.0) gl_Position = vec4(2.0, 2.0, 2.0, 1.0);
}
@fragment
in vec2 at;
flat in vec2 size;
flat in vec4 values;
flat in vec2 look;
layout(location = 0) out vec4 picture;
layout(location = 1) out vec4 glow;

const vec4 GROUND = vec4(0.055, 0.090, 0.122, 0.86);
const float POINT = 12.0;
const vec3 LOST = vec3(0.957, 0.945, 0.910);

// How much of the pixel lies in a box with round corners.
float inBox(vec2 low, vec2 high, float corner) {
    vec2 away = abs(at - (low + high) * 0.5) - (high - low) * 0.5 + corner;
    return clamp(0.5 + corner - length(max(away, 0.0)) - min(max(away.x, away.y), 0.0), 0.0, 1.0);
}

void main() {
    float edge = max(1.0, round(_uiScale * 2.0)), corner = _uiScale * 2.0;
    bool marked = look.y > 1.0;
    float foot = marked ? round(_uiScale * POINT) : 0.0;
    vec2 low = vec2(edge, edge + foot), high = size - edge;
    vec4 colour = vec4(GROUND.rgb * GROUND.a, GROUND.a) * inBox(vec2(0.0, foot), size, corner);
    if (marked) {
        float slope = at.y - abs(at.x - size.x * 0.5), below = clamp(foot + edge + 0.5 - at.y, 0.0, 1.0);
        colour = mix(colour, vec4(GROUND.rgb, 1.0), clamp(slope + 0.5, 0.0, 1.0) * below);
        float frame = max(inBox(low, high, corner), clamp(slope - edge * 1.4 + 0.5, 0.0, 1.0) * below);
        colour = mix(colour, vec4(LOST, 1.0), frame);
        float width = max(1.0, round(_uiScale * 3.0));
        low += width;
        high -= width;
        colour = mix(colour, vec4(GROUND.rgb, 1.0), inBox(low, high, corner * 0.5));
    }
    float inside = inBox(low, high, corner * 0.5);
    float life = low.x + (high.x - low.x) * clamp(values.x, 0.0, 1.0), lost = low.x + (high.x - low.x) * clamp(values.y, 0.0, 1.0);
    colour = mix(colour, vec4(LOST, 1.0), 0.7 * inside * clamp(lost - at.x + 0.5, 0.0, 1.0));
    colour = mix(colour, vec4(texture(_MainTex, vec2(look.x, 0.5)).rgb, 1.0), inside * clamp(life - at.x + 0.5, 0.0, 1.0));
    // A picture that is finished later wants light.
    picture = finished.x > 0.5 ? colour : vec4(toLight(colour.rgb / max(colour.a, 1e-3)) * colour.a, colour.a);
    glow = vec4(0.0, 0.0, 0.0, colour.a);
}
