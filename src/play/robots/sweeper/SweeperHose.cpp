#include "play/robots/sweeper/SweeperHose.h"
#include "engine/maths/Scalar.h"

namespace {

constexpr int Samples = 33, Controls = SweeperHose::Controls, Degree = 3;
constexpr std::array<float, Controls + Degree + 1> Knots{0, 0, 0, 0, 1, 2, 3, 4, 4, 4, 4};

/// The weight of each control point at each sample of a cubic B-spline, and how fast it changes there.
struct Weights {
    std::array<std::array<float, Controls>, Samples> place{}, way{};

    Weights() {
        for (int i = 0; i < Samples; i++) {
            float at = 4 * float(i) / (Samples - 1);
            std::array<float, Controls + Degree> weight{};
            weight[size_t(std::min(int(at), 3) + Degree)] = 1;
            for (size_t degree = 1; degree <= Degree; degree++) {
                for (size_t j = 0; j + degree < weight.size(); j++) {
                    float rises = Share(weight[j], Knots[j + degree] - Knots[j]),
                          falls = Share(weight[j + 1], Knots[j + degree + 1] - Knots[j + 1]);
                    if (degree == Degree) way[size_t(i)][j] = Degree * (rises - falls);
                    weight[j] = (at - Knots[j]) * rises + (Knots[j + degree + 1] - at) * falls;
                }
            }
            std::copy_n(weight.begin(), Controls, place[size_t(i)].begin());
        }
    }
    static float Share(float weight, float width) { return width > 0 ? weight / width : 0; }
};

Vec3 Sum(const std::array<float, Controls>& weights, const std::array<Vec3, Controls>& controls) {
    Vec3 sum(0);
    for (size_t i = 0; i < controls.size(); i++) sum += controls[i] * weights[i];
    return sum;
}

} // namespace

SweeperHose::SweeperHose(const std::array<Vec3, Controls>& controls) {
    static const Weights weights;
    std::array<Vec3, Samples> points;
    std::array<float, Samples> length{};
    for (size_t i = 0; i < Samples; i++) {
        points[i] = Sum(weights.place[i], controls);
        if (i > 0) length[i] = length[i - 1] + Distance(points[i], points[i - 1]);
    }
    size_t part = 0;
    for (size_t bone = 0; bone < Bones; bone++) {
        float target = length.back() * float(bone) / (Bones - 1);
        while (part + 2 < Samples && length[part + 1] < target) part++;
        float share = InverseLerp(length[part], length[part + 1], target);
        places[bone] = Lerp(points[part], points[part + 1], share);
        ways[bone] =
            Normalize(Lerp(Sum(weights.way[part], controls), Sum(weights.way[part + 1], controls), share));
    }
}
