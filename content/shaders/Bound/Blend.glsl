@shader Bound/Blend
@texture _MainTex
@state _SrcFactor TargetColour
@state _DstFactor Zero
@state _SrcFactorA Zero
@state _DstFactorA One
@include FullScreen
@pass Forward
@fragment
in vec2 uv;
layout(location = 0) out vec4 picture;
layout(location = 1) out vec4 glow;

// Halos are shaded too.
void main() { picture = glow = texture(_MainTex, uv); }
