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
// The place is the middle of a pixel, whose own corners tell more than its neighbours.
float greenAt(int x, int y) { return texelFetch(_MainTex, ivec2(gl_FragCoord.xy) + ivec2(x, y), 0).g; }

void main() {
    float up = greenAt(0, 1), down = greenAt(0, -1), left = greenAt(-1, 0), right = greenAt(1, 0);
    vec4 corners = vec4(greenAt(-1, 1), greenAt(1, 1), greenAt(1, -1), greenAt(-1, -1));
    smoothen((corners + vec4(left, up, right, down) + vec4(up, right, down, left) + greenAt(0, 0)) * 0.25);
}
