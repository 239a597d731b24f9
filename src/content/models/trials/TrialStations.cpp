#include "content/kit/Shapes.h"
#include "content/models/trials/TrialParts.h"
#include "play/tools/trials/VaelPrototypeStation.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"

using namespace material;

// Stations stand on y = 0 and face +z.

namespace {

void AddCabinet(TrialParts& station) {
    station.Block(Hull, {0, 0.85f, 0}, {1.25f, 1.3f, 1});
    station.Block(Screen, {0, 1.2f, 0.51f}, {0.85f, 0.34f, 0.04f});
    station.Block(Orange, {0, 0.53f, 0.53f}, {1.1f, 0.16f, 0.04f});
}

void AddServiceBay(TrialParts& bay) {
    bay.Block(Deck, {0, 0.08f, 0}, {4, 0.16f, 5});
    for (float x : {-1.8f, 1.8f}) bay.Block(Orange, {x, 1.6f, 0}, {0.24f, 3.2f, 0.24f});
    bay.Block(Hull, {0, 3.15f, 0}, {4, 0.25f, 0.4f});
}

/// Adds a place where capsules stand.
void AddPlace(Model& model, Vec3 place) { model.Part("Cargo place", place); }

void AddShelf(Model& model, TrialParts& shelf, float height) {
    shelf.Block(Foot, {0, 0.06f, 0}, {1.5f, 0.12f, 1.1f});
    for (float x : {-0.72f, 0.72f}) {
        for (float z : {-0.52f, 0.52f}) shelf.Bar(Metal, {x, 0.1f, z}, {x, height, z}, 0.03f);
    }
    shelf.Block(Orange, {0, height, 0}, {1.5f, 0.1f, 1.1f});
    AddPlace(model, {0, 0.12f, 0.2f});
}

void AddCrate(Model& model, TrialParts& crate) {
    AddPlace(model, {0, 0.12f, 0.2f});
    crate.Block(Metal, {0, 0.06f, 0}, {1.32f, 0.12f, 1.02f});
    for (float side : {-1.0f, 1.0f}) {
        crate.Block(White, {0.61f * side, 0.45f, 0}, {0.08f, 0.78f, 1});
        crate.Block(White, {0, 0.45f, 0.46f * side}, {1.15f, 0.78f, 0.08f});
        crate.Block(Orange, {0.65f * side, 0.11f, 0}, {0.08f, 0.08f, 0.8f});
    }
}

/// A six-sided room with its door in front.
void AddWorkshop(Model& model, TrialParts& shop) {
    Contour plan = Contour::Hexagon(4.5f, 0.05f), roof = Contour::Hexagon(4.7f, 0.1f);
    shop.Slab(Deck, plan, 0, 0.18f);
    shop.Slab(Hull, roof, 2.9f, 0.16f);
    for (float x : {-0.98f, 0.98f}) shop.Block(Hull, {x, 1.5f, 2.25f}, {0.62f, 2.8f, 0.16f});
    shop.Block(Orange, {0, 2.65f, 2.25f}, {1.4f, 0.5f, 0.18f});
    for (int side = 1; side < 6; side++) {
        Quat turn = AxisTurn(Up, 60 * float(side));
        TrialParts wall(model.Part("Wall " + std::to_string(side), turn * Vec3(0, 1.5f, 2.25f), turn), true);
        wall.Block(Hull, Vec3(0), {2.6f, 2.8f, 0.16f});
        wall.Block(Orange, {0, -0.65f, 0.09f}, {2.58f, 0.18f, 0.03f});
    }
    shop.Block(Metal, {0, 1.1f, -1.55f}, {2, 0.15f, 0.7f});
    for (float x : {-0.8f, 0.8f}) shop.Block(Dark, {x, 0.6f, -1.55f}, {0.12f, 1, 0.5f});
}

/// Adds a station's device. It stands on the round foot that these stations share.
void AddDevice(TrialParts& station, int row) {
    switch (row) {
    case 4: // floodlight
        station.Bar(Metal, {0, 0.2f, 0}, {0, 2.8f, 0}, 0.07f);
        return station.Block(Lamp, {0, 2.95f, 0}, {0.9f, 0.3f, 0.2f});
    case 10: // workbench
        station.Block(Hull, {0, 1.1f, 0}, {1.8f, 0.15f, 0.85f});
        for (float x : {-0.7f, 0.7f}) station.Block(Metal, {x, 0.6f, 0}, {0.18f, 1, 0.65f});
        return station.Block(Dark, {0, 1.6f, -0.3f}, {1.8f, 0.9f, 0.12f});
    case 15: // silo
        station.Can(Hull, {0, 1.5f, 0}, 0.86f, 2.6f);
        station.Can(Orange, {0, 1.85f, 0}, 0.88f, 0.18f);
        return station.Can(Metal, {0, 2.85f, 0}, 0.95f, 0.2f);
    case 16: // arm
        station.Can(Hull, {0, 0.8f, 0}, 0.3f, 1.4f);
        station.Bar(Orange, {0, 1.5f, 0}, {0.9f, 2.2f, 0}, 0.13f);
        return station.Bar(Metal, {0.9f, 2.2f, 0}, {0.9f, 1.1f, 0}, 0.035f);
    case 18: // relay
        station.Bar(Metal, {0, 0.2f, 0}, {0, 3.3f, 0}, 0.085f);
        station.Block(Orange, {0, 0.65f, 0}, {0.7f, 0.7f, 0.5f});
        station.turn = At(0, 2.65f, 0.12f) * Turned(Right, 60);
        return station.Can(White, Vec3(0), 0.7f, 0.1f);
    default:
        AddCabinet(station);
        if (row == 13 || row == 14) station.Can(Metal, {0, 1.8f, 0}, 0.53f, 0.5f); // hopper
    }
}

} // namespace

void MakeTrialStation(Model& model, int row) {
    model.onFloor = true;
    TrialParts station(model.Root(), true);
    if (row == VaelPrototypeStation::Crate) return AddCrate(model, station);
    float size = VaelPrototypeCatalog::Get(3, row)->width;
    if (row == 15) AddPlace(model, {0, 0.3f, 0.2f}); // inside the silo
    if (row == 16) AddPlace(model, {0, 0.2f, 0.75f});
    switch (row) {
    case 2: // rack and locker
    case 3:
        return AddShelf(model, station, row == 2 ? 0.9f : 1.5f);
    case 7: // landing pad and walkway
    case 8:
        station.Block(Deck, {0, 0.1f, 0}, {size, 0.2f, size});
        return station.Block(Orange, {0, 0.1f, size / 2}, {size, 0.12f, 0.1f});
    case 9:
        station.Block(Foot, {0, 0.1f, 0}, {size, 0.2f, 0.5f});
        return station.Block(Orange, {0, 0.65f, 0}, {size, 0.9f, 0.14f});
    case 11:
        return AddServiceBay(station);
    case 19:
        return AddWorkshop(model, station);
    default:
        station.Can(Foot, {0, 0.1f, 0}, 1, 0.2f);
        AddDevice(station, row);
    }
}
