#pragma once
#include "TestGame.h"
#include "engine/core/Decimal.h"
#include "engine/core/Log.h"
#include "play/player/prompts/Prompts.h"
#include "rules/records/Ids.h"

#include <map>
#include <set>
#include <string>

struct VaelDepotSnapshot;

/// Looks round in the game that a random test plays, as the player would, and fails with what looks wrong:
/// things that hang in the air or are inside others, money and dust that don't add up, screens and seats that
/// can't be left. It reports each fault once.
class Eyes {
public:
    explicit Eyes(TestGame& game) : game(game) {}
    ~Eyes() { Watch(nullptr); }

    /// Lets the player leave whatever they are in, and looks at everything near them, and at the books. A
    /// thing that looks wrong may be about to fall, so it only counts if it is still the same some seconds
    /// later.
    void Look();

    /// Where this computer shows everything that lies or stands near a place.
    std::map<std::string, Vec3> Sights(Vec3 middle) const;

    /// Closes all screens and leaves the vehicle, seat, bed or ladder, with the keys that players have for
    /// it.
    void GetFree();
    /// Presses a key that is offered to the player, and expects that something happens.
    void Press(const Prompts::Card& card);

private:
    /// What looks wrong, and where.
    using Oddities = std::map<std::string, Vec3>;

    Oddities LookAround();
    void LookAtCapsules(Oddities& found) const;
    void LookAtMugs(Oddities& found);
    void LookAtVehicles(Oddities& found) const;
    void LookAtMachines(Oddities& found) const;
    void LookAtBelts(Oddities& found) const;
    /// What players have `built` may reach into the ground.
    void LookAt(const std::string& name, const SceneObject& thing, Oddities& found, bool built = false) const;
    bool Near(Vec3 place) const;
    void CheckPlayer();
    /// Walks a few steps, in whichever direction is free.
    void ExpectToWalk();
    void CheckBooks();
    void CheckLog();

    std::string State() const;
    double Unswept() const;
    void Watch(VaelWorld* next);
    void HearPress(int station);
    void HearSale(int station, double kilograms, const Decimal& dollars);
    void HearStructure(const VaelDepotSnapshot* before, const VaelDepotSnapshot* now);
    void Report(const std::string& fault);

    TestGame& game;
    LogCapture log;
    size_t linesRead = 0;
    std::set<std::string> reported;
    Ref<VaelWorld> world; ///< the one whose books are kept
    double promised = 0;  ///< dollars that the running sale must bring
    double unswept = 0;
    std::set<StructureId> stoodOnDeck;
    std::set<uint64_t> lyingMugs; ///< mugs that have been seen lying on something
};
