// Makes a surface shine with this light, in the ending film. `hides` is the share of the scene behind it that
// it covers.
void ShineOver(inout Surface s, vec3 light, float hides) {
#ifdef SHOWN // display colours can't be added up like light, so light covers whatever it outshines
    hides = max(hides, sqrt(min(max(light.r, max(light.g, light.b)), 1.0)));
#endif
    s.alpha = max(hides, 0.0001);
    s.colour = light / (s.alpha * view.time.z);
}
