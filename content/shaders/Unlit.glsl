@shader Unlit
@texture _BaseMap
@colour _BaseColor 1 1 1 1 instanced
@vector _BaseMap_ST 1 1 0 0 instanced
@float _Glow 0
@float _GrayEffect 0
@include Picture
@pass Forward
@vertex
out vec4 colour;
out vec2 uv;

void main() {
    colour = vertexColour * _BaseColor;
    vec4 transform = _BaseMap_ST;
    uv = vertexUv * transform.xy + transform.zw;
    gl_Position = projection * view * toWorld() * vec4(vertexPosition, 1.0);
}
@fragment
in vec4 colour;
in vec2 uv;
layout(location = 0) out vec4 picture;
layout(location = 1) out vec4 glow;
uniform float _DstFactor;

// Added to a finished picture, light counts as it is.
vec3 finish(vec3 light) { return _DstFactor == 1.0 ? light : asDrawn(light); }

void main() {
    vec4 base = texture(_BaseMap, uv);
    // Textures hold their colours times their opacity.
    vec3 light = toLight(base.rgb / max(base.a, 1e-3)) * colour.rgb;
    light = mix(light, vec3(dot(light, vec3(0.2126, 0.7152, 0.0722))), _GrayEffect);
    float cover = base.a * colour.a;
    picture = vec4(finish(light), cover);
    glow = vec4(light * _Glow, cover);
}
