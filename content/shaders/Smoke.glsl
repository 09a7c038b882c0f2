@shader Smoke
@queue 2900
@colour _BaseColor 1 1 1 1 instanced
@colour _Emission 0 0 0 0 instanced
@state _SrcFactor SourceAlpha
@state _DstFactor OneMinusSourceAlpha
@state _SrcFactorA Zero
@state _DstFactorA One
@include Light
@include Picture
@pass Forward
@vertex
// Lit as light falls through it: with the contrasts of a solid body it would look like a boulder.
const float OPACITY = 0.9;
flat out vec4 light;
flat out vec3 own;

void main() {
    mat4 world = toWorld();
    vec4 at = world * vec4(vertexPosition, 1.0);
    vec3 facing = normalize(mat3(world) * vertexNormal);
    own = _Emission.rgb;
    light.rgb = _SunColour.rgb * (0.62 * (0.45 + 0.55 * max(dot(facing, _SunDirection.xyz), 0.0))) + ambientOn(facing, 1.15);
    vec4 haze = hazeTo(at.xyz);
    light = vec4(mix(_BaseColor.rgb * light.rgb + own, haze.rgb, haze.a), OPACITY);
    gl_Position = projection * (view * at);
}
@fragment
flat in vec4 light;
flat in vec3 own;
layout(location = 0) out vec4 picture;
layout(location = 1) out vec4 glow;

void main() {
    picture = vec4(asDrawn(light.rgb), light.a);
    glow = vec4(own, light.a);
}
