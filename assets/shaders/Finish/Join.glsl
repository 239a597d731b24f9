@use picture
layout(binding = 8) uniform sampler2DMS samples;
// parameters: x: samples in each pixel

// Joins the samples of each pixel. Bright ones count less, or edges of bright things would stay jagged.
vec4 Pixel() {
    vec4 sum = vec4(0);
    float whole = 0;
    for (int i = 0; i < int(parameters.x); i++) {
        vec4 light = texelFetch(samples, ivec2(gl_FragCoord.xy), i);
        float weight = 1 / (1 + max(light.r, max(light.g, light.b)) * view.time.z);
        sum += light * weight;
        whole += weight;
    }
    return sum / whole;
}
