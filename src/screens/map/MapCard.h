#pragma once
#include "engine/ui/Canvas.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "screens/map/MapSymbols.h"
#include "ui/key/VaelUiKey.h"

#include <optional>
#include <string>

/// What lies over the moon on the map: a card that tells what the pointer is on and what a click does, a
/// short note at the top, a pale waypoint where one could be set, and the pad's aim. Places are units from
/// the window's middle.
class MapCard {
public:
    /// What the card tells.
    struct Subject {
        Colour colour;
        std::string title, line, hint; ///< with tags
    };
    enum class Note : uint8_t { Pin, Removed, Full, Sending, Refused };

    void Build(UiParent root);
    /// Another thing than before, by its key: the card fades in anew.
    void Tell(uint64_t key, const Subject& subject);
    uint64_t Key() const { return key; }
    void Hide();

    void Say(Note kind, std::string_view title, std::string_view detail = {});
    void Silence() { noteAt = -10; }

    struct Aim {
        std::optional<Vec2> card;  ///< beside this place
        std::optional<Vec2> stake; ///< a waypoint could be set there
        bool reticle = false;
    };
    /// Every frame.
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
    double toldAt = 0, noteAt = -10; ///< unscaled time
};
