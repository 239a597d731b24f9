#include "content/models/collector/CollectorModel.h"

using namespace collector_plan;

namespace {

MeshData Prism(std::initializer_list<Vec2> corners, float low, float high) {
    std::vector<Contour::Corner> line;
    for (Vec2 p : corners) line.push_back({p.x, p.y});
    MeshData prism, made = Extrude(Contour::Outline(line), high - low, 0);
    Join(prism, made, At(0, low, 0));
    return prism;
}

} // namespace

MeshData CollectorShell() {
    constexpr float Below = -1.5f, Roof = 9.1f;
    MeshData shell = Extrude(OuterPlan(0.06f, 0), Floor - Below, 0);
    for (Vec3& p : shell.positions) p.y += Below;
    std::vector<Vec2> outer = Offset(Hall, Walls);
    for (size_t i = 0; i < Hall.size(); i++) {
        size_t next = (i + 1) % Hall.size();
        Vec2 a = Hall[i], b = Hall[next], c = outer[next], d = outer[i];
        if (i != 6) {
            Join(shell, Prism({a, d, c, b}, Floor, Ceiling));
            continue;
        }
        // The wall with the doorway, which runs from +x to −x: a prism beside each edge of the doorway, and
        // one above it.
        Join(shell, Prism({a, d, {DoorHalf, d.y}, {DoorHalf, a.y}}, Floor, Ceiling));
        Join(shell, Prism({b, {-DoorHalf, b.y}, {-DoorHalf, c.y}, c}, Floor, Ceiling));
        Join(shell,
             Prism({{DoorHalf, a.y}, {DoorHalf, c.y}, {-DoorHalf, c.y}, {-DoorHalf, a.y}}, DoorTop, Ceiling));
    }
    Join(shell,
         Extrude(OuterPlan(0.5f, 0), Roof - Ceiling, 0, std::array{Contour::Circle(WellRadius).Hole()}),
         At(0, Ceiling, 0));
    Join(shell,
         Extrude(Contour::Circle(WellRadius + 0.5f), WellTop - Roof + 0.2f, 0,
                 std::array{Contour::Circle(WellRadius).Hole()}),
         At(0, Roof, 0));
    Join(shell, Extrude(Contour::Circle(WellRadius + 0.6f), 0.5f, 0), At(0, WellTop + 0.2f, 0));
    Join(shell, Box(BrowSize, 0), At(BrowMiddle)); // so that no camera behind a player passes through it
    // The ramp: flat at the door, then down to the ground.
    MeshData ramp = Box({4.2f, 1, 2.75f}, 0);
    Slice(ramp, 2, -0.9f);
    for (Vec3& p : ramp.positions) {
        if (p.y > 0) p.y -= std::clamp((p.z + 0.9f) / 2.2f, 0.0f, 1.0f) * 0.5f;
    }
    Join(shell, ramp, At(0, Floor - 0.5f, 14.6f));
    return shell;
}
