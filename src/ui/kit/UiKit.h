#pragma once
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "services/audio/VaelSound.h"
#include "ui/key/VaelUiKey.h"
#include "ui/kit/VaelWorkshopHover.h"

/// What all looks of the interface share: it places elements, texts and clickable areas, and finds again what
/// the last build made. Each look is a kit derived from it. A screen makes a new kit for each build; the same
/// calls in the same order then return the same elements, in their old places.
///
/// Positions count from the parent's top left corner, y downwards, in units of a 1920 × 1080 frame. Texts are
/// passed translated.
class UiKit {
public:
    static constexpr float FrameW = 1920, FrameH = 1080;

    using Face = std::shared_ptr<Font>;

    UiKit();

    Face text;                                  ///< the font of texts that don't specify one
    std::function<void(VaelSound, float)> play; ///< plays the sounds of buttons; by default through `Sounds`
    /// Raised for whoever plays the sounds: the player, or the main menu.
    static Event<VaelSound, float>& Sounds();
    /// `None` for controls that only the pointer can reach.
    Navigation navigation = Navigation::Automatic;

    /// A canvas over the game that scales with the window; higher orders are on top. An existing one with
    /// that name below the parent is reused unchanged.
    static engine::Canvas& Canvas(UiParent parent, std::string_view name, int order);

    Element& Rect(UiParent parent, std::string_view name, float x, float y, float width, float height);
    /// The caller sets its position.
    engine::Image& Image(UiParent parent, std::string_view name, std::shared_ptr<const engine::Sprite> sprite,
                         const Colour& colour);
    /// Translations that are too long shrink before they are cut.
    engine::Text& Text(UiParent parent, std::string_view value, float x, float y, float width, float height,
                       float size, const Colour& colour, Face face = nullptr, AlignX alignX = AlignX::Left,
                       AlignY alignY = AlignY::Top);
    /// Changes the size; longer languages may get smaller letters.
    static void SetLetters(engine::Text& label, float size);

    struct ClickableParts {
        engine::Button& button;
        VaelWorkshopHover& hover;
    };
    /// Makes any element respond to pointer, keys and pad.
    ClickableParts Clickable(UiParent element, std::function<void()> click);

    /// The next element that an earlier build left under that name; none if there are no more.
    Element* FindChild(UiParent parent, std::string_view name);
    /// The component `T` on that element, or on a new one.
    template <class T> T& Part(UiParent parent, std::string_view name) {
        if (Element* found = FindChild(parent, name)) return found->Object().GetOrAdd<T>();
        SceneObject& made = VaelUiKey::Make<T>(name, parent);
        claimed.insert(made.Number());
        return *made.Get<T>();
    }

    static void Place(Element& element, float x, float y, float width, float height) {
        element.SetTopLeft(x, y, width, height);
    }
    /// Makes an element grow about its middle, without moving it.
    static void Centre(Element& element) { element.MovePivot(Vec2(0.5f)); }
    /// Places an element that grows about its middle, even while it is enlarged.
    static void PlaceCentred(Element& element, float x, float y, float width, float height) {
        Element::Placement place = element.Place();
        place.lowAnchor = place.highAnchor = {0, 1};
        place.pivot = Vec2(0.5f);
        place.position = {x + width / 2, -y - height / 2};
        place.size = {width, height};
        element.SetPlace(place);
    }
    /// Fills the parent, less a margin at each side.
    static void Inset(Element& element, float left, float bottom, float right, float top);

protected:
    VaelUiKey::Claimed claimed; ///< what this build has already used
};
