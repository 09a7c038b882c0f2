@shader Distortion/Shimmer
@texture _BaseMap
@float _Strength 0.06
@state _SrcFactor SourceAlpha
@state _DstFactor OneMinusSourceAlpha
@state _ZWrite 0
@include Noise
@pass Forward
@vertex
out vec2 uv;

void main() {
    uv = vertexUv;
    gl_Position = projection * view * toWorld() * vec4(vertexPosition, 1.0);
}
@fragment
in vec2 uv;
layout(location = 0) out vec4 bump;

// Air that trembles as it rises, as much as the picture covers.
void main() {
    vec2 place = vec2(uv.x * 22.0, uv.y * 14.0 - drift() * 3.0);
    vec2 bend = vec2(noise(place), noise(place + 31.0)) - 0.5;
    bump = vec4(0.5 + bend * _Strength, 0.5, texture(_BaseMap, uv).a);
}
