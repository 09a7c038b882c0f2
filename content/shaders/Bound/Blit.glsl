@shader Bound/Blit
@colour _Color 0.3 0.3 0.35 1
@state _BlendOp Maximum
@state _DstFactor One
@state _DstFactorA One
@include Picture
@pass Forward
@vertex
flat out vec4 darkest;

void main() {
    darkest = vec4(partAsDrawn(_Color.rgb), _Color.a);
    gl_Position = vec4(vertexPosition.xy * 2.0, 0.0, 1.0);
}
@fragment
flat in vec4 darkest;
layout(location = 0) out vec4 picture;

// So dark the shade may be, and no darker.
void main() { picture = darkest; }
