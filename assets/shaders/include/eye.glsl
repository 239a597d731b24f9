// Finds the point of the scene that a place in the picture shows, and how far a motionless point has moved in
// the picture.

vec3 EyeRight() { return vec3(view.toView[0].x, view.toView[1].x, view.toView[2].x); }
vec3 EyeUp() { return vec3(view.toView[0].y, view.toView[1].y, view.toView[2].y); }

// Returns the point relative to the eye. `away` is its distance along the view in metres.
vec3 PlaceAt(vec2 uv, float away) {
    vec2 lens = vec2(length(vec3(view.toClip[0].x, view.toClip[1].x, view.toClip[2].x)), length(vec3(view.toClip[0].y, view.toClip[1].y, view.toClip[2].y)));
    vec2 at = (uv * 2 - 1) / lens;
    return (EyeRight() * at.x + EyeUp() * at.y + view.forward.xyz) * min(away, 1e5);
}

// Returns how far a motionless point has moved in the picture since the last frame, as shares of the
// picture's size.
vec2 MovedByEye(vec2 uv, float away) {
    vec4 before = view.toBefore * vec4(PlaceAt(uv, away), 1);
    return before.w > 0 ? uv - (before.xy / before.w * 0.5 + 0.5) : vec2(0);
}
