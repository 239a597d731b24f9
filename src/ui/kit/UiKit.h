#pragma once
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "services/audio/VaelSound.h"
#include "ui/key/VaelUiKey.h"
#include "ui/kit/VaelWorkshopHover.h"

/// What all looks of the interface share: it places elements, texts and clickable areas, and finds again what
/// the last build made. Each look is a kit derived from this class. A screen makes a new kit for each build;
/// the same calls in the same order then return the same elements. `Rect` and `Text` leave these where they
/// are.
///
/// Positions are measured from the parent's top left corner, y downwards, in units of a 1920 × 1080 frame.
/// Texts must already be translated.
class UiKit {
public:
    static constexpr float FrameW = 1920, FrameH = 1080;

    using Face = std::shared_ptr<Font>;

    UiKit();

    Face text;                                  ///< the font of texts that don't specify one
    std::function<void(VaelSound, float)> play; ///< plays the sounds of buttons; by default through `Sounds`
    /// Raise this to play a sound of the interface, with its loudness. `VaelPlayerAudio` plays it in the
    /// game, `VaelMenuAudio` in the main menu.
    static Event<VaelSound, float>& Sounds();
    /// `None` for controls that keys and gamepad can't select.
    Navigation navigation = Navigation::Automatic;

    /// A canvas over the game that scales with the window; higher orders are on top. An existing one with
    /// that name below the parent is reused unchanged.
    static engine::Canvas& Canvas(UiParent parent, std::string_view name, int order);

    Element& Rect(UiParent parent, std::string_view name, float x, float y, float width, float height);
    /// Adds an image; the caller sets its position.
    engine::Image& Image(UiParent parent, std::string_view name, std::shared_ptr<const engine::Sprite> sprite,
                         const Colour& colour);
    /// Adds a text. A translation that is too long shrinks before it is cut.
    engine::Text& Text(UiParent parent, std::string_view value, float x, float y, float width, float height,
                       float size, const Colour& colour, Face face = nullptr, AlignX alignX = AlignX::Left,
                       AlignY alignY = AlignY::Top);
    /// Sets the size of a text's letters. Translations may shrink to fit.
    static void SetLetters(engine::Text& label, float size);

    struct ClickableParts {
        engine::Button& button;
        VaelWorkshopHover& hover;
    };
    /// Makes any element respond to pointer, keys and gamepad.
    ClickableParts Clickable(UiParent element, std::function<void()> click);

    /// Returns the next element of that name that an earlier build made; null if there are no more.
    Element* FindChild(UiParent parent, std::string_view name);
    /// Returns the component `T` of the element that `FindChild` returns, or of a new one.
    template <class T> T& Part(UiParent parent, std::string_view name) {
        if (Element* found = FindChild(parent, name)) return found->Object().GetOrAdd<T>();
        SceneObject& made = VaelUiKey::Make<T>(name, parent);
        claimed.insert(made.Number());
        return *made.Get<T>();
    }

    static void Place(Element& element, float x, float y, float width, float height) {
        element.SetTopLeft(x, y, width, height);
    }
    /// Makes an element scale about its middle, without moving it.
    static void Centre(Element& element) { element.MovePivot(Vec2(0.5f)); }
    /// Places an element that scales about its middle, even while it is enlarged.
    static void PlaceCentred(Element& element, float x, float y, float width, float height) {
        Element::Placement place = element.Place();
        place.lowAnchor = place.highAnchor = {0, 1};
        place.pivot = Vec2(0.5f);
        place.position = {x + width / 2, -y - height / 2};
        place.size = {width, height};
        element.SetPlace(place);
    }
    /// Makes an element fill its parent, less a margin at each side.
    static void Inset(Element& element, float left, float bottom, float right, float top);

protected:
    VaelUiKey::Claimed claimed; ///< the elements that this build has already used
};
