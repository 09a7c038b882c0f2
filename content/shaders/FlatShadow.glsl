@shader FlatShadow
@colour _Color 0 0 0 0.4
@state _DstFactorA Zero
@state _CullMode None
@pass Forward
@vertex
// Takes the place of what it covers, so that it is nowhere darker where several things throw it.
void main() { gl_Position = projection * view * toWorld() * vec4(vertexPosition, 1.0); }
@fragment
layout(location = 0) out vec4 picture;

void main() { picture = vec4(_Color.rgb * _Color.a, _Color.a); }
