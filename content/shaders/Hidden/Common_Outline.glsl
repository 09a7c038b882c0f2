@shader Hidden/Common_Outline
@colour _Color 0 0 0 1
@float _Width 1
@state _CullMode None
@state _ZWrite Off
@state _SrcFactor SourceAlpha
@state _DstFactor OneMinusSourceAlpha
@include Picture
@pass Forward
@vertex
// Each of eight copies is shifted another way on the screen. They lie a little further away than the thing itself, which therefore hides all
// of them but the rim.
void main() {
    vec4 seen = view * toWorld() * vec4(vertexPosition, 1.0);
    gl_Position = projection * seen;
    vec4 further = projection * (seen + vec4(0.0, 0.0, 0.5, 0.0));
    gl_Position.z = further.z / further.w * gl_Position.w;
    float turn = float(instance) * 0.7853982;
    gl_Position.xy += vec2(cos(turn), sin(turn)) * _Width * 2.0 * screen.zw * gl_Position.w;
}
@fragment
layout(location = 0) out vec4 picture;

void main() { picture = vec4(asDrawn(_Color.rgb), _Color.a); }
