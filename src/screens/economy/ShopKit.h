#pragma once
#include "engine/core/Decimal.h"
#include "engine/core/NumberText.h"
#include "services/text/VaelLoc.h"
#include "ui/workshop/VaelWorkshopKit.h"

#include <string>
#include <unordered_set>

/// What shops say about money.
namespace shop_text {

/// "$1,200", or with cents when there are some.
inline std::string Price(const engine::Decimal& dollars) {
    return dollars == dollars.Floor() ? "$" + engine::NumberText(dollars, "#,0")
                                      : "$" + engine::NumberText(dollars.Floor(2), "#,0.00");
}
/// Without a sign: a coin stands before it.
inline std::string Funds(const engine::Decimal& dollars) {
    return engine::NumberText(dollars.Floor(2), "#,0.00");
}
inline std::string TooLittle(const engine::Decimal& missing) {
    return VaelLoc::F("You need {0} more.", Price(missing));
}

} // namespace shop_text

/// Things in a shop that can be chosen. Keys and pad choose one by going there and act with Enter; the
/// pointer chooses with one click and acts with two, and changes nothing in passing.
class ShopCards {
public:
    /// Its events when it is new, for whoever listens to more; none when an earlier build has made it.
    ElementEvents* Add(Element& place, std::function<void()> choose, std::function<void()> act) {
        VaelWorkshopKit kit;
        kit.navigation = Navigation::None;
        kit.Clickable(place, nullptr).button.navigation = Navigation::Automatic;
        if (!known.insert(place.Object().Number()).second) return nullptr;
        auto& events = *place.Object().Get<ElementEvents>();
        events.Selected.Add(choose);
        events.Submitted.Add([=] { choose(), act(); });
        events.Clicked.Add([=](PointerEvent& event) {
            choose();
            if (event.clicks == 2) act();
        });
        return &events;
    }
    static void Focus(const Element& place) {
        if (auto* button = place.Object().Get<engine::Button>()) button->Select();
    }

private:
    std::unordered_set<uint64_t> known; ///< by their object's number
};
