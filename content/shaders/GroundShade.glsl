@shader GroundShade
@queue 2490
@state _SrcFactor TargetColour
@state _DstFactor Zero
@state _SrcFactorA Zero
@state _DstFactorA One
@state _ZWrite Off
@include Picture
@pass Forward
@vertex
// The object is as large as what stands on the ground. The shade reaches as far round it as it is high, and not beyond REACH.
const float REACH = 1.1;
out vec2 place;
flat out vec3 size;

void main() {
    mat4 world = toWorld();
    size = vec3(length(world[0]), length(world[1]), length(world[2]));
    vec2 wide = size.xz + 2.0 * REACH;
    place = vertexPosition.xz * wide;
    gl_Position = projection * view * world * vec4(place.x / size.x, 0.0, place.y / size.z, 1.0);
}
@fragment
const float REACH = 1.1;
in vec2 place;
flat in vec3 size;
layout(location = 0) out vec4 picture;

void main() {
    // Distance to the area with its corners cut round.
    float corner = min(0.5, min(size.x, size.z) * 0.5);
    float away = length(max(abs(place) - size.xz * 0.5 + corner, 0.0)) - corner;
    float near = clamp(1.0 - away / min(REACH, size.y), 0.0, 1.0);
    picture = vec4(partAsDrawn(1.0 - vec3(0.22, 0.20, 0.17) * near * near), 1.0);
}
