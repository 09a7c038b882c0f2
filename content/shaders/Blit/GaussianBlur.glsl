@shader Blit/GaussianBlur
@texture _MainTex
@include FullScreen
@include Gaussian
#ifdef FRAGMENT
in vec2 uv;
layout(location = 0) out vec4 picture;

// Between two pixels the device mixes them by itself, so that a pair costs one look.
void blur(vec2 direction) {
    vec2 pixel = direction / textureSize(_MainTex, 0);
    picture = texture(_MainTex, uv) * GAUSSIAN[0];
    for (int i = 1; i < 7; i += 2) {
        float both = GAUSSIAN[i] + GAUSSIAN[i + 1];
        vec2 between = pixel * (i + GAUSSIAN[i + 1] / both);
        picture += (texture(_MainTex, uv - between) + texture(_MainTex, uv + between)) * both;
    }
}
#endif
@pass Up
@fragment
void main() { blur(vec2(0.0, 1.0)); }
@pass Across
@fragment
void main() { blur(vec2(1.0, 0.0)); }
