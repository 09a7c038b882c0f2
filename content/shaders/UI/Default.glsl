@shader UI/Default
@queue 4000
@colour Color 1 1 1 1
@state _SrcFactor SourceAlpha
@state _DstFactor OneMinusSourceAlpha
@state _SrcFactorA Zero
@state _DstFactorA One
@state _CullMode None
@state _ZTest Always
@state _ZWrite Off
@pass Forward
@vertex
// Lines that are equally wide everywhere. Each corner's normal is the other end of its line, and its uv's x the side on which it lies.
const float WIDTH = 1.5;

void main() {
    gl_Position = projection * view * vec4(vertexPosition, 1.0);
    vec4 end = projection * view * vec4(vertexNormal, 1.0);
    vec2 way = (end.xy / end.w - gl_Position.xy / gl_Position.w) * screen.xy;
    if (way != vec2(0.0)) gl_Position.xy += normalize(vec2(-way.y, way.x)) * vertexUv.x * WIDTH * screen.zw * gl_Position.w;
}
@fragment
layout(location = 0) out vec4 picture;

void main() { picture = Color; }
