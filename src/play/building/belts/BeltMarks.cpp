#include "play/building/belts/BeltMarks.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Draw.h"
#include "engine/maths/Rotation.h"
#include "engine/maths/Scalar.h"

#include <utility>

namespace {

constexpr Colour Fits{0.12f, 0.64f, 1, 0.28f}, Blocked{1, 0.18f, 0.2f, 0.3f};
constexpr Colour Open{0.3f, 0.9f, 1, 0.55f}, Chosen{1, 0.72f, 0.22f, 0.9f};
constexpr Colour Flow{0.75f, 1, 1, 0.85f}, Stopped{1, 0.45f, 0.4f, 0.7f};
// Metres between a belt's arrows, and their speed in metres per second.
constexpr float Gap = 1.1f, Speed = 1.54f;
constexpr float Detailed = 12; // metres; previews of longer belts leave out couplers, caps and lamps
constexpr float Thin = 0.03f;  // metres; the width of the lines below free ends

constexpr DrawOptions Plain{.castShadows = CastShadows::Off, .receiveShadows = false};

/// A flat arrowhead that points ahead.
const std::shared_ptr<Mesh>& Arrow() {
    static const auto mesh = std::make_shared<Mesh>(
        "Arrow", MeshData{.positions = {{0, 0, 0.3f}, {-0.26f, 0, -0.12f}, {0, 0, 0.02f}, {0.26f, 0, -0.12f}},
                          .normals = std::vector<Vec3>(4, Up),
                          .indices = {0, 2, 1, 0, 3, 2}});
    return mesh;
}

/// A ring that stands round a belt's end.
const std::shared_ptr<Mesh>& Ring() {
    static const auto mesh = [] {
        constexpr uint32_t Parts = 40;
        constexpr float Outer = 0.31f, Inner = 0.26f;
        MeshData data;
        for (uint32_t i = 0; i < Parts; i++) {
            float angle = 2 * Pi * float(i) / Parts;
            Vec3 way(std::cos(angle), std::sin(angle), 0);
            data.positions.insert(data.positions.end(), {way * Outer, way * Inner});
            uint32_t here = 2 * i, next = 2 * ((i + 1) % Parts);
            data.indices.insert(data.indices.end(), {here, next, here + 1, next, next + 1, here + 1});
        }
        data.normals.assign(data.positions.size(), Forward);
        return std::make_shared<Mesh>("Ring", std::move(data));
    }();
    return mesh;
}

} // namespace

BeltMarks::BeltMarks(const WorldBelts& laid)
    : laid(laid), kit(VaelConveyorKit::Load()), arrows{Arrow()}, rings{Ring()}, poles{Mesh::Cylinder()},
      fitting(std::make_shared<Material>("Vael/Hologram")),
      blocked(std::make_shared<Material>("Vael/Hologram")),
      depth(std::make_shared<Material>("Vael/BuildPreviewDepth")),
      light(std::make_shared<Material>("Vael/BuildMark")) {
    fitting->Set("_BaseColor", Fits);
    blocked->Set("_BaseColor", Blocked);
}

void BeltMarks::Belt(int number, const VaelConveyorPath& course, const VaelConveyorMesh::Ends& ends,
                     bool fits) {
    Shown& shown = belts[size_t(number)];
    std::vector<float> key;
    for (Vec3 part : {course.Start(), course.StartDirection(), course.End(), course.EndDirection()})
        key.insert(key.end(), {part.x, part.y, part.z});
    for (bool end :
         {ends.startCoupler, ends.endCoupler, ends.startSupport, ends.endSupport, ends.startCap, ends.endCap})
        key.push_back(end);
    key.insert(key.end(), {course.StartRoll(), course.EndRoll()});
    if (key != shown.key) {
        Vec3 middle = course.Point(course.Length() / 2);
        VaelConveyorMesh::Wishes wishes{.ends = ends,
                                        .ground = [this](Vec3 point, Vec3) { return laid.BeltGround(point); },
                                        .details = course.Length() < Detailed,
                                        .origin = middle};
        MeshData data = VaelConveyorMesh::Build(course, *kit, wishes).mesh;
        data.parts.clear();
        if (!shown.mesh) shown.mesh = std::make_shared<Mesh>("Planned belt");
        shown.mesh->SetData(std::move(data));
        shown.key = std::move(key);
        shown.origin = DVec3(middle);
    }
    DMat4 place(1);
    place[3] = DVec4(shown.origin, 1);
    DrawMesh(shown.mesh, 0, depth, place, Plain);
    DrawMesh(shown.mesh, 0, fits ? fitting : blocked, place, Plain);

    for (float at = float(FloorMod(Time::Unscaled() * Speed, double(Gap))) + 0.35f;
         at < course.Length() - 0.3f; at += Gap) {
        VaelConveyorPath::Pose pose = course.Frame(at);
        Add(arrows, pose.position + pose.up * 0.09f, Look(pose.forward, pose.up), {1.1f, 1, 0.9f},
            fits ? Flow : Stopped);
    }
}

void BeltMarks::Port(Vec3 position, Vec3 direction, bool chosen) {
    Vec3 up = Normalize(position), ahead = Normalize(ProjectOnPlane(direction, up));
    if (ahead == Vec3(0)) ahead = Normalize(Cross(up, Right));
    auto time = float(FloorMod(Time::Unscaled(), 2 * double(Pi)));
    Vec3 over = position + up * (0.45f + 0.04f * std::sin(3 * time + float(arrows.places.size())));
    const Colour& colour = chosen ? Chosen : Open;
    // The arrow turns its flat side to the viewer, who would otherwise see a line.
    Vec3 eye = Camera::Main() ? Camera::Main()->Object().Position() : over + up;
    float size = Clamp(Distance(eye, position) / 7, 1.0f, 2.5f); // or the player would overlook distant marks
    Add(arrows, over, Look(ahead, eye - over), Vec3(size * (chosen ? 1.35f : 1)), colour);
    Add(rings, position, Look(ahead, up), Vec3(size * (chosen ? 1.15f + 0.08f * std::sin(10 * time) : 1)),
        colour);
}

void BeltMarks::Plumb(Vec3 from) {
    Vec3 up = Normalize(from);
    std::optional<float> drop = laid.BeltGround(from);
    if (!drop || *drop <= 0) return;
    // `Mesh::Cylinder` is 2 m high.
    Add(poles, from - up * (*drop / 2), FromTo(Up, up), {Thin, *drop / 2, Thin}, Open);
}

void BeltMarks::Add(Marks& marks, Vec3 position, Quat rotation, Vec3 scale, const Colour& colour) {
    if (arrows.places.empty() && rings.places.empty() && poles.places.empty()) origin = DVec3(position);
    Vec3 at(DVec3(position) - origin);
    marks.places.push_back(Compose(at, rotation, scale));
    marks.colours.push_back(colour);
    float reach = std::max({scale.x, scale.y, scale.z});
    marks.bounds.Add(at - reach);
    marks.bounds.Add(at + reach);
}

void BeltMarks::Draw() {
    for (Marks* marks : {&arrows, &rings, &poles}) {
        if (!marks->places.empty())
            DrawInstances({.mesh = marks->mesh,
                           .material = light,
                           .matrices = marks->places,
                           .origin = origin,
                           .bounds = marks->bounds,
                           .options = Plain,
                           .colours = marks->colours});
        marks->places.clear();
        marks->colours.clear();
        marks->bounds = {};
    }
}
