@use picture
@value texture _MainTex = black

// Enlarges with a smooth curve through the texels instead of straight lines between them, in nine taps. The
// result stays within the neighbours' range, so that no edge gets a halo.
vec4 Pixel() {
    vec2 size = vec2(textureSize(_MainTex, 0));
    vec2 at = uv * size - 0.5, base = floor(at), f = at - base;
    vec2 w0 = f * (-0.5 + f * (1 - 0.5 * f)), w1 = 1 + f * f * (1.5 * f - 2.5);
    vec2 w2 = f * (0.5 + f * (2 - 1.5 * f)), w3 = f * f * (0.5 * f - 0.5), w12 = w1 + w2;
    vec2 places[3] = vec2[](base - 0.5, base + 0.5 + w2 / w12, base + 2.5), weights[3] = vec2[](w0, w12, w3);
    vec3 sum = vec3(0), low = vec3(1), high = vec3(0);
    for (int y = 0; y < 3; y++) {
        for (int x = 0; x < 3; x++) {
            vec3 tap = texture(_MainTex, vec2(places[x].x, places[y].y) / size).rgb;
            sum += tap * weights[x].x * weights[y].y;
            if (x == 1 || y == 1) low = min(low, tap), high = max(high, tap);
        }
    }
    return vec4(clamp(sum, low, high), 1);
}
