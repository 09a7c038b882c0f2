@shader Sky
@queue 2480
@state _CullMode None
@state _ZWrite Off
@include Picture
@include Noise
@include DuskSky
@pass Forward
@vertex
// Behind everything, whatever its object's place is.
out vec2 at;

void main() {
    at = vertexPosition.xy * 2.0;
    gl_Position = vec4(at, 1.0, 1.0);
}
@fragment
in vec2 at;
layout(location = 0) out vec4 picture;

void main() {
    vec3 seen = vec3(at.x / projection[0][0], at.y / projection[1][1], 1.0);
    vec3 light = skyAt(normalize(transpose(mat3(view)) * seen));
    picture = vec4(asDrawn(light), 1.0);
}
