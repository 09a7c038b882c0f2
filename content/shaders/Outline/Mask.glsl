@shader Outline/Mask
@state _StencilTest Outline
@state _CullMode None
@state _ZTest Always
@state _ZWrite Off
@include FullScreen
@pass Forward
@fragment
layout(location = 0) out vec4 picture;

void main() { picture = vec4(1.0); }
