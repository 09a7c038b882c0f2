// Covers the whole target, whatever the view is.
#ifdef VERTEX
out vec2 uv;

void main() {
    uv = vertexPosition.xy + 0.5;
    gl_Position = vec4(vertexPosition.xy * 2.0, 0.0, 1.0);
}
#endif
