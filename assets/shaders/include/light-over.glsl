// For lights of the film at the end, which lie over the scene and may hide what is behind them.
void ShineOver(inout Surface s, vec3 light, float hides) {
#ifdef SHOWN // the picture holds no light, but what screens show: there, light covers what it outshines
    hides = max(hides, sqrt(min(max(light.r, max(light.g, light.b)), 1.0)));
#endif
    s.alpha = max(hides, 0.0001);
    s.colour = light / (s.alpha * view.time.z);
}
