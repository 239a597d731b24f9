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

/// Shows everything that was built. Near players and vehicles, structures are objects, solid and with moving
/// parts; farther away they are only drawn. Joints between walls are added automatically. On the world's
/// object.
class VaelDepotConstruction final : public Component {
    COMPONENT(VaelDepotConstruction);
    VaelDepotConstruction();

    /// The object that stands for a structure; none while nobody is near. `StructureMark` leads back from
    /// what is below it.
    SceneObject* ViewOf(StructureId id) const;

    /// Whether lamps under a roof or an upper floor light this place.
    bool InRoom(Vec3 place) const;

    /// Whether everything is shown: when a world begins, its structures appear over some frames.
    bool Idle() const { return hidden.empty(); }

    /// An object was made for a structure: machines get their world here. It doesn't run yet.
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
    std::vector<uint64_t> unseen; ///< new ones that had no view yet
    std::vector<uint64_t> hidden; ///< those that aren't shown yet while the world begins
    std::vector<Vec3> changedWalls, changedRails, changedRoofs;
    PlaceMap<uint64_t> roofs{8}; ///< and upper floors
    static constexpr double Never = 1e300;
    double rocksAt = Never; ///< unscaled time when loose rocks make room for what has changed
    Ref<StillThings> still;
    std::shared_ptr<const StillLook> windowLight[2]; ///< of a whole wall and of half a one
    NearbyThings nearby;
    std::vector<DVec3> visitors; ///< used again in each frame
};
