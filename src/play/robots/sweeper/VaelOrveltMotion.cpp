#include "play/robots/sweeper/VaelOrveltMotion.h"
#include "engine/maths/Scalar.h"

float VaelOrveltMotion::FrameAt(float seconds) const {
    return Clamp(FloorMod(seconds * std::max(fps, 1.0f), float(Frames())), 0.0f, float(Frames()));
}

Vec3 VaelOrveltMotion::Pad(int pad, float seconds) const {
    if (pad < 0 || pad >= padCount || Frames() == 0) return Vec3(0);
    float at = FrameAt(seconds);
    int frame = std::min(int(at), Frames() - 1);
    float s = at - float(frame);
    auto sample = [&](int next) {
        return offsets[size_t(pad + padCount * FloorMod(frame + next, Frames()))];
    };
    Vec3 a = sample(-1), b = sample(0), c = sample(1), d = sample(2);
    return 0.5f * (2.0f * b + (c - a) * s + (2.0f * a - 5.0f * b + 4.0f * c - d) * (s * s) +
                   (3.0f * b - a - 3.0f * c + d) * (s * s * s));
}

float VaelOrveltMotion::Speed(float seconds) const {
    if (Frames() == 0) return 0;
    float at = FrameAt(seconds);
    int frame = std::min(int(at), Frames() - 1);
    return Lerp(speed[size_t(frame)], speed[size_t((frame + 1) % Frames())], at - float(frame));
}
