// Soft noise over a plane, between 0 and 1.
float corner(ivec2 p) {
    uint h = uint(p.x) * 374761393u + uint(p.y) * 668265263u;
    h = (h ^ (h >> 13)) * 1274126177u;
    return float((h ^ (h >> 16)) & 0xFFFFu) / 65535.0;
}

float noise(vec2 p) {
    ivec2 cell = ivec2(floor(p));
    vec2 part = p - floor(p);
    part = part * part * (3.0 - 2.0 * part);
    return mix(mix(corner(cell), corner(cell + ivec2(1, 0)), part.x), mix(corner(cell + ivec2(0, 1)), corner(cell + ivec2(1, 1)), part.x), part.y);
}

float clouds(vec2 p) {
    return noise(p) * 0.55 + noise(vec2(p.x * 2.1 + 7.0, p.y * 2.1)) * 0.3 + noise(vec2(p.x * 4.3, p.y * 4.3 + 3.0)) * 0.15;
}

// Seconds for what moves through the noise. After a thousand the scene's time starts anew: it turns back before, so that nothing jumps.
uniform vec4 _GlobalTime;
float drift() { return 500.0 - abs(_GlobalTime.w - 500.0); }
