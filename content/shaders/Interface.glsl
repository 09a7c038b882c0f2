@shader Interface
@queue 3000
@texture _MainTex
@colour _Color 1 1 1 1 instanced
@float _GrayEffect 0
@vector _ClipRect -1e9 -1e9 1e9 1e9 instanced
@float _SrcFactor 1
@float _DstFactor 5
@float _SrcFactorA 1
@float _DstFactorA 5
@float _CullMode 0
@float _ZTest 7
@float _ZWrite 0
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

void main() {
    vec2 at = gl_FragCoord.xy;
    if (any(lessThan(at, clip.xy)) || any(greaterThan(at, clip.zw))) discard;
    picture = texture(_MainTex, uv) * colour;
    picture.rgb = mix(picture.rgb, vec3(dot(picture.rgb, vec3(0.299, 0.587, 0.114))), _GrayEffect);
}
