@shader Blur
@texture _MainTex
@float _Sigma 1
@include FullScreen
#ifdef FRAGMENT
in vec2 uv;
layout(location = 0) out vec4 picture;

// _Sigma is in pixels of the source.
void blur(vec2 direction) {
    vec2 pixel = direction / textureSize(_MainTex, 0);
    vec4 sum = texture(_MainTex, uv);
    float weights = 1.0;
    for (int i = 1; i <= int(ceil(_Sigma * 2.5)); i++) {
        float weight = exp(-float(i * i) / (2.0 * _Sigma * _Sigma));
        sum += (texture(_MainTex, uv + pixel * i) + texture(_MainTex, uv - pixel * i)) * weight;
        weights += 2.0 * weight;
    }
    picture = sum / weights;
}
#endif
@pass Across
@fragment
void main() { blur(vec2(1.0, 0.0)); }
@pass Up
@fragment
void main() { blur(vec2(0.0, 1.0)); }
