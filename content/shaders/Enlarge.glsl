@shader Enlarge
@texture _MainTex
@include FullScreen
#ifdef FRAGMENT
// Brings a picture to the size of the target. Stairs at slanted edges are smoothed along the edge.
in vec2 uv;
layout(location = 0) out vec4 picture;

// Green is nearly brightness. It is that of what lies round the place, clockwise from the upper left.
void smoothen(vec4 green) {
    vec2 along = vec2(green.x + green.y - green.w - green.z, green.x + green.w - green.y - green.z);
    float slant = min(abs(along.x), abs(along.y)) + max(dot(green, vec4(0.03)), 0.008);
    along = clamp(along / slant, -6.0, 6.0) / vec2(textureSize(_MainTex, 0));
    vec4 near = (texture(_MainTex, uv - along * 0.17) + texture(_MainTex, uv + along * 0.17)) * 0.5;
    vec4 far = near * 0.5 + (texture(_MainTex, uv - along * 0.5) + texture(_MainTex, uv + along * 0.5)) * 0.25;
    float least = min(min(green.x, green.y), min(green.z, green.w)), most = max(max(green.x, green.y), max(green.z, green.w));
    picture = vec4(far.g < least || far.g > most ? near.rgb : far.rgb, 1.0);
}
#endif
@pass Larger
@fragment
void main() { smoothen(textureGather(_MainTex, uv, 1)); }
@pass Same
@fragment
// The place is the middle of a pixel, whose own corners tell more than its neighbours. Each look mixes the four pixels round one.
void main() {
    vec2 corner = vec2(0.5) / vec2(textureSize(_MainTex, 0));
    smoothen(vec4(texture(_MainTex, uv + vec2(-corner.x, corner.y)).g, texture(_MainTex, uv + corner).g,
        texture(_MainTex, uv + vec2(corner.x, -corner.y)).g, texture(_MainTex, uv - corner).g));
}
