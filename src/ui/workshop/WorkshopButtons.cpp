// The workshop kit's buttons, key hints and list rows.
#include "engine/core/Application.h"
#include "engine/core/Time.h"
#include "engine/graphics/Texture.h"
#include "engine/maths/Scalar.h"
#include "services/input/VaelInput.h"
#include "ui/audio/VaelButtonAudio.h"
#include "ui/prompts/VaelKeyGlyph.h"
#include "ui/scroll/VaelSelectOnHover.h"
#include "ui/workshop/VaelWorkshopButton.h"
#include "ui/workshop/VaelWorkshopKit.h"
#include "ui/workshop/VaelWorkshopPress.h"
#include "ui/workshop/WorkshopKeyRow.h"

namespace {

constexpr StateColours ButtonColours{.normal = {0.93f, 0.93f, 0.93f, 1},
                                     .highlighted = {},
                                     .pressed = {0.8f, 0.8f, 0.8f, 1},
                                     .selected = {},
                                     .disabled = {},
                                     .fadeSeconds = 0.08f};
// Font sizes of orange and of dark buttons, as shares of the button's height.
constexpr float PrimaryLetters = 0.44f, KeyLetters = 0.36f;
constexpr float SmallestLetters = 0.7f; // a long label's letters may shrink to this share of their size
constexpr float FocusGap = 5;           // how far the ring that marks a selected button reaches beyond it

// Sizes of a key cap's letters, and of a gamepad button's picture in their place, as shares of the cap's
// height.
constexpr float CapLetters = 0.42f, CapIcon = 1.2f;
constexpr float CapGap = 6, CapToLabel = 12, HintGap = 28;

constexpr float LiftChosen = 1.08f, LiftPointed = 1.04f, LiftRate = 14;

} // namespace

// Buttons

engine::Button& VaelWorkshopKit::Button(UiParent parent, std::string_view label, std::string_view key,
                                        float x, float y, float width, float height,
                                        std::function<void()> action, bool primary) {
    // Finds the button by its order, not by its label, which changes with the language.
    Element* found = FindChild(parent, "Button");
    Element& element = found ? *found : Rect(parent, "Button", x, y, width, height);
    if (!found) Centre(element);
    SceneObject& object = element.Object();

    auto& body = object.GetOrAdd<engine::Image>();
    body.SetMode(engine::Image::Mode::Sliced);
    auto& button = object.GetOrAdd<engine::Button>();
    button.SetTarget(&body);
    button.SetColours(ButtonColours);
    button.navigation = navigation;

    auto& parts = object.GetOrAdd<VaelWorkshopButton>();
    float face = height - VaelWorkshopButton::Lip(primary);
    parts.primary = primary;
    parts.body = body;
    if (!key.empty() && !Application::Mobile()) parts.key = Keycap(element, key, 18, (face - KeyHeight) / 2);
    parts.label = Head(element, label, 0, 0, width, face, height * (primary ? PrimaryLetters : KeyLetters),
                       {}, AlignX::Centre, AlignY::CapLine);
    float letters = parts.label->Style().size;
    parts.label->SetAutoSize(SmallestLetters * letters, letters);
    parts.ShowState(button.Interactable());
    parts.Layout();

    auto& press = object.GetOrAdd<VaelWorkshopPress>();
    if (navigation == Navigation::Automatic) object.GetOrAdd<VaelSelectOnHover>();
    if (navigation == Navigation::Automatic && !press.focus) {
        engine::Image& ring = Ring(element, Cream());
        Inset(ring.GetElement(), -FocusGap, -FocusGap, -FocusGap, -FocusGap);
        ring.SetEnabled(false);
        press.focus = ring;
    }

    button.Clicked.Clear();
    VaelButtonAudio::Bind(button, [play = play](VaelSound sound) {
        if (play) play(sound, 1);
    });
    if (action) button.Clicked.Add(std::move(action));
    return button;
}

void VaelWorkshopKit::SetButton(engine::Button& button, std::string_view label, bool enabled) {
    button.SetInteractable(enabled);
    auto* parts = button.Object().Get<VaelWorkshopButton>();
    if (!parts) return;
    if (parts->label->GetText() != label) {
        parts->label->SetText(label);
        parts->Layout();
    }
    parts->ShowState(enabled);
}

void VaelWorkshopKit::MarkButton(engine::Button& button, bool orange) {
    auto* parts = button.Object().Get<VaelWorkshopButton>();
    if (!parts || parts->primary == orange) return;
    parts->primary = orange;
    parts->ShowState(button.Interactable());
    parts->Layout();
}

void VaelWorkshopKit::SetButtonKey(engine::Button& button, std::string_view key) {
    auto* parts = button.Object().Get<VaelWorkshopButton>();
    if (!parts || !parts->key) return;
    auto* label = parts->key->Object().InChildren<engine::Text>();
    bool shown = !key.empty(), renamed = shown && label && label->GetText() != key;
    if (parts->key->Object().ActiveSelf() == shown && !renamed) return;
    parts->key->Object().SetActive(shown);
    if (renamed) {
        label->SetText(key);
        SizeKeycap(*parts->key, *label, key);
    }
    parts->Layout();
}

// Key caps and hints

Element& VaelWorkshopKit::Keycap(UiParent parent, std::string_view key, float x, float y, float height) {
    Element& cap = Rect(parent, "Key", x, y, height, height);
    auto& face = cap.Object().GetOrAdd<engine::Image>();
    face.SetSprite(Sprite("key"));
    face.SetMode(engine::Image::Mode::Sliced);
    face.SetTakesPointer(false);
    engine::Text& label = Text(cap, key, 0, 0, height, height - 4, CapLetters * height, Cream(), caps,
                               AlignX::Centre, AlignY::Midline);
    label.SetWrap(false);
    label.SetOverflow(Overflow::Show);
    label.SetCharacterSpacing(2);
    label.SetAutoSize(0, 0);
    SizeKeycap(cap, label, key);
    VaelKeyGlyph::Add(label, CapIcon * height, &face);
    return cap;
}

void VaelWorkshopKit::SizeKeycap(Element& cap, engine::Text& label, std::string_view key) {
    float height = cap.Place().size.y;
    auto icon = VaelInput::GlyphForLabel(key);
    float wanted = icon ? VaelKeyGlyph::IconSize(*icon, CapIcon * height).x + 4
                        : 0.6f * height + label.PreferredSize(key).x;
    float width = std::max(height, wanted);
    cap.SetWidth(width);
    label.GetElement().SetSize({width, height - 4});
}

Element& VaelWorkshopKit::KeyRow(UiParent frame, std::function<Hints()> hints, float y) {
    Element& row = Rect(frame, "Keys", 0, 0, 10, KeyHeight);
    row.SetPivot(Vec2(0.5f));
    row.SetPosition({FrameW / 2, -y});
    row.Object().GetOrAdd<WorkshopKeyRow>().Follow(std::move(hints));
    return row;
}

float VaelWorkshopKit::KeyRow(Element& row, const Hints& hints) {
    for (SceneObject* child : row.Object().Children()) {
        claimed.erase(child->Number());
        child->Destroy();
    }
    // Each key cap and label, with the space that follows it. The last one needs none.
    std::vector<std::pair<Element*, float>> items;
    for (const Hint& hint : hints) {
        for (const std::string& key : hint.keys) items.emplace_back(&Keycap(row, key, 0, 0), CapGap);
        if (!hint.keys.empty()) items.back().second = CapToLabel;
        engine::Text& label =
            Text(row, hint.label, 0, 0, 10, KeyHeight, 19, Cream(), text, AlignX::Left, AlignY::Midline);
        label.SetWrap(false);
        label.SetShadow(TextShadow{Colour(0, 0, 0, 0.8f), {0, -0.2f}, 0.5f, 0.6f}); // readable on pale floors
        label.GetElement().SetWidth(label.PreferredWidth() + 2);
        items.emplace_back(&label.GetElement(), HintGap);
    }
    if (!items.empty()) items.back().second = 0;
    float total = 0;
    for (auto& [item, gap] : items) total += item->Place().size.x + gap;
    float x = -total / 2;
    for (auto& [item, gap] : items) {
        float width = item->Place().size.x;
        item->SetPlace({.position = {x + width / 2, 0}, .size = item->Place().size});
        x += width + gap;
    }
    return total;
}

void VaelWorkshopKit::LightKey(const Element& row, std::string_view key, float glow) {
    constexpr Colour LitLetters{0.09f, 0.07f, 0.04f, 1};
    for (const SceneObject* cap : row.Object().Children()) {
        auto* face = cap->Get<engine::Image>();
        auto* label = cap->InChildren<engine::Text>();
        if (!face || !label || label->GetText() != key) continue;
        face->SetSprite(Sprite(glow > 0.5f ? "orange" : "key")); // dark letters need the bright sprite
        label->SetColour(Lerp(Cream(), LitLetters, Smoothstep(glow)));
    }
}

// Rows of a list

engine::Image& VaelWorkshopKit::Label(UiParent parent, float x, float y, float width, float height,
                                      Tone colour) {
    engine::Image& plate = Sliced(parent, "Label", "chip", colour.value_or(LabelIdle()));
    Place(plate.GetElement(), x, y, width, height);
    Centre(plate.GetElement());
    return plate;
}

void VaelWorkshopKit::MarkLabel(engine::Image* plate, engine::Text* label, bool chosen, bool pointed) {
    if (plate) plate->SetColour(chosen ? Orange() : pointed ? LabelHover() : LabelIdle());
    if (label) label->SetColour(chosen ? Colour() : Cream());
}

void VaelWorkshopKit::Lift(Element* element, bool chosen, bool pointed) {
    if (!element) return;
    float now = element->Place().scale.x, target = chosen ? LiftChosen : pointed ? LiftPointed : 1;
    float next = now + Ease(LiftRate, Time::UnscaledDelta()) * (target - now);
    if (!Approximately(now, next)) element->SetScale(next);
}

Element& VaelWorkshopKit::LiftRect(UiParent parent, float x, float y, float width, float height) {
    if (Element* found = FindChild(parent, "Lift")) return *found;
    Element& element = Rect(parent, "Lift", x, y, width, height);
    Centre(element);
    return element;
}
