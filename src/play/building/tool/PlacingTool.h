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

/// How the building tool places one piece after the other: a preview stands where the player looks, coloured
/// by whether it can be built there, and a press builds it. Owned by the tool, which drives it while it is
/// the mode.
class PlacingTool {
public:
    explicit PlacingTool(VaelWalker& walker);
    ~PlacingTool();

    bool Begin(int kind); ///< false for a kind that can't be built
    void End();
    void Hide(); ///< while something covers the game
    void ReadKeys();
    void Aim(); ///< finds out what the player's press would do, and shows it; for every frame

    int Kind() const { return kind; } ///< that is being placed, or was placed last
    const std::optional<StructurePlan>& Planned() const { return plan; }
    const std::string& Hint() const { return hint; }
    bool Ready() const { return ready; }
    /// What was built in this frame; 0: nothing.
    int JustBuilt() const { return built; }
    bool TakesHeight() const; ///< whether the keys for height do anything
    VaelWorkshopKit::Hints Keys() const;
    /// The keys that it shares with laying belts; they come first.
    static VaelWorkshopKit::Hints CommonKeys();

private:
    float YawOf(Vec3 up, Vec3 ahead) const;
    float FacingPlayer() const;
    void ReadTurns();
    StructureId Underfoot() const;
    bool SeenBeyondReach() const;
    float Overhead() const;
    void MakePlan(Vec3 aim, StructureId target);
    Vec3 OffThePlayer() const;
    void CheckDust();
    struct Hindrance {
        bool blocks = false;
        const char* name = nullptr; ///< if it has one
    };
    Hindrance Hinders(const Collider& collider, const PlacedPiece& piece, bool pier) const;
    Answer InTheWay() const;
    void Judge();
    void Preview();
    void Admire();
    void Press();

    VaelWalker& walker;
    std::unique_ptr<BeltSnap> snap; ///< of machines to belts
    int kind = 0;
    float yaw = 0, lift = 0;
    int turned = 0; ///< the direction in which the player last turned it, since they chose the piece
    int turn = 0;
    bool free = false, freeHeld = false;

    std::optional<StructurePlan> plan;
    float raised = 0;                ///< metres from the ground up to it, if it stands on legs
    Answer site = Answer::No();      ///< without the dust check
    std::unique_ptr<DustCheck> dust; ///< of the plan, perhaps still looking
    Answer ground = Answer::Yes();   ///< what the last one found
    Vec3 lookedAt{0};
    double looked = 0, nextDust = 0; ///< unscaled times
    bool pressed = false;            ///< the player waits for the dust check
    int built = 0;
    Vec3 builtAt{0}; ///< the last piece, while the player still looks there; zero: elsewhere
    /// The player still looks at what they have just built: no preview covers it, and nothing says that its
    /// place is taken.
    bool admires = false;
    double admiresUntil = 0; ///< unscaled time, where more could be built there

    std::string hint, refusal;
    bool ready = false;
    Ref<SceneObject> ghost;
    std::string ghostKey;                        ///< what it looks like
    std::shared_ptr<Material> hologram, outside; ///< the second one hides its inner faces
};
