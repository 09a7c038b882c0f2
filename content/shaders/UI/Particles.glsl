@shader UI/Particles
@queue 3000
@include CanvasPart
@pass Forward
@vertex
// What is drawn from beyond the right edge of the texture is light, which is added; all else covers what lies behind it.
const float LIGHT = 2.0;
out vec4 colour;
out vec2 uv;
flat out vec4 clip;

void main() {
    bool isLight = vertexUv.x >= LIGHT;
    vec4 own = vertexColour;
    colour = isLight ? vec4(own.rgb * own.a, 0.0) : vec4(toScreen(own.rgb) * own.a, own.a);
    uv = vec2(isLight ? vertexUv.x - LIGHT : vertexUv.x, vertexUv.y);
    clip = _ClipRect;
    gl_Position = projection * view * toWorld() * vec4(vertexPosition, 1.0);
}
@fragment
in vec4 colour;
in vec2 uv;
flat in vec4 clip;  // left, bottom, right and top in pixels
layout(location = 0) out vec4 picture;

void main() {
    vec2 at = gl_FragCoord.xy;
    if (any(lessThan(at, clip.xy)) || any(greaterThan(at, clip.zw))) discard;
    picture = texture(_MainTex, uv) * colour;
}
