@shader Effect
@queue 3000
@texture _BaseMap
@state _DstFactor OneMinusSourceAlpha
@state _SrcFactorA Zero
@state _DstFactorA One
@state _CullMode None
@state _ZWrite Off
@include Picture
@pass Forward
@vertex
// The colour's alpha is how much of what lies behind is covered. Without it, light is added.
out vec4 colour;
out vec2 uv;

void main() {
    colour = vertexColour;
    uv = vertexUv;
    gl_Position = projection * view * toWorld() * vec4(vertexPosition, 1.0);
}
@fragment
in vec4 colour;
in vec2 uv;
layout(location = 0) out vec4 picture;
layout(location = 1) out vec4 glow;

void main() {
    float shape = texture(_BaseMap, uv).a, cover = shape * colour.a;
    // Added to a finished picture, light counts as it is.
    picture = colour.a > 0.0 ? vec4(asDrawn(colour.rgb) * cover, cover) : vec4(colour.rgb * shape, 0.0);
    glow = colour.a > 0.0 ? vec4(0.0, 0.0, 0.0, cover) : picture;
}
