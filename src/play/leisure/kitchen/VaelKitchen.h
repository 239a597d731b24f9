#pragma once
#include "Game.h"
#include "engine/physics/BoxCollider.h"
#include "engine/scene/SceneObject.h"
#include "play/player/prompts/Interaction.h"

#include <string>
#include <vector>

struct CoffeeMachineUsed;
struct CrewSender;

/// A coffee machine, which makes one coffee at a time, and a bin for mugs. Each player's computer runs its
/// own copy, and is sent what crewmates do with theirs.
class VaelKitchen final : public Interaction {
    COMPONENT(VaelKitchen, Interaction);

public:
    static constexpr const char* Model = "Vael/Kitchen/Kitchen";
    static constexpr const char* Mug = "Vael/Kitchen/CoffeeMug";

    VaelKitchen() { reach = 3.2f; }

    /// How one part of the kitchen moves in a clip: its pose within its parent in each of the clip's frames.
    struct Track {
        Ref<SceneObject> target;
        std::vector<Vec3> position;
        std::vector<Quat> rotation;
        std::vector<Vec3> scale;
    };
    struct Clip {
        std::string name;
        float fps = 30;
        int frames = 0;
        std::vector<Track> tracks;

        float Seconds() const { return float(frames - 1) / fps; }
        void Show(float frame) const; ///< blends two frames if `frame` lies between them
    };

    Ref<BoxCollider> coffeeAim, trashAim;
    Ref<SceneObject> mug; ///< stands in the machine from when it begins to brew until the coffee is taken
    Clip brew, trash;

    enum class Machine { Empty, Brewing, Ready };
    Machine State() const { return state; }
    bool Throwing() const { return trashAt >= 0; } ///< whether the bin's lid is moving

    // What the player does; each returns false if it can't be done now
    bool Brew();
    bool TakeCoffee();
    bool Throw();

    void Offer(Prompts& prompts) override;
    void Update();

private:
    enum class Use : uint8_t { Brew, Take, Throw };
    void OnStart() override;
    void Do(Use use);
    void Tell(Use use) const;
    void Hear(const CoffeeMachineUsed& told, const CrewSender& from);
    void ShowMug(float level);

    Machine state = Machine::Empty;
    /// Game times at which the machine began to brew and the bin's lid to move; −1 while they don't.
    double brewAt = -1, trashAt = -1;
};
