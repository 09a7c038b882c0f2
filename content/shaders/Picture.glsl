// How light becomes what the screen shows: palette colours stay true, only highlights bend, and contrast is a little raised.
const float EXPOSURE = 1.06;
const float SHOULDER = 0.6;
const float CONTRAST = 0.3;

#ifdef QUICK
vec3 fade(vec3 v) { v = max(v, 0.0); return 1.0 / (1.0 + v * (1.0 + v * (0.5 + v * (0.1667 + v * 0.0417)))); }
#else
vec3 fade(vec3 v) { return exp(-v); }
#endif

vec3 develop(vec3 light) {
    vec3 v = light * EXPOSURE;
    vec3 bent = SHOULDER + (1.0 - SHOULDER) * (1.0 - fade((v - SHOULDER) / (1.0 - SHOULDER)));
    vec3 shown = toScreen(mix(v, bent, greaterThan(v, vec3(SHOULDER))));
    return mix(shown, shown * shown * (3.0 - 2.0 * shown), CONTRAST);
}

// Some pictures are finished at once, others later and as a whole: what either takes for light, and for the part of it that is left.
vec3 asDrawn(vec3 light) { return finished.x > 0.5 ? develop(light) : light; }
vec3 partAsDrawn(vec3 part) { return finished.x > 0.5 ? toScreen(part) : part; }
