// Everything in the interface that has no material of its own: plain colours, letters, sprites and pictures.
// A vertex's code says what it is, packed as in `VertexCode.h`.
@use canvas
@draw blend=alpha faces=both
@value texture _MainTex = white
@value float _MainTexIsLight = 0
@value texture-array _Glyphs
@value texture-array _Sprites
@value vec4 _Rounded
@value float _RoundedRadius = -1
// What the vertices show, as in `VertexCode.h`. Each kind has a program of its own, so that plain plates
// don't pay for letters.
@value choice _Kind = 0 1 2 3 4

// Returns how much of this pixel a letter covers. Its strokes gain `fatter` texels on each side, and their
// edges are blurred over `softer` texels. Small letters are sampled in four places, or thin strokes would get
// too heavy.
float Letter(vec2 uv, float layer, vec2 right, vec2 up, float fatter, float softer) {
    vec2 size = vec2(textureSize(_Glyphs, 0).xy);
    float pixel = sqrt(0.5 * (dot(right * size, right * size) + dot(up * size, up * size)));
    bool small = pixel >= 1.5 && softer <= pixel;
    float apart = small ? 0.5 : 0.0, edge = 1 / (softer + pixel * (small ? 0.5 : 1.0)), sum = 0;
    for (int i = 0; i < 4; i++) {
        vec2 aside = (vec2(i & 1, i >> 1) - 0.5) * apart;
        aside += vec2(-aside.y, aside.x) * 0.5;
        float inside = (textureLod(_Glyphs, vec3(uv + right * aside.x + up * aside.y, layer), 0.0).r * 255 - 128) * (8.0 / 127.0);
        sum += clamp((inside + fatter) * edge + 0.5, 0.0, 1.0);
    }
    return sum / 4;
}

// Returns how much of this pixel is within the clip with round corners. `unit` is the pixel's width in canvas
// units.
float Rounded(float unit) {
    if (_RoundedRadius < 0) return 1;
    vec2 outside = abs(canvas.position.xy - _Rounded.xy) - _Rounded.zw + _RoundedRadius;
    float distance = length(max(outside, 0.0)) + min(max(outside.x, outside.y), 0.0) - _RoundedRadius;
    return clamp(0.5 - distance / unit, 0.0, 1.0);
}

vec4 Pixel() {
    vec2 right = dFdx(canvas.uv), up = dFdy(canvas.uv);
    float unit = length(vec2(dFdx(canvas.position.x), dFdy(canvas.position.x)));
    float layer = float(canvas.code >> 4 & 4095u);
    vec4 colour = canvas.colour;
    colour.rgb *= 1 + float(canvas.code >> 16 & 255u) / 32;
    if (_Kind == 1) {
        colour.a *= Letter(canvas.uv, layer, right, up, canvas.extra.x, canvas.extra.y);
    } else if (_Kind == 4) {
        // A shadow or outline. It is left out behind a faded letter, so that the scene shows through the
        // letter, not its shadow.
        float shadow = Letter(canvas.uv, layer, right, up, canvas.extra.x, canvas.extra.y) * float(canvas.code >> 24) / 255;
        if (colour.a < 0.999) {
            float letter = Letter(canvas.uv + canvas.extra.zw, layer, right, up, 0, 0);
            shadow *= (1 - letter) / (1 - colour.a * letter);
        }
        colour.a *= shadow;
    } else if (_Kind == 2) {
        vec2 size = vec2(textureSize(_Sprites, 0).xy);
        float texels = max(length(right * size), length(up * size));
        // The mip level is rounded to eighths. Otherwise neighbouring pixels could get slightly different
        // levels through rounding errors, and some drivers then read the wrong one.
        float level = round(clamp(log2(texels), 0.0, 3.0) * 8) / 8;
        colour *= textureLod(_Sprites, vec3(canvas.uv, layer), level);
    } else if (_Kind == 3) {
        vec4 texel = textureGrad(_MainTex, canvas.uv, right, up);
        if (_MainTexIsLight > 0) texel.rgb = ToShown(texel.rgb);
        colour *= texel;
    }
    colour.a *= Rounded(unit);
    colour.rgb += Dither(gl_FragCoord.xy) / 255;
    return colour;
}
