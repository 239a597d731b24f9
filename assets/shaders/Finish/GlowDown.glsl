@use picture
@value texture _MainTex = black
// parameters: x: about how bright light must be to glow; 0 after the first step

// Shrinks a picture: reads sixteen texels in five smooth taps. In the first step, bright light counts less,
// because single bright texels would flicker.
vec4 Pixel() {
    vec2 texel = 1 / vec2(textureSize(_MainTex, 0));
    vec2 places[5] = vec2[](vec2(0), vec2(-1, -1), vec2(1, -1), vec2(-1, 1), vec2(1, 1));
    vec3 sum = vec3(0);
    float whole = 0;
    for (int i = 0; i < 5; i++) {
        vec3 light = max(texture(_MainTex, uv + places[i] * texel).rgb, 0.0);
        float strongest = max(light.r, max(light.g, light.b)), weight = i == 0 ? 2 : 1;
        if (parameters.x > 0) {
            strongest *= view.time.z;
            light *= smoothstep(parameters.x * 0.8, parameters.x * 1.6, strongest);
            weight /= 1 + strongest;
        }
        sum += light * weight;
        whole += weight;
    }
    return vec4(min(sum / whole, 1000.0), 1);
}
