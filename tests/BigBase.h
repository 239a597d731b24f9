#pragma once
#include "engine/core/Log.h"
#include "rules/building/StructureKinds.h"
#include "rules/records/VaelLooseDustSnapshot.h"

/// A very large base round the north pole: 20,000 belts, 10,000 capsules, half of them on belts, 10,000
/// structures and 10,000 storages with dust.
inline VaelLooseDustSnapshot BigBase() {
    constexpr int Rows = 200, Columns = 100, Capsules = 10'000, Structures = 10'000, Players = 4;
    auto at = [](float right, float ahead, float height) {
        return Normalize(Vec3(right, 2000, ahead)) * (2000 + height);
    };
    auto onBelt = [&](int row, int column) {
        return at(float(row) * 2 - Rows, float(column) * 5 - Columns * 2.5f, 1);
    };
    VaelLooseDustSnapshot base;
    for (int i = 0; i < Rows * Columns; i++) {
        Vec3 start = onBelt(i / Columns, i % Columns), end = onBelt(i / Columns, i % Columns + 1);
        base.belts.push_back(
            {BeltId(i + 1), PlayerId::Host(), start, Normalize(end - start), end, Normalize(end - start)});
    }
    for (int i = 0; i < Capsules; i++) {
        const VaelConveyorSnapshot& belt = base.belts[size_t(i)];
        Vec3 place = i % 2 ? (belt.start + belt.end) * 0.5f : at(float(i % 100), float(300 + i / 100), 0);
        base.capsules.push_back({.id = CapsuleId(i + 1),
                                 .owner = PlayerId::Host(),
                                 .kilograms = 1,
                                 .capacity = 1,
                                 .position = place,
                                 .up = Normalize(place)});
    }
    for (int i = 0; i < Structures; i++) {
        VaelDepotSnapshot piece;
        piece.id = StructureId(i + 1);
        piece.owner = PlayerId::Host();
        piece.kind = i % 4 ? structure::Foundation : structure::Packager;
        piece.position = at(float(i % 100) * 8 - 400, float(-300 - i / 100 * 8), 0);
        piece.placedPose = true;
        base.structures.push_back(piece);
        for (int player = 0; player < Players && i % 4 == 0; player++) {
            PlayerId owner = player ? PlayerId(Format("crew-{}", player)) : PlayerId::Host();
            base.vehicles.push_back({StorageId::Packager(piece.id, owner), double(player + 1), 100});
        }
    }
    base.nextBeltId = Rows * Columns + 1;
    base.nextCapsuleId = Capsules + 1;
    base.nextStructureId = Structures + 1;
    return base;
}
