// The sky of the title: five heights, each with its colour away from the glow of the sun and in it.
const vec2 GLOW = vec2(0.6157, 0.7880);
const float HEIGHTS[5] = float[](0.0, 0.07, 0.16, 0.27, 1.0);
const vec3 AWAY[5] = vec3[](
    vec3(0.2664, 0.3515, 0.3813), vec3(0.1274, 0.2122, 0.2789), vec3(0.0395, 0.0976, 0.1500), vec3(0.0144, 0.0452, 0.0742), vec3(0.0070, 0.0176, 0.0284));
const vec3 NEAR[5] = vec3[](
    vec3(0.9301, 0.4564, 0.1878), vec3(0.6445, 0.2961, 0.1912), vec3(0.1946, 0.1714, 0.2232), vec3(0.0452, 0.0802, 0.1384), vec3(0.0103, 0.0252, 0.0423));

vec3 skyAt(vec3 direction) {
    float height = max(0.0, direction.y);
    float near = pow(max(0.0, 0.5 + 0.5 * dot(normalize(direction.xz), GLOW)), 3.4);
    vec3 colour = mix(AWAY[0], NEAR[0], near);
    for (int i = 0; i < 4; i++) {
        float part = clamp((height - HEIGHTS[i]) / (HEIGHTS[i + 1] - HEIGHTS[i]), 0.0, 1.0);
        colour = mix(colour, mix(AWAY[i + 1], NEAR[i + 1], near), part);
    }
    vec3 sun = normalize(vec3(GLOW.x, 0.04, GLOW.y));
    colour += vec3(1.0, 0.5776, 0.2789) * 0.35 * pow(max(0.0, dot(direction, sun)), 20.0);
    float streak = clouds(vec2(atan(direction.x, direction.z) * 5.0 + 3.0, height * 46.0 + 2.0));
    float cover = clamp((streak - 0.56) * 5.0, 0.0, 1.0) * clamp(height * 20.0, 0.0, 1.0) * clamp(1.25 - height * 4.4, 0.0, 1.0);
    return mix(colour, mix(vec3(0.1095, 0.1981, 0.2705), vec3(1.0, 0.5149, 0.2961), near), cover * (0.3 + 0.3 * near));
}
