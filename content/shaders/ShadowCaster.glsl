@shader ShadowCaster
@float _EdgeMin 0
@float _EdgeMax 0
@state _BlendOp Maximum
@state _DstFactor One
@state _DstFactorA One
@state _CullMode None
@state _ZTest Always
@state _ZWrite Off
@pass Forward
@vertex
// Draws a surface as the sun sees it. How the map is read stands in Light.glsl. The strongest and nearest caster stays, in whatever
// order they are drawn. Towards the border of the map shadows fade: it begins at _EdgeMin, and from _EdgeMax on they are full.
uniform mat4 _MyShadowV;
uniform mat4 _MyShadowVP;
uniform vec4 _MyShadowParameter;
out vec2 uv;
out float depth;

void main() {
    vec4 place = toWorld() * vec4(vertexPosition, 1.0);
    gl_Position = _MyShadowVP * place;
    uv = gl_Position.xy / gl_Position.w * 0.5 + 0.5;
    depth = (_MyShadowV * place).z * _MyShadowParameter.w;
}
@fragment
in vec2 uv;
in float depth;
layout(location = 0) out vec4 picture;

void main() {
    vec2 border = min(uv, 1.0 - uv);
    float strength = _EdgeMax > _EdgeMin ? smoothstep(_EdgeMin, _EdgeMax, min(border.x, border.y)) : 1.0;
    picture = vec4(strength * (1.0 - depth), strength, 0.0, 0.0);
}
