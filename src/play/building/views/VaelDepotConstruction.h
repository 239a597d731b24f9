#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/scene/NearbyThings.h"
#include "play/building/views/PieceModels.h"
#include "rules/building/BuiltBase.h"
#include "rules/conveyors/PlaceMap.h"
#include "rules/records/VaelDepotSnapshot.h"

#include <optional>
#include <unordered_map>
#include <vector>

/// Shows all structures. Near players and vehicles, they are objects, solid and with moving parts; farther
/// away, they are usually only drawn. Joints between walls are added automatically. On the world's object.
class VaelDepotConstruction final : public Component {
    COMPONENT(VaelDepotConstruction);
    VaelDepotConstruction();

    /// Returns a structure's object; none while the structure is only drawn. `StructureMark::Of` finds the
    /// structure that an object belongs to.
    SceneObject* ViewOf(StructureId id) const;

    /// Whether lamps under a roof or an upper floor light this place.
    bool InRoom(Vec3 place) const;

    /// Whether all structures are shown. When a world begins, they appear over several frames.
    bool Idle() const { return hidden.empty(); }

    /// Raised for each new object of a structure, before it is activated.
    Event<SceneObject&, const VaelDepotSnapshot&> Made;

    PieceModels models;

    void Update();

protected:
    void OnStart() override;

private:
    /// A structure, or a joint between walls.
    struct Piece {
        PieceModels::Piece model;
        Vec3 position;
        Quat rotation;
        StructureId structure;
        uint8_t roomSides = 0;
    };
    void HearChange(const VaelDepotSnapshot* before, const VaelDepotSnapshot* after);
    void Add(uint64_t id, Piece piece);
    void Remove(uint64_t id);
    void PutOnLegs(const VaelDepotSnapshot& gone);
    void Grow(uint64_t id);
    void TakeDown(uint64_t id);
    void ShowFar(uint64_t id);
    void ShineOut(uint64_t id);
    SceneObject* MakeView(uint64_t id);
    void JoinWalls();
    void JoinRails();
    void LightRooms();
    uint8_t RoomSidesOf(const Piece& piece) const;
    void ClearRocks();

    std::unordered_map<uint64_t, Piece> pieces;
    std::vector<uint64_t> joints;
    std::vector<uint64_t> unseen; ///< new pieces that had no view yet when they should have begun to grow
    std::vector<uint64_t> hidden; ///< pieces that still have to be shown while the world begins
    std::vector<Vec3> changedWalls, changedRails, changedRoofs;
    PlaceMap<uint64_t> roofs{8}; ///< also upper floors
    static constexpr double Never = 1e300;
    double rocksAt = Never; ///< by `Time::Unscaled`: when `ClearRocks` is called next
    Ref<StillThings> still;
    std::shared_ptr<const StillLook> windowLight[2]; ///< for a whole wall, and for a half one
    NearbyThings nearby;
    std::vector<DVec3> visitors; ///< kept only to reuse its memory in each frame
};
