@shader ShadowSofter
@texture _MainTex
@include FullScreen
#ifdef FRAGMENT
in vec2 uv;
layout(location = 0) out vec4 picture;

// Five pixels, weighted 1 4 6 4 1: each look beside the middle mixes two.
void blur(vec2 direction) {
    vec2 between = direction * 1.2 / textureSize(_MainTex, 0);
    picture = texture(_MainTex, uv) * 0.375 + (texture(_MainTex, uv - between) + texture(_MainTex, uv + between)) * 0.3125;
}
#endif
@pass Across
@fragment
void main() { blur(vec2(1.0, 0.0)); }
@pass Up
@fragment
void main() { blur(vec2(0.0, 1.0)); }
