@shader Outline/Mask
@float _StencilTest 1
@float _CullMode 0
@float _ZTest 7
@float _ZWrite 0
@include FullScreen
@pass Forward
@fragment
layout(location = 0) out vec4 picture;

void main() { picture = vec4(1.0); }
