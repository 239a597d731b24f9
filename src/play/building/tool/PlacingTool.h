#pragma once
#include "Game.h"
#include "engine/graphics/Material.h"
#include "rules/building/BuiltBase.h"
#include "rules/records/Ids.h"
#include "ui/workshop/VaelWorkshopKit.h"
#include "world/building/DustCheck.h"

#include <memory>
#include <optional>
#include <string>

class BeltSnap;
class VaelWalker;
namespace engine {
class Collider;
}

/// The building tool's mode for placing pieces one after the other. A preview where the player aims shows by
/// its colour whether the piece can be built there, and pressing the use key builds it. Owned by
/// `VaelDepotBuilder`.
class PlacingTool {
public:
    explicit PlacingTool(VaelWalker& walker);
    ~PlacingTool();

    bool Begin(int kind); ///< returns false for a kind that can't be built
    void End();
    void Hide(); ///< hides the preview until the next `Aim`
    void ReadKeys();
    /// Shows what pressing the use key would do, and does it if the player has pressed it. Call it in every
    /// frame.
    void Aim();

    int Kind() const { return kind; } ///< the kind that the player chose last
    const std::optional<StructurePlan>& Planned() const { return plan; }
    const std::string& Hint() const { return hint; }
    bool Ready() const { return ready; }
    /// The kind that was built in this frame; 0 for none.
    int JustBuilt() const { return built; }
    bool TakesHeight() const; ///< whether `Keys` includes those for height
    VaelWorkshopKit::Hints Keys() const;
    /// Hints for placing, turning and changing the height. Their keys also work while the player lays belts.
    static VaelWorkshopKit::Hints CommonKeys();

private:
    float YawOf(Vec3 up, Vec3 ahead) const;
    float FacingPlayer() const;
    void ReadTurns();
    StructureId Underfoot() const;
    bool SeenBeyondReach() const;
    bool HiddenBelow(StructureId target) const;
    float Overhead() const;
    void MakePlan(Vec3 aim, StructureId target);
    std::optional<Vec3> BeyondCatwalk() const;
    Vec3 OffThePlayer() const;
    void CheckDust();
    struct Hindrance {
        bool blocks = false;
        const char* name = nullptr; ///< in English, to be translated; none if it has no name
    };
    Hindrance Hinders(const Collider& collider, const PlacedPiece& piece, bool pier) const;
    Answer InTheWay() const;
    void Judge();
    void Preview();
    void Admire();
    void Press();

    VaelWalker& walker;
    std::unique_ptr<BeltSnap> snap; ///< joins machines to belts
    int kind = 0;
    float yaw = 0, lift = 0;
    /// Which way the player last changed `yaw`: 1 or -1. It is 0 again once they choose another kind of
    /// piece.
    int turned = 0;
    int turn = 0;
    bool free = false, freeHeld = false;

    std::optional<StructurePlan> plan;
    float raised = 0;           ///< metres from the ground up to a piece on legs or piers; 0 without
    Answer site = Answer::No(); ///< whether the piece can go where it is planned, apart from the dust there
    std::unique_ptr<DustCheck> dust; ///< looks for dust below the plan, a little in each frame
    Answer ground = Answer::Yes();   ///< the result of the last finished dust check
    Vec3 lookedAt{0};
    /// By `Time::Unscaled`: when the plan was last made, and when the dust below it is checked again.
    double looked = 0, nextDust = 0;
    bool pressed = false; ///< the player has pressed the use key, and `Press` hasn't dealt with it yet
    int built = 0;
    Vec3 builtAt{0}; ///< where a piece was built last; zero once the player aims elsewhere
    /// Whether the preview and the hint are hidden, because the player still aims at a piece that has just
    /// been built.
    bool admires = false;
    double admiresUntil = 0; ///< by `Time::Unscaled`; after that, a piece that fits on top is previewed

    std::string hint, refusal;
    bool ready = false;
    bool fits = false; ///< whether the preview's colour says so, by `Time::Unscaled` since `tinted`
    double tinted = 0;
    Ref<SceneObject> ghost;
    std::string ghostKey;                        ///< of the piece that `ghost` shows, by `PieceModels::KeyOf`
    std::shared_ptr<Material> hologram, outside; ///< `outside` hides the preview's inner faces
};
