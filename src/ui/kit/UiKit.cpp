#include "ui/kit/UiKit.h"
#include "services/text/VaelFonts.h"
#include "ui/scroll/VaelSelectOnHover.h"

namespace {
constexpr float SmallestText = 0.7f; // share of its size to which a translation may shrink before it is cut
}

UiKit::UiKit() : text(VaelFonts::Text()), play([](VaelSound sound, float gain) { Sounds()(sound, gain); }) {}

Event<VaelSound, float>& UiKit::Sounds() {
    static Event<VaelSound, float> sounds;
    return sounds;
}

engine::Canvas& UiKit::Canvas(UiParent parent, std::string_view name, int order) {
    SceneObject* found = parent ? parent.Get()->Find(name) : nullptr;
    if (found && !VaelUiKey::Unused(found)) return found->GetOrAdd<engine::Canvas>();
    auto& canvas = *VaelUiKey::Make<engine::Canvas>(name, parent).Get<engine::Canvas>();
    canvas.SetOrder(order);
    canvas.SetReference({FrameW, FrameH});
    return canvas;
}

Element* UiKit::FindChild(UiParent parent, std::string_view name) {
    return VaelUiKey::Find(parent, name, claimed);
}

Element& UiKit::Rect(UiParent parent, std::string_view name, float x, float y, float width, float height) {
    if (Element* found = FindChild(parent, name)) return *found;
    Element& element = Part<Element>(parent, name);
    Place(element, x, y, width, height);
    return element;
}

void UiKit::Inset(Element& element, float left, float bottom, float right, float top) {
    element.SetAnchors(Vec2(0), Vec2(1));
    element.SetPivot(Vec2(0.5f));
    element.SetOffsets({left, bottom}, {-right, -top});
}

engine::Image& UiKit::Image(UiParent parent, std::string_view name, std::shared_ptr<const Sprite> sprite,
                            const Colour& colour) {
    auto& image = Part<engine::Image>(parent, name);
    image.SetSprite(std::move(sprite));
    image.SetColour(colour);
    image.SetTakesPointer(false);
    return image;
}

engine::Text& UiKit::Text(UiParent parent, std::string_view value, float x, float y, float width,
                          float height, float size, const Colour& colour, Face face, AlignX alignX,
                          AlignY alignY) {
    auto& label = Rect(parent, "Text", x, y, width, height).Object().GetOrAdd<engine::Text>();
    label.SetStyle({.font = face ? face : text,
                    .size = size,
                    .alignX = alignX,
                    .alignY = alignY,
                    .overflow = Overflow::Ellipsis});
    SetLetters(label, size);
    label.SetText(value);
    label.SetColour(colour);
    label.SetTakesPointer(false);
    return label;
}

void UiKit::SetLetters(engine::Text& label, float size) {
    label.SetSize(size);
    if (!VaelLoc::IsEnglish()) label.SetAutoSize(SmallestText * size, size);
}

UiKit::ClickableParts UiKit::Clickable(UiParent element, std::function<void()> click) {
    SceneObject& object = *element.Get();
    auto* graphic = object.Get<Graphic>();
    if (!graphic) {
        graphic = &object.Add<engine::Image>();
        graphic->SetColour({0, 0, 0, 0});
    }
    graphic->SetTakesPointer(true);
    // `VaelWorkshopHover` must be added before the button: it turns a finger's long press into a right click,
    // which the button then ignores.
    auto& hover = object.GetOrAdd<VaelWorkshopHover>();
    auto& button = object.GetOrAdd<engine::Button>();
    button.SetColours({});
    button.SetTarget(graphic);
    button.navigation = navigation;
    if (navigation == Navigation::Automatic) object.GetOrAdd<VaelSelectOnHover>();
    button.Clicked.Clear();
    if (click) button.Clicked.Add(std::move(click));
    return {button, hover};
}
