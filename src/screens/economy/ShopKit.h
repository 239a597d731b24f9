#pragma once
#include "engine/core/Decimal.h"
#include "engine/core/NumberText.h"
#include "engine/core/Time.h"
#include "services/input/VaelInput.h"
#include "services/text/VaelLoc.h"
#include "ui/workshop/VaelWorkshopKit.h"

#include <array>
#include <functional>
#include <string>
#include <unordered_set>
#include <utility>
#include <vector>

/// Keys for the thing that is chosen in a shop: `Act` buys or uses it, `PutBack` returns a tool to the wall.
namespace shop_keys {
inline constexpr VaelInput::Binding Act(engine::Key::Enter, VaelInput::PadButton::A, "ENTER"),
    PutBack({engine::Key::Delete, engine::Key::Backspace}, VaelInput::PadButton::X, "DEL");
} // namespace shop_keys

/// How shops write amounts of money.
namespace shop_text {

/// "$1,200", or with cents if there are any.
inline std::string Price(const engine::Decimal& dollars) {
    return dollars == dollars.Floor() ? "$" + engine::NumberText(dollars, "#,0")
                                      : "$" + engine::NumberText(dollars.Floor(2), "#,0.00");
}
/// The crew's money, without a dollar sign, because a coin is shown before it.
inline std::string Funds(const engine::Decimal& dollars) {
    return engine::NumberText(dollars.Floor(2), "#,0.00");
}
/// How much more money the crew needs. It is rounded up to cents, because `Funds` rounds the balance down.
inline std::string Missing(const engine::Decimal& dollars) { return Price(-(-dollars).Floor(2)); }
inline std::string TooLittle(const engine::Decimal& missing) {
    return VaelLoc::F("You need {0} more.", Missing(missing));
}

} // namespace shop_text

/// The top of shops and of the build menu: the screen's title, and how much money the crew has.
class ShopHead {
public:
    /// Returns the title's plate.
    Element& Build(VaelWorkshopKit& kit, Element& stage, std::string_view title) {
        Element& plate = kit.Plate(stage, "Title", 64, 36, 1168, 114, true);
        kit.Head(plate, title, 32, 44, 800, 60, 50); // leaves room at the right for numbers
        Element& funds = kit.Plate(stage, "Team funds", 1272, 36, 584, 114, true);
        kit.Coin(funds, 32, 31);
        balance = kit.Head(funds, "", 98, 45, 454, 60, 46);
        VaelWorkshopKit::GoldText(*balance);
        return plate;
    }
    void Show(const engine::Decimal& funds) { balance->SetText(shop_text::Funds(funds)); }

private:
    Ref<engine::Text> balance;
};

/// The rows of a shop's panel that describe the chosen thing.
class ShopStats {
public:
    using Rows = std::vector<std::pair<std::string, std::string>>; ///< captions and values
    static constexpr size_t Most = 4;
    static constexpr float Step = 50; ///< units from the top of one row to the top of the next

    void Build(VaelWorkshopKit& kit, Element& plate, float y) {
        using Kit = VaelWorkshopKit;
        for (Row& row : rows) {
            row.socket = kit.Socket(plate, 32, y, 520, 44);
            row.caption = kit.Caps(*row.socket, "", 18, 11, 234, 14, Kit::Muted());
            // Keeps the caption in the middle of its row, however large its letters are.
            row.caption->SetAlignment(AlignX::Left, AlignY::Midline);
            row.value = kit.Text(*row.socket, "", 156, 2, 348, 40, 22, Kit::Cream(), nullptr, AlignX::Right,
                                 AlignY::Middle);
            row.value->SetAutoSize(14, 22); // some values have two lines
            y += Step;
        }
    }
    void MoveTo(float y) {
        for (Row& row : rows) {
            VaelWorkshopKit::Place(row.socket->GetElement(), 32, y, 520, 44);
            y += Step;
        }
    }
    void Show(const Rows& wanted) {
        for (size_t i = 0; i < Most; i++) {
            rows[i].socket->GetElement().Object().SetActive(i < wanted.size());
            if (i >= wanted.size()) continue;
            rows[i].caption->SetText(wanted[i].first);
            rows[i].value->SetText(wanted[i].second);
        }
    }

private:
    struct Row {
        Ref<engine::Image> socket;
        Ref<engine::Text> caption, value;
    };
    std::array<Row, Most> rows;
};

/// Returns an action that ignores a second press right after the first. In a double click, or under an
/// unsteady finger, that press would already buy the next level.
inline std::function<void()> OncePerPress(std::function<void()> act) {
    constexpr double DoubleClickSeconds = 0.35;
    return [act = std::move(act), next = 0.0]() mutable {
        if (engine::Time::Unscaled() < next) return;
        next = engine::Time::Unscaled() + DoubleClickSeconds;
        act();
    };
}

/// The things in a shop that can be chosen. With keys or gamepad, moving to a thing chooses it, and Enter or
/// A acts on it. With the pointer, a click chooses and a double click acts; pointing alone chooses nothing.
class ShopCards {
public:
    /// Turns an element into a card. Returns its events if it is new, so that the caller can add more
    /// listeners; null if an earlier build has already done so.
    ElementEvents* Add(Element& place, std::function<void()> choose, std::function<void()> act) {
        auto* button = place.Object().Get<engine::Button>(); // made by an earlier build, or by another kit
        if (!button) {
            VaelWorkshopKit kit;
            kit.navigation = Navigation::None; // pointing alone must not select anything
            auto parts = kit.Clickable(place, nullptr);
            parts.hover.enter = [play = kit.play] { play(VaelSound::UiHover, 0.45f); };
            button = &parts.button;
        }
        button->navigation = Navigation::Automatic;
        if (!known.insert(place.Object().Number()).second) return nullptr;
        auto& events = *place.Object().Get<ElementEvents>();
        events.Selected.Add(choose);
        events.Submitted.Add([=] {
            choose();
            act();
        });
        events.Clicked.Add([=](PointerEvent& event) {
            choose();
            if (event.clicks == 2 && event.button == PointerButton::Left) act();
        });
        return &events;
    }
    static void Focus(const Element& place) {
        if (auto* button = place.Object().Get<engine::Button>()) button->Select();
    }

private:
    std::unordered_set<uint64_t> known; ///< object numbers of all cards so far
};
