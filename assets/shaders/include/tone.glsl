// Converts light to what a screen shows.

// Fits bright light into what a screen can show. It stays linear up to the knee, so that paints keep their
// colours; beyond, it bends towards white and never clips.
vec3 Film(vec3 light) {
    const float Knee = 0.4;
    float strongest = max(light.r, max(light.g, light.b));
    float over = max(strongest - Knee, 0.0) / (1 - Knee), bent = min(strongest, Knee) + (1 - Knee) * over / (1 + over);
    vec3 colour = light * (bent / max(strongest, 1e-6));
    return mix(colour, vec3(bent), 1 - 1 / (1 + 0.02 * over * over));
}
// Makes dark tones darker, so that shadows stay deep next to sunlit ground.
vec3 Contrast(vec3 shown) {
    float m = max(shown.r, max(shown.g, shown.b));
    return shown * mix(1.0, m * (2.9 - 1.9 * m), 0.38);
}

// Nearly the same as `Film`, `ToShown` and `Contrast` together, but without powers. Very bright light keeps
// its colour instead of turning white.
vec3 QuickShown(vec3 light) {
    const float Knee = 0.4;
    float strongest = max(max(light.r, max(light.g, light.b)), 1e-5), over = max(strongest - Knee, 0.0) / (1 - Knee);
    float bent = min(strongest, Knee) + (1 - Knee) * over / (1 + over), m = sqrt(bent);
    vec3 root = sqrt(max(light, 0.0)) * (m * inversesqrt(strongest));
    m *= 1.139 - 0.139 * m;
    return root * (1.139 - 0.139 * root) * (0.62 + m * (1.102 - 0.722 * m));
}
