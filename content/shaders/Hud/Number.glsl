@shader Hud/Number
@queue 3000
@texture _MainTex
@texture _UVTex
@texture _AnimaTex
@vector _Offset_Anima_TS 0 1 0 0
@vector _Scale_Anima_TS 1 1 0 0
@float _FrameRate 60
@float _Now 0
@matrix INS_TEXTS instanced
@matrix INS_XS instanced
@vector INS_O_S 0 0 1 1 instanced
@vector INS_font_anima_birth_duration 0 0 0 1 instanced
@colour INS_COLOR 1 1 1 1 instanced
@state _SrcFactor One
@state _DstFactor OneMinusSourceAlpha
@state _CullMode None
@state _ZTest Always
@state _ZWrite Off
@pass Forward
@vertex
// Texts are laid out in texels of their letters, on a screen of 1080 lines. Each letter is a square whose z is its number.
const float LINES = 1080.0;
out vec2 uv;
flat out vec4 colour;

void main() {
    int letter = int(vertexPosition.z + 0.5);
    ivec2 cell = ivec2(letter % 4, letter / 4);
    vec4 letters = instanceColumn(INS_TEXTS_Array, INS_TEXTS_Own, cell.x), places = instanceColumn(INS_XS_Array, INS_XS_Own, cell.x);
    vec4 origin = INS_O_S, look = INS_font_anima_birth_duration;
    int code = int(letters[cell.y] + 0.5);
    vec2 corner = vertexPosition.xy - vec2(vertexPosition.z, 0.0);
    vec4 rect = texelFetch(_UVTex, ivec2(code, int(look.x + 0.5)), 0);
    uv = (rect.xy + corner * rect.zw) / vec2(textureSize(_MainTex, 0));

    int row = int(look.y + 0.5), last = textureSize(_AnimaTex, 0).x - 1;
    float age = _Now - look.z, at = clamp(age * _FrameRate, 0.0, float(last));
    ivec2 now = ivec2(int(at), row), next = ivec2(min(int(at) + 1, last), row);
    vec3 move = mix(texelFetch(_AnimaTex, now, 0).rgb, texelFetch(_AnimaTex, next, 0).rgb, fract(at));
    float opacity = mix(texelFetch(_AnimaTex, now + ivec2(0, 1), 0).r, texelFetch(_AnimaTex, next + ivec2(0, 1), 0).r, fract(at));
    vec2 way = move.rg * _Offset_Anima_TS.xy + _Offset_Anima_TS.zw;
    float size = move.b * _Scale_Anima_TS.x + _Scale_Anima_TS.z;

    vec4 middle = projection * view * toWorld() * vec4(way, 0.0, 1.0);
    vec2 shift = (origin.xy + vec2(places[cell.y], 0.0) + corner * rect.zw * origin.zw) * size * screen.y / LINES;
    gl_Position = vec4(middle.xy + shift * 2.0 * screen.zw * middle.w, middle.zw);
    colour = INS_COLOR;
    colour = vec4(finished.x > 0.5 ? toScreen(colour.rgb) : colour.rgb, colour.a * opacity);
    if (code == 0 || age > look.w || colour.a <= 0.0) gl_Position = vec4(2.0, 2.0, 2.0, 1.0);
}
@fragment
in vec2 uv;
flat in vec4 colour;
layout(location = 0) out vec4 picture;
layout(location = 1) out vec4 glow;

const vec4 EDGE = vec4(0.043, 0.071, 0.094, 0.85);

void main() {
    // White letters with a black edge.
    vec4 shape = texture(_MainTex, uv);
    float edge = (shape.a - shape.r) * EDGE.a;
    vec3 dark = finished.x > 0.5 ? EDGE.rgb : toLight(EDGE.rgb);
    picture = vec4(colour.rgb * shape.r + dark * edge, shape.r + edge) * colour.a;
    glow = vec4(0.0, 0.0, 0.0, picture.a);
}
