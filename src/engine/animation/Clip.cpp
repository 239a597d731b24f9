#include "engine/animation/Clip.h"
#include "engine/maths/Scalar.h"

#include <algorithm>
#include <cmath>

namespace engine {
namespace {

constexpr float SampleRate = 30;

/// A value of a curve at a moment: a rotation, or a position in its first three parts.
struct Key {
    float seconds;
    Vec4 value;
};

/// The slope of one part of the value at the middle one of three keys. It is 0 at a turning point, so that
/// the curve never swings beyond its keys.
float Slope(float before, float after, float rise, float nextRise) {
    float a = rise / before, b = nextRise / after;
    if (a * b <= 0) return 0;
    float first = 2 * after + before, second = after + 2 * before;
    return (first + second) / (first / a + second / b);
}

Vec4 Slope(const Key& before, const Key& key, const Key& after) {
    Vec4 slope(0);
    // The curve rests at its ends.
    if (key.seconds <= before.seconds || after.seconds <= key.seconds) return slope;
    for (int i = 0; i < 4; i++) {
        slope[i] = Slope(key.seconds - before.seconds, after.seconds - key.seconds,
                         key.value[i] - before.value[i], after.value[i] - key.value[i]);
    }
    return slope;
}

/// A smooth curve through keys.
struct Curve {
    float length;
    bool loops;
    std::vector<Key> keys = {};
    bool flips = false; ///< every second loop of a rotation uses −q instead of q, which is the same rotation

    Key At(int index) const {
        int count = int(keys.size());
        if (!loops) return keys[size_t(std::clamp(index, 0, count - 1))];
        int turns = int(std::floor(float(index) / float(count)));
        Key key = keys[size_t(index - turns * count)];
        key.seconds += float(turns) * length;
        if (flips && turns % 2) key.value = -key.value;
        return key;
    }

    Vec4 Value(float seconds) const {
        auto later = [](float at, const Key& key) { return at < key.seconds; };
        int next = int(std::upper_bound(keys.begin(), keys.end(), seconds, later) - keys.begin());
        Key a = At(next - 1), b = At(next);
        float span = b.seconds - a.seconds;
        if (span <= 0) return a.value;
        float t = Clamp01((seconds - a.seconds) / span), t2 = t * t, t3 = t2 * t;
        return a.value * (2 * t3 - 3 * t2 + 1) + b.value * (3 * t2 - 2 * t3) +
               (Slope(At(next - 2), a, b) * (t3 - 2 * t2 + t) + Slope(a, b, At(next + 1)) * (t3 - t2)) * span;
    }
};

Vec4 Plain(Quat q) { return {q.x, q.y, q.z, q.w}; }

} // namespace

std::shared_ptr<const Clip> Clip::FromPoses(std::string name, float seconds, bool loops,
                                            const std::vector<Pose>& poses) {
    auto clip = std::make_shared<Clip>();
    clip->name = std::move(name);
    clip->loops = loops;
    clip->frames = std::max(1, int(std::ceil(seconds * SampleRate))) + 1;
    clip->framesPerSecond = float(clip->frames - 1) / seconds;

    std::vector<std::string> bones;
    for (const Pose& pose : poses) {
        for (const Pose::Bone& bone : pose.bones) {
            if (std::find(bones.begin(), bones.end(), bone.name) == bones.end()) bones.push_back(bone.name);
        }
    }
    for (const std::string& bone : bones) {
        Curve turns{seconds, loops}, places{seconds, loops};
        for (const Pose& pose : poses) {
            for (const Pose::Bone& set : pose.bones) {
                if (set.name != bone) continue;
                Vec4 turn = Plain(set.rotation);
                if (!turns.keys.empty() && glm::dot(turns.keys.back().value, turn) < 0)
                    turn = -turn; // the same rotation, but closer to the last key
                turns.keys.push_back({pose.seconds, turn});
                if (set.position) places.keys.push_back({pose.seconds, Vec4(*set.position, 0)});
            }
        }
        turns.flips = glm::dot(turns.keys.front().value, turns.keys.back().value) < 0;
        Track track{bone, {}, {}, {}};
        for (int frame = 0; frame < clip->frames; frame++) {
            float at = float(frame) / clip->framesPerSecond;
            Vec4 turn = turns.Value(at);
            track.rotations.push_back(Normalize(Quat(turn.w, turn.x, turn.y, turn.z)));
            if (!places.keys.empty()) track.positions.push_back(Vec3(places.Value(at)));
        }
        clip->tracks.push_back(std::move(track));
    }
    return clip;
}

} // namespace engine
