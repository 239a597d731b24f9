#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"
#include "engine/core/Event.h"
#include "services/crew/PlayerId.h"
#include "services/text/Answer.h"
#include "world/Topic.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>

class VaelWorld;

/// What players buy for the crew's money: tools, larger containers, levels of the upgrade tree and of the
/// suit's gear. Each owns what they bought. A purchase names the level that the buyer was shown, so that
/// nobody pays for a level that a second click has already bought. Owned by the world; main thread only.
class WorldPurchases : public Topic {
public:
    enum class Kind : uint8_t { Tool, Container, TreeNode, VehicleUpgrade };
    static constexpr int NotOwned = -1; ///< the level of a tool before it is bought

    explicit WorldPurchases(VaelWorld& world) : world(world) {}

    // The sentence says what was bought or why not. A refusal changes nothing.
    Answer TryPurchaseTool(PlayerId player, std::string_view tool, int level = NotOwned);
    Answer TryPurchaseContainer(PlayerId player, std::string_view tool, int tier);
    Answer TryPurchaseTreeNode(PlayerId player, std::string_view node, int level);
    Answer TryPurchase(PlayerId player, Kind kind, std::string_view id, int level);

    /// How upgrades of vehicles are sold, named by number, "@" and vehicle; `WorldVehicles` answers.
    struct {
        /// The price, or why the player can't have it, in English.
        std::function<const char*(PlayerId player, std::string_view id, int level,
                                  std::optional<Decimal>& price)>
            look;
        std::function<void(std::string_view id)> raise;
    } vehicles;

    /// The player at this machine has bought something: what, which, and the level it had.
    Event<Kind, std::string_view, int> LocalPurchase;

    void Listen() override;

private:
    struct Request;
    struct Levels;

    /// What would be bought. A container's node in the tree is a container.
    struct Deal {
        Kind kind;
        std::string id;
        int level;
        Decimal price;
        const char* refusal = nullptr; ///< in English; none: the player may have it
    };
    Deal FindDeal(PlayerId player, Kind kind, std::string_view id, int level) const;
    void Make(PlayerId player, const Deal& deal);
    std::string Thanks(PlayerId player, const Deal& deal) const;
    std::string ToolName(std::string_view id) const;

    VaelWorld& world;
};
