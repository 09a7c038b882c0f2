@shader Enlarge
@texture _MainTex
@include FullScreen
@pass Forward
@fragment
// Brings a picture to the size of the target. Stairs at slanted edges are smoothed along the edge.
in vec2 uv;
layout(location = 0) out vec4 picture;

void main() {
    vec2 pixel = 1.0 / vec2(textureSize(_MainTex, 0));
    // What lies round the place, clockwise from the upper left. Green is nearly brightness.
    vec4 green;
    if (dFdx(uv.x) < 0.99 * pixel.x)
        green = textureGather(_MainTex, uv, 1);
    else {
        // On the middle of a pixel its own corners tell more than its neighbours.
        vec2 up = pixel * 0.5, down = up * vec2(1.0, -1.0);
        green = vec4(texture(_MainTex, uv - down).g, texture(_MainTex, uv + up).g, texture(_MainTex, uv + down).g, texture(_MainTex, uv - up).g);
    }
    vec2 along = vec2(green.x + green.y - green.w - green.z, green.x + green.w - green.y - green.z);
    float slant = min(abs(along.x), abs(along.y)) + max(dot(green, vec4(0.03)), 0.008);
    along = clamp(along / slant, -6.0, 6.0) * pixel;
    vec4 near = (texture(_MainTex, uv - along * 0.17) + texture(_MainTex, uv + along * 0.17)) * 0.5;
    vec4 far = near * 0.5 + (texture(_MainTex, uv - along * 0.5) + texture(_MainTex, uv + along * 0.5)) * 0.25;
    float least = min(min(green.x, green.y), min(green.z, green.w)), most = max(max(green.x, green.y), max(green.z, green.w));
    picture = far.g < least || far.g > most ? near : far;
}
