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

/// What players buy with the crew's money: tools, larger containers, and levels of the upgrade tree, of the
/// suit's gear and of vehicles. A purchase names the level that the buyer was shown, so that a second click
/// doesn't buy the next one. Owned by the world; main thread only.
class WorldPurchases : public Topic {
public:
    enum class Kind : uint8_t { Tool, Container, TreeNode, VehicleUpgrade };
    static constexpr int NotOwned = -1; ///< the level of a tool before it is bought

    explicit WorldPurchases(VaelWorld& world) : world(world) {}

    // The answer's text says why nothing was bought or, except for vehicle upgrades, what was bought. A
    // refusal changes nothing.
    Answer TryPurchaseTool(PlayerId player, std::string_view tool, int level = NotOwned);
    Answer TryPurchaseContainer(PlayerId player, std::string_view tool, int tier);
    Answer TryPurchaseTreeNode(PlayerId player, std::string_view node, int level);
    Answer TryPurchase(PlayerId player, Kind kind, std::string_view id, int level);

    /// How vehicle upgrades are sold; set by `WorldVehicles`. An id is the upgrade's number, "@" and the
    /// vehicle's storage id: "0@garage/7/1/local".
    struct {
        /// Sets the price, or returns in English why the player can't buy this level.
        std::function<const char*(PlayerId player, std::string_view id, int level,
                                  std::optional<Decimal>& price)>
            look;
        /// Raises the upgrade by one level.
        std::function<void(std::string_view id)> raise;
    } vehicles;

    /// This computer's player has bought something: its kind, its id, and the level before the purchase.
    Event<Kind, std::string_view, int> LocalPurchase;

    void Listen() override;

private:
    struct Request;
    struct Levels;

    /// A purchase with its price, or the reason for refusing it. A tree node that enlarges a container
    /// becomes a purchase of kind `Container`.
    struct Deal {
        Kind kind;
        std::string id;
        int level;
        Decimal price;
        const char* refusal = nullptr; ///< why it can't be bought, in English; null if it can
    };
    Deal FindDeal(PlayerId player, Kind kind, std::string_view id, int level) const;
    void Make(PlayerId player, const Deal& deal);
    std::string Thanks(PlayerId player, const Deal& deal) const;
    std::string ToolName(std::string_view id) const;

    VaelWorld& world;
};
