@shader Bound/Shade
@texture _BaseMap
@queue 3000
@state _SrcFactor SourceAlpha
@state _DstFactor OneMinusSourceAlpha
@state _ZWrite 0
@include Picture
@pass Forward
@vertex
out vec2 uv;
flat out vec4 shade;

void main() {
    uv = vertexUv;
    shade = vec4(partAsDrawn(vertexColour.rgb), vertexColour.a);
    gl_Position = projection * view * toWorld() * vec4(vertexPosition, 1.0);
}
@fragment
in vec2 uv;
flat in vec4 shade;
layout(location = 0) out vec4 picture;

// What is left of the light where the picture covers all.
void main() { picture = vec4(shade.rgb, shade.a * texture(_BaseMap, uv).a); }
