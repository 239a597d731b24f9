// From light to what a screen shows.
@use picture
@value texture _MainTex = black
@value texture _Glow = black
// parameters: exposure, strength of the glow

// Straight up to the knee, so that paints keep their colours; brighter light bends towards white and never clips.
vec3 Film(vec3 light) {
    const float Knee = 0.6;
    float strongest = max(light.r, max(light.g, light.b));
    if (strongest <= Knee) return light;
    float over = (strongest - Knee) / (1 - Knee), bent = Knee + (1 - Knee) * over / (1 + over);
    vec3 colour = light * (bent / strongest);
    return mix(colour, vec3(bent), 1 - 1 / (1 + 0.02 * over * over));
}

vec4 Pixel() {
    vec4 scene = texture(_MainTex, uv);
    vec3 light = max(scene.rgb, 0);
    if (parameters.y > 0) light += texture(_Glow, uv).rgb * parameters.y;
    vec3 shown = ToShown(Film(light * parameters.x));
    return vec4(shown + Dither(gl_FragCoord.xy) / 255, 1);
}
