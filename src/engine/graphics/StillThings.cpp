#include "engine/graphics/StillThings.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/maths/Cells.h"

namespace engine {
namespace {

constexpr Cells Grid{StillThings::CellSize};

bool Mirrors(const Mat4& place) { return glm::determinant(Mat3(place)) < 0; }

bool Shown(const SceneObject& object, const SceneObject& model) {
    for (const SceneObject* o = &object; o != &model; o = o->Parent()) {
        if (!o->ActiveSelf()) return false;
    }
    return true;
}

} // namespace

void StillLook::Add(std::shared_ptr<Mesh> mesh, std::shared_ptr<Material> material, const Mat4& place,
                    float from, float to) {
    int parts = mesh ? mesh->Parts() : 0;
    for (int part = 0; part < parts; part++) {
        StillPiece piece{.mesh = mesh, .material = material, .part = part, .from = from, .to = to};
        piece.place = place;
        piece.mirrored = Mirrors(place);
        pieces.push_back(std::move(piece));
    }
}

std::shared_ptr<const StillLook> StillLook::Of(const SceneObject& model) {
    auto look = std::make_shared<StillLook>();
    Mat4 toModel = Inverse(model.MatrixFrom(model.ExactPosition()));
    for (MeshRenderer* renderer : model.AllInChildren<MeshRenderer>()) {
        if (!renderer->mesh || !renderer->Enabled() || renderer->Hidden() ||
            !Shown(renderer->Object(), model))
            continue;
        Mat4 place = toModel * renderer->Object().MatrixFrom(model.ExactPosition());
        size_t begin = look->pieces.size();
        look->Add(renderer->mesh, nullptr, place);
        for (size_t i = begin; i < look->pieces.size(); i++) {
            StillPiece& piece = look->pieces[i];
            size_t part = i - begin;
            if (!renderer->materials.empty())
                piece.material = renderer->materials[std::min(part, renderer->materials.size() - 1)];
            piece.options = renderer->options;
            piece.values = renderer->values;
            if (const ShaderValues* own = renderer->FindPartValues(part)) piece.values.Add(*own);
            piece.layer = renderer->Object().Layer();
        }
    }
    return look;
}

StillThings::Group* StillThings::Find(Cell& cell, const StillLook& look, bool mirrored) {
    for (Group& group : cell.groups) {
        if (group.look.get() == &look && group.mirrored == mirrored) return &group;
    }
    return nullptr;
}

void StillThings::Add(uint64_t id, const std::shared_ptr<const StillLook>& look, DVec3 position,
                      Quat rotation, Vec3 scale, Colour tint, uint8_t roomSides) {
    if (!look || look->pieces.empty()) return;
    IVec3 at = Grid.At(position);
    auto [found, isNew] = cellAt.try_emplace(Cells::Key(at), uint32_t(cells.size()));
    if (isNew) cells.push_back({.origin = Grid.Middle(at), .box = {}, .groups = {}});
    Cell& cell = cells[found->second];

    bool mirrored = scale.x * scale.y * scale.z < 0;
    Group* group = Find(cell, *look, mirrored);
    if (!group) group = &cell.groups.emplace_back(Group{look, mirrored, {}, {}});
    Mat4 place = Compose(Vec3(position - cell.origin), rotation, scale);
    for (const StillPiece& piece : look->pieces) {
        Mat4 matrix = place * piece.place;
        DrawRecord& record = group->records.emplace_back();
        record.Place(matrix);
        record.lightMask = piece.options.lightMask;
        record.colour = ColourBytes(tint);
        record.more = DrawRecord::Flags(piece.options) | uint32_t(roomSides) << DrawRecord::RoomSides;
        if (!piece.mesh) continue;
        Bounds box = piece.mesh->Box().Transformed(matrix);
        cell.box.Add(box);
        Vec3 half = box.Extents();
        cell.largest = std::max({cell.largest, half.x, half.y, half.z});
    }

    uint32_t number = uint32_t(things.size());
    if (unused.empty()) {
        things.emplace_back();
    } else {
        number = unused.back();
        unused.pop_back();
    }
    auto [entry, only] = first.try_emplace(id, None);
    things[number] = {found->second, uint32_t(group->things.size()), look.get(), mirrored, entry->second};
    entry->second = number;
    group->things.push_back(number);
}

void StillThings::Remove(uint64_t id) {
    auto found = first.find(id);
    if (found == first.end()) return;
    for (uint32_t number = found->second; number != None; number = things[number].next) {
        Drop(things[number]);
        unused.push_back(number);
    }
    first.erase(found);
}

// Fills the thing's place with the last thing of its group.
void StillThings::Drop(const Thing& thing) {
    Cell& cell = cells[thing.cell];
    Group& group = *Find(cell, *thing.look, thing.mirrored);
    size_t pieces = group.look->pieces.size(), last = group.things.size() - 1;
    std::copy_n(group.records.begin() + ptrdiff_t(last * pieces), pieces,
                group.records.begin() + ptrdiff_t(thing.place * pieces));
    group.records.resize(last * pieces);
    things[group.things[last]].place = thing.place;
    group.things[thing.place] = group.things[last];
    group.things.pop_back();
    if (!group.things.empty()) return;
    if (&group != &cell.groups.back()) group = std::move(cell.groups.back());
    cell.groups.pop_back();
    if (cell.groups.empty()) {
        cell.box = {};
        cell.largest = 0;
    }
}

void StillThings::Clear() {
    cells.clear();
    cellAt.clear();
    things.clear();
    unused.clear();
    first.clear();
}

} // namespace engine
