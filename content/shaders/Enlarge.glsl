@shader Enlarge
@texture _MainTex
@include FullScreen
#ifdef FRAGMENT
// Brings a picture to the size of the target. Stairs at slanted edges are smoothed along the edge.
in vec2 uv;
layout(location = 0) out vec4 picture;

// 1 for things without a ground. The world's effects leave holes in its opacity.
uniform float _KeepsOpacity;

// Up to six pixels along the edge at a place; nothing where there is none. Green is nearly brightness. It is that of what lies round the
// place, clockwise from the upper left.
vec2 edgeBetween(vec4 green) {
    vec2 along = vec2(green.x + green.y - green.w - green.z, green.x + green.w - green.y - green.z);
    float slant = min(abs(along.x), abs(along.y)) + max(dot(green, vec4(0.03)), 0.008);
    return clamp(along / slant, -6.0, 6.0) / vec2(textureSize(_MainTex, 0));
}
#endif
@pass Larger
@fragment
void main() {
    vec4 green = textureGather(_MainTex, uv, 1);
    vec2 along = edgeBetween(green);
    vec4 near = (texture(_MainTex, uv - along * 0.17) + texture(_MainTex, uv + along * 0.17)) * 0.5;
    vec4 far = near * 0.5 + (texture(_MainTex, uv - along * 0.5) + texture(_MainTex, uv + along * 0.5)) * 0.25;
    float least = min(min(green.x, green.y), min(green.z, green.w)), most = max(max(green.x, green.y), max(green.z, green.w));
    picture = vec4(far.g < least || far.g > most ? near.rgb : far.rgb, 1.0);
}
@pass Same
@fragment
// The place is the middle of a pixel, whose own corners tell more than its neighbours. Each look costs a machine without a graphics card
// much: two bring the pixel with all its neighbours but those at the upper left and the lower right, and two more are enough to smooth it.
void main() {
    vec2 beside = vec2(0.25) / vec2(textureSize(_MainTex, 0));
    vec4 above = textureGather(_MainTex, uv + beside, 1), below = textureGather(_MainTex, uv - beside, 1);
    vec2 along = 0.3 * edgeBetween(vec4((below.x + above.x + above.w) / 3.0, dot(above, vec4(0.25)),
        (below.z + above.z + above.w) / 3.0, dot(below, vec4(0.25))));
    picture = (texture(_MainTex, uv - along) + texture(_MainTex, uv + along)) * 0.5;
    picture.a = mix(1.0, picture.a, _KeepsOpacity);
}
