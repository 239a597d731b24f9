#pragma once
#include "TestGame.h"
#include "journeys/Eyes.h"
#include "rules/places/MoonPlace.h"
#include "rules/records/Ids.h"
#include "services/crew/PlayerId.h"

#include <initializer_list>
#include <random>
#include <string>
#include <string_view>
#include <vector>

class VaelPrototypeVehicle;
struct VaelDepotSnapshot;

/// The player who does random deeds: their luck, how they get about, and how they use their hands. It is this
/// program's own player, alone, as the host or as a guest.
class DeedPlayer {
public:
    /// Goes to the site where all members of a crew build, 90 m from a station.
    explicit DeedPlayer(TestGame& game);

    TestGame& game;
    Eyes eyes{game};
    const PlayerId id;
    MoonPlace site;
    std::vector<Vec3> swept; ///< where the player has swept, as directions from the moon's centre

    VaelWorld& World() const { return game.World(); }
    VaelWalker& Walker() const { return game.Player(); }
    Vec3 Here() const { return Vec3(game.Position()); }

    // Luck
    int Any(size_t count) { return count ? int(random() % count) : 0; } ///< from 0 to `count` − 1
    float Within(float low, float high) { return std::uniform_real_distribution(low, high)(random); }
    bool Maybe(float chance) { return Within(0, 1) < chance; }
    template <class List> const auto& AnyOf(const List& list) { return list[size_t(Any(std::size(list)))]; }
    int Times(); ///< how often to do something on one spot: mostly once, sometimes twenty times

    // Places and things
    Vec3 Ground(Vec3 near) const;
    Vec3 AnyGround(float metres); ///< at most so far to each side of the site
    /// Somewhere beside a belt or machine, on a heap, in a corner of a room, at home or on open ground.
    Vec3 AnySpot();
    /// Something that players have built, of one of these kinds if any are given; null if there is none.
    const VaelDepotSnapshot* AnyStructure(std::initializer_list<int> kinds = {});
    CapsuleId AnyCapsule(); ///< one that lies near the site
    /// A vehicle that stands in the world, and which this player's computer runs.
    Ref<VaelPrototypeVehicle> AnyVehicle();
    Interaction* AnythingToUse(bool atHome);

    // Getting about
    /// Leaves everything and goes there, on foot or at once. Returns false if there is no room to stand.
    bool Go(Vec3 place, float near);
    bool GoAnywhere() { return Go(AnySpot(), Within(0.3f, 3)); }
    void GoToSite();
    void Look(Vec3 point);
    void Turn(float highest, float lowest); ///< looks in any direction, and down by so many degrees

    // Hands
    CapsuleId Carried() const;
    void EmptyHands(); ///< leaves everything, and sets down what the player carries
    bool Hold(std::string_view tool);
    /// Takes a broom whose container is full enough to pack a capsule. The dust counts as swept.
    void Fill();
    /// Presses a key that is offered with such a title, or any that is offered. Returns false if none is.
    bool Use(std::string_view title = {});
    void PressKeysOfScreen(); ///< a few keys and clicks in the screen that has opened, if any

    /// Adds something to what the story of the game tells about this deed, such as the kind of a piece.
    void Note(std::string_view what);

protected:
    std::mt19937 random;
    std::string note;
};
