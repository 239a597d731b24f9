// For lights in the ending film, which cover the scene and may hide what is behind them.
void ShineOver(inout Surface s, vec3 light, float hides) {
#ifdef SHOWN // the picture holds display colours instead of light, so light covers whatever it outshines
    hides = max(hides, sqrt(min(max(light.r, max(light.g, light.b)), 1.0)));
#endif
    s.alpha = max(hides, 0.0001);
    s.colour = light / (s.alpha * view.time.z);
}
