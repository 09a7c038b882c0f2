@shader Interface
@queue 3000
@include CanvasPart
@colour _Color 1 1 1 1 instanced
@float _GrayEffect 0
@pass Forward
@vertex
// Colours appear as they were authored and are mixed as the screen shows them: textures hold them so, times their opacity.
out vec4 colour;
out vec2 uv;
flat out vec4 clip;

void main() {
    vec4 light = vertexColour * _Color;
    colour = vec4(toScreen(light.rgb) * light.a, light.a);
    uv = vertexUv;
    clip = _ClipRect;
    gl_Position = projection * view * toWorld() * vec4(vertexPosition, 1.0);
}
@fragment
in vec4 colour;
in vec2 uv;
flat in vec4 clip;  // left, bottom, right and top in pixels
layout(location = 0) out vec4 picture;

// Hides the steps of slow gradients. It is less than half a step, so that plain colours stay as they are.
const float DITHER[16] = float[](0., 8., 2., 10., 12., 4., 14., 6., 3., 11., 1., 9., 15., 7., 13., 5.);

float dither() {
    ivec2 at = ivec2(gl_FragCoord.xy) & 3;
    return ((DITHER[at.y * 4 + at.x] + 0.5) / 16. - 0.5) * 0.98 / 255.;
}

void main() {
    vec2 at = gl_FragCoord.xy;
    if (any(lessThan(at, clip.xy)) || any(greaterThan(at, clip.zw))) discard;
    picture = texture(_MainTex, uv) * colour;
    picture.rgb += dither() * picture.a;
    picture.rgb = mix(picture.rgb, vec3(dot(picture.rgb, vec3(0.299, 0.587, 0.114))), _GrayEffect);
}
