// How far away everything is, in metres along the view.
@use picture
@pass SAMPLED
#ifdef SAMPLED
layout(binding = 8) uniform sampler2DMS depths;
#else
layout(binding = 8) uniform sampler2D depths;
#endif
// parameters: metres to the near and the far plane; the latter is 0 if the view has perspective

vec4 Pixel() {
    float depth = texelFetch(depths, ivec2(gl_FragCoord.xy), 0).r;
    if (parameters.y > 0) return vec4(parameters.y - depth * (parameters.y - parameters.x));
    return vec4(depth > 0 ? parameters.x / depth : 1e9);
}
