#pragma once
#include "engine/ui/Canvas.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "screens/map/MapSymbols.h"
#include "ui/key/VaelUiKey.h"

#include <optional>
#include <string>

/// What is drawn over the moon on the map, apart from its marks: a card that describes what is under the
/// pointer and what a click does, a short note at the top, a pale waypoint where one could be set, and a ring
/// to aim with a pad. Positions are in units from the window's middle.
class MapCard {
public:
    /// The card's content.
    struct Subject {
        Colour colour;
        std::string title, line, hint; ///< may contain tags
    };
    enum class Note : uint8_t { Pin, Removed, Full, Sending, Refused };

    void Build(UiParent root);
    /// Sets the card's content. When `key` changes, the card fades in again.
    void Tell(uint64_t key, const Subject& subject);
    uint64_t Key() const { return key; }
    void Hide();

    void Say(Note kind, std::string_view title, std::string_view detail = {});
    void Silence() { noteAt = -10; }

    struct Aim {
        std::optional<Vec2> card;  ///< the card is shown beside this point
        std::optional<Vec2> stake; ///< where a waypoint could be set
        bool reticle = false;
    };
    /// Call this every frame.
    void Show(const Aim& aim);

private:
    class Stake;
    void ShowCard(const std::optional<Vec2>& place);
    void ShowNote() const;

    Ref<Element> layer, card, note;
    Ref<Group> cardGroup, noteGroup;
    Ref<MapSymbol> dot, noteDot;
    Ref<engine::Text> title, line, hint, noteText;
    Ref<Stake> stake;
    uint64_t key = 0;
    double toldAt = 0, noteAt = -10; ///< when card and note appeared, in unscaled time
};
