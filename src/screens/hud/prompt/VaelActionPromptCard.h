#pragma once
#include "engine/ui/Text.h"
#include "ui/key/VaelUiKey.h"

class VaelHudPanel;

/// The rounded card that says what a key does now: the key's cap, a title, and for keys that are held down a
/// bar that fills from the left. `PromptCards` shows them for all interactions; other code makes its own
/// cards for anything else.
class VaelActionPromptCard {
public:
    static constexpr float Height = 50;
    static constexpr Vec2 Place{0, -100}; ///< the usual place of a card, from the middle of the picture
    static constexpr Colour Amber = Colour::Bytes(250, 177, 56), Finished = Colour::Bytes(136, 181, 45);

    /// The card is hidden until it is first shown.
    VaelActionPromptCard(UiParent parent, std::string_view name, Vec2 position = Place);

    struct Content {
        std::optional<std::string> key; ///< the key's printed name; a card without one has no key cap
        std::string title;
        float progress = 0;
        bool ready = true, done = false;
        bool operator==(const Content&) const = default;
    };
    void Show(const Content& content);
    void Hide();
    bool Shown() const;

    /// The width that the card's content needs.
    float NaturalWidth() const;
    /// Sets a least width, which makes all cards of a column equally wide.
    void SetMinWidth(float width);

    void SetPillColour(const Colour& colour); ///< may be called every frame

    Ref<Element> root;
    Ref<Text> title;

private:
    void Layout();

    Colour pillColour;
    Ref<VaelHudPanel> pill, fill;
    Ref<Element> clip;
    Ref<SceneObject> cap;
    Ref<Text> key;
    Content shown;
    int shownDevice = -1;
    float titleWidth = 0, minWidth = 0;
};
