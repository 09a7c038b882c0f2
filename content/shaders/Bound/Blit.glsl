@shader Bound/Blit
@colour _Color 0.3 0.3 0.35 1
@state _BlendOp Maximum
@state _DstFactor One
@state _DstFactorA One
@include FullScreen
@include Picture
@pass Forward
@fragment
layout(location = 0) out vec4 picture;

// So dark the shade may be, and no darker.
void main() { picture = vec4(partAsDrawn(_Color.rgb), _Color.a); }
