@shader Kelvor/Footprint
@texture _BumpMap
@vector INS_VALUES 1 1 0 0 instanced
@state _SrcFactor SourceAlpha
@state _DstFactor OneMinusSourceAlpha
@state _CullMode None
@state _ZTest Always
@state _ZWrite Off
@pass Forward
@vertex
// Lies on the ground. What is drawn is how the ground leans there, to the right of the world and ahead: a half of each means not at all.
out vec2 uv;
flat out vec2 east;
flat out vec2 north;
flat out float left;

void main() {
    mat4 world = toWorld();
    uv = vertexUv;
    east = normalize(world[0].xz);
    north = normalize(world[2].xz);
    left = clamp(INS_VALUES.y / INS_VALUES.x, 0.0, 1.0);
    gl_Position = projection * view * world * vec4(vertexPosition, 1.0);
}
@fragment
in vec2 uv;
flat in vec2 east;
flat in vec2 north;
flat in float left;
layout(location = 0) out vec4 picture;

void main() {
    vec4 relief = texture(_BumpMap, uv);
    vec2 lean = relief.rg * 2.0 - 1.0;
    picture = vec4((east * lean.x + north * lean.y) * 0.5 + 0.5, 0.5, relief.a * min(1.0, left * 4.0));
}
