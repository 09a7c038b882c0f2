// What all waters share: the place of each pixel, and the haze before it.
@queue 2470
@include Light
@include Picture
@include Noise
#ifdef VERTEX
out vec3 place;

void main() {
    vec4 at = toWorld() * vec4(vertexPosition, 1.0);
    place = at.xyz;
    gl_Position = projection * (view * at);
}
#else
in vec3 place;
layout(location = 0) out vec4 picture;
layout(location = 1) out vec4 glow;

// It may give off a part of its light. What glows behind it has no halo here.
void show(vec3 light, float glowing) {
    vec4 haze = hazeTo(place);
    picture = vec4(asDrawn(mix(light * (1.0 + glowing), haze.rgb, haze.a)), 1.0);
    glow = vec4(light * glowing * (1.0 - haze.a), 1.0);
}
#endif
