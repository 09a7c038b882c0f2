@shader Bound/Blit
@colour _Color 0.3 0.3 0.35 1
@float _BlendOp 4
@float _DstFactor 1
@float _DstFactorA 1
@include FullScreen
@pass Forward
@fragment
layout(location = 0) out vec4 picture;

// So dark the shade may be, and no darker.
void main() { picture = _Color; }
