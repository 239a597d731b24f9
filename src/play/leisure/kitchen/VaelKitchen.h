#pragma once
#include "Game.h"
#include "engine/physics/BoxCollider.h"
#include "engine/scene/SceneObject.h"
#include "play/player/prompts/Interaction.h"

#include <string>
#include <vector>

struct CoffeeMachineUsed;
struct CrewSender;

/// A coffee machine, which makes one coffee at a time, and a bin for mugs. Each computer of a crew runs its
/// own; they agree because each hears what the others do.
class VaelKitchen final : public Interaction {
    COMPONENT(VaelKitchen, Interaction);

public:
    static constexpr const char* Model = "Vael/Kitchen/Kitchen";
    static constexpr const char* Mug = "Vael/Kitchen/CoffeeMug";

    VaelKitchen() { reach = 3.2f; }

    /// How one part moves: a pose within its parent for each frame.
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
        void Show(float frame) const; ///< also between two frames
    };

    Ref<BoxCollider> coffeeAim, trashAim;
    Ref<SceneObject> mug; ///< stands in the machine while there is coffee in it
    Clip brew, trash;

    enum class Machine { Empty, Brewing, Ready };
    Machine State() const { return state; }
    bool Throwing() const { return trashAt >= 0; } ///< the bin's lid moves

    // What the player does; false when it can't be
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
    double brewAt = -1, trashAt = -1; ///< game time; negative while that part stands still
};
