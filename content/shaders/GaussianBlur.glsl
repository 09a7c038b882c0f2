@compute GaussianBlur
@include Gaussian
uniform vec4 InoutSize;
layout(rgba16f) uniform readonly image2D Input;
layout(rgba16f) uniform writeonly image2D Output;

const int REACH = 6;
shared vec4 pixels[256 + 2 * REACH];

void blur(ivec2 direction) {
    ivec2 at = ivec2(gl_GlobalInvocationID.xy);
    ivec2 last = ivec2(InoutSize.xy) - 1;
    int place = int(gl_LocalInvocationIndex);
    pixels[place + REACH] = imageLoad(Input, min(at, last));
    if (place < REACH) pixels[place] = imageLoad(Input, max(at - direction * REACH, ivec2(0)));
    if (place >= 256 - REACH) pixels[place + 2 * REACH] = imageLoad(Input, min(at + direction * REACH, last));
    barrier();
    if (any(greaterThan(at, last))) return;
    vec4 sum = pixels[place + REACH] * GAUSSIAN[0];
    for (int i = 1; i <= REACH; i++) sum += (pixels[place + REACH - i] + pixels[place + REACH + i]) * GAUSSIAN[i];
    imageStore(Output, at, sum);
}
@kernel Across
layout(local_size_x = 256) in;
void main() { blur(ivec2(1, 0)); }
@kernel Up
layout(local_size_y = 256) in;
void main() { blur(ivec2(0, 1)); }
