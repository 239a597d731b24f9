#include "play/capsules/stations/IntakeDustData.h"
#include "engine/maths/Scalar.h"

float IntakeDustData::Curve::At(float frame) const {
    if (keys.empty()) return 0;
    for (size_t i = 1; i < keys.size(); i++) {
        Vec2 a = keys[i - 1], b = keys[i];
        if (frame < b.x) return Lerp(a.y, b.y, Smoothstep(a.x, b.x, frame));
    }
    return keys.back().y;
}
