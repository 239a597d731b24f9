#pragma once
#include "engine/ui/Text.h"
#include "ui/key/VaelUiKey.h"

class VaelHudPanel;

/// The pill that says what a key does now: the key on its cap, a title, and for keys that are held a fill
/// that grows from the left. `PromptCards` shows them for all interactions; others build their own for what
/// is said outside of these.
class VaelActionPromptCard {
public:
    static constexpr float Height = 50;
    static constexpr Vec2 Place{0, -100}; ///< from the middle of the picture
    static constexpr Colour Amber = Colour::Bytes(250, 177, 56), Finished = Colour::Bytes(136, 181, 45);

    /// Hidden until it is first shown.
    VaelActionPromptCard(UiParent parent, std::string_view name, Vec2 position = Place);

    struct Content {
        std::optional<std::string> key; ///< printed name; none: words alone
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
    /// Cards in one column are equally wide.
    void SetMinWidth(float width);

    void SetPillColour(const Colour& colour); ///< every frame, if need be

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
