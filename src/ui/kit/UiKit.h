#pragma once
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "services/audio/VaelSound.h"
#include "ui/key/VaelUiKey.h"
#include "ui/kit/VaelWorkshopHover.h"

/// What all looks of the interface have in common: it places elements, texts and areas that can be clicked,
/// and finds again what the last build made. Each look is a kit of its own on top of it. A screen makes a new
/// kit for each build; the same calls in the same order then get the same elements, which keep their places.
///
/// Places count from the parent's top left corner, y downwards, in units of a 1920 × 1080 frame. Texts come
/// translated.
class UiKit {
public:
    static constexpr float FrameW = 1920, FrameH = 1080;

    using Face = std::shared_ptr<Font>;

    UiKit();

    Face text;                                  ///< of texts for which nothing else is said
    std::function<void(VaelSound, float)> play; ///< how buttons sound; at first through `Sounds`
    /// For whoever has loudspeakers: the player, or the main menu.
    static Event<VaelSound, float>& Sounds();
    /// `None` for what only the pointer reaches.
    Navigation navigation = Navigation::Automatic;

    /// A canvas over the game that scales with the window; higher orders lie on top. One of that name below
    /// the parent is used again as it is.
    static engine::Canvas& Canvas(UiParent parent, std::string_view name, int order);

    Element& Rect(UiParent parent, std::string_view name, float x, float y, float width, float height);
    /// The caller places it.
    engine::Image& Image(UiParent parent, std::string_view name, std::shared_ptr<const engine::Sprite> sprite,
                         const Colour& colour);
    /// Translations that are too long shrink before they are cut.
    engine::Text& Text(UiParent parent, std::string_view value, float x, float y, float width, float height,
                       float size, const Colour& colour, Face face = nullptr, AlignX alignX = AlignX::Left,
                       AlignY alignY = AlignY::Top);
    /// Another size; longer languages may take smaller letters.
    static void SetLetters(engine::Text& label, float size);

    struct ClickableParts {
        engine::Button& button;
        VaelWorkshopHover& hover;
    };
    /// Makes any element answer the pointer, keys and pad.
    ClickableParts Clickable(UiParent element, std::function<void()> click);

    /// What an earlier build left under that name, in its order; none when there is no more.
    Element* FindChild(UiParent parent, std::string_view name);
    /// That element with a component of a kind, or a new one.
    template <class T> T& Part(UiParent parent, std::string_view name) {
        if (Element* found = FindChild(parent, name)) return found->Object().GetOrAdd<T>();
        SceneObject& made = VaelUiKey::Make<T>(name, parent);
        claimed.insert(made.Number());
        return *made.Get<T>();
    }

    static void Place(Element& element, float x, float y, float width, float height) {
        element.SetTopLeft(x, y, width, height);
    }
    /// Lets it grow about its middle, and leaves it where it is.
    static void Centre(Element& element) { element.MovePivot(Vec2(0.5f)); }
    /// Places what grows about its middle, also while it has grown.
    static void PlaceCentred(Element& element, float x, float y, float width, float height) {
        Element::Placement place = element.Place();
        place.lowAnchor = place.highAnchor = {0, 1}, place.pivot = Vec2(0.5f);
        place.position = {x + width / 2, -y - height / 2}, place.size = {width, height};
        element.SetPlace(place);
    }
    /// Fills the parent, less a margin at each side.
    static void Inset(Element& element, float left, float bottom, float right, float top);

protected:
    VaelUiKey::Claimed claimed; ///< what this build has had already
};
