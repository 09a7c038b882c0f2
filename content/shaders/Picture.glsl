// How light becomes what the screen shows: palette colours stay true, only highlights bend, and contrast is a little raised.
const float EXPOSURE = 1.06;
const float SHOULDER = 0.6;
const float CONTRAST = 0.3;

vec3 develop(vec3 light) {
    vec3 v = light * EXPOSURE;
    vec3 bent = SHOULDER + (1.0 - SHOULDER) * (1.0 - exp(-(v - SHOULDER) / (1.0 - SHOULDER)));
    vec3 shown = toScreen(mix(v, bent, greaterThan(v, vec3(SHOULDER))));
    return mix(shown, shown * shown * (3.0 - 2.0 * shown), CONTRAST);
}
