#include "play/dust/DustPrintMap.h"
#include "engine/graphics/GlobalValues.h"
#include "engine/graphics/GroundMap.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/maths/Scalar.h"

namespace {

constexpr float Recentre = 8; // metres that the player may be from the map's middle before it moves
constexpr float Margin = 1;   // metres outside the map within which marks are drawn, as they may reach in

// How the ground's shader shows a full mark: its depth in metres, the share of light that it takes, and the
// height of the rim round it as a share of the depth.
constexpr float PressDepth = 0.05f, Darken = 0.45f, Heap = 0.35f;

std::shared_ptr<RenderTexture> MakeMap(std::string name, int resolution) {
    RenderTextureInfo info{.width = resolution,
                           .height = resolution,
                           .format = TextureFormat::R8,
                           .filter = TextureFilter::Trilinear,
                           .mips = true,
                           .anisotropy = 4};
    auto map = std::make_shared<RenderTexture>(std::move(name), info);
    map->Clear();
    map->MakeMips();
    return map;
}

} // namespace

Vec2 DustPrintMap::Plane(Vec3 point) const { return {Dot(point - anchor, east), Dot(point - anchor, north)}; }

void DustPrintMap::Follow(Vec3 place, Vec3 up, int resolution) {
    if (!map || map->Width() != resolution) Resize(resolution);
    if (!placed || Length(Plane(place)) > Recentre) Place(place, up);
}

void DustPrintMap::Resize(int resolution) {
    auto larger = MakeMap("Dust prints", resolution);
    if (map) {
        larger->Copy(map);
        larger->MakeMips();
    }
    map = std::move(larger);
    spare = MakeMap("Dust prints (spare)", resolution);
}

void DustPrintMap::Place(Vec3 place, Vec3 up) {
    Vec3 along = placed ? east : std::abs(up.z) < 0.9f ? Cross(up, Forward) : Cross(up, Right);
    Vec3 newEast = Normalize(ProjectOnPlane(along, up)), newNorth = Cross(newEast, up);
    Vec2 moved = Plane(place);
    if (placed && Length(moved) < Size) {
        Material carry("Vael/DustPrintCarry");
        carry.Set("_CarryRows",
                  Vec4(Dot(newEast, east), Dot(newNorth, east), Dot(newEast, north), Dot(newNorth, north)));
        carry.Set("_CarryOffset", moved / Size);
        spare->Copy(map, carry);
        std::swap(map, spare);
    } else {
        map->Clear();
    }
    map->MakeMips();
    anchor = place;
    east = newEast;
    north = newNorth;
    placed = true;
}

void DustPrintMap::Draw(std::span<const Stamp> stamps) {
    MeshData quads;
    for (const Stamp& stamp : stamps) {
        Vec2 centre = Plane(stamp.centre);
        if (std::max(std::abs(centre.x), std::abs(centre.y)) > Size / 2 + Margin) continue;
        Vec2 along = Normalize(Vec2(Dot(stamp.along, east), Dot(stamp.along, north))),
             side(along.y, -along.x);
        if (along == Vec2(0)) continue;
        uint32_t first = uint32_t(quads.positions.size());
        for (Vec2 corner : {Vec2(-1, -1), Vec2(1, -1), Vec2(1, 1), Vec2(-1, 1)}) {
            Vec2 at = centre + along * (stamp.halfLength * corner.y) + side * (stamp.halfWidth * corner.x);
            quads.positions.emplace_back(at / Size + 0.5f, 0);
            quads.uvs.push_back(corner);
            quads.extra.emplace_back(stamp.kind, stamp.strength, stamp.width,
                                     Lerp(stamp.from, stamp.to, corner.y));
        }
        for (uint32_t i : {0, 1, 2, 0, 2, 3}) quads.indices.push_back(first + i);
        GroundMap::Changed(DVec3(stamp.centre), std::max(stamp.halfLength, stamp.halfWidth));
        stampsDrawn++;
    }
    if (quads.indices.empty()) return;
    map->Draw(std::make_shared<Mesh>("Dust prints", std::move(quads)), Material("Vael/DustPrintStamp"));
    map->MakeMips();
}

void DustPrintMap::Show() const {
    ShaderValues& values = GlobalValues();
    values.Set("_VaelPrintMap", std::shared_ptr<Texture>(map));
    values.Set("_VaelPrintAnchor", Vec4(anchor, 1));
    values.Set("_VaelPrintEast", Vec4(east, 1 / Size));
    values.Set("_VaelPrintNorth", Vec4(north, 1 / float(map->Width())));
    values.Set("_VaelPrintParams", Vec4(PressDepth, Darken, Heap, 0));
}

void DustPrintMap::Hide() {
    GlobalValues().Set("_VaelPrintAnchor", Vec4(0));
    GlobalValues().Remove("_VaelPrintMap");
    placed = false;
}
