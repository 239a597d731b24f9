#include "ui/key/VaelUiKey.h"
#include "engine/core/Log.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

namespace {

struct State {
    std::unordered_set<uint64_t> taken;       ///< saved elements that a build has taken over
    std::vector<std::function<void()>> edits; ///< restore changes made by hand, once their elements are built
    EventToken beforeDrawing;
};
State& Now() {
    static State state;
    return state;
}

bool IsNamed(const SceneObject& object, std::string_view name) {
    auto* tag = object.Get<VaelUiKey>();
    return tag ? tag->key == name : object.Name() == name;
}

SceneObject& NewElement(std::string_view name, UiParent parent) {
    SceneObject& object = Element::Create(std::string(name), parent.Get()).Object();
    object.Add<VaelUiKey>().key = name;
    return object;
}

} // namespace

// Making and finding elements

SceneObject& VaelUiKey::MakeElement(std::string_view name, UiParent parent) {
    SceneObject* saved = TakeSaved(parent, name);
    if (!saved) return NewElement(name, parent);
    auto& tag = *saved->Get<VaelUiKey>();
    tag.KeepEdits();
    tag.Strip();
    saved->SetActive(true);
    return *saved;
}

SceneObject& VaelUiKey::ChildObject(UiParent parent, std::string_view name) {
    for (SceneObject* child : parent.Get()->Children()) {
        if (!IsNamed(*child, name)) continue;
        if (!child->Get<VaelUiKey>()) child->Add<VaelUiKey>().key = name;
        return *child;
    }
    return NewElement(name, parent);
}

Element* VaelUiKey::Find(UiParent parent, std::string_view key, Claimed& claimed,
                         const std::function<bool(const SceneObject&)>& alsoKnown) {
    if (!parent) return nullptr;
    std::vector<SceneObject*> children = parent.Get()->Children();
    std::erase_if(children, [&](SceneObject* child) { return claimed.contains(child->Number()); });
    for (SceneObject* child : children) {
        auto* tag = child->Get<VaelUiKey>();
        if (!tag || tag->saved || tag->key != key) continue;
        claimed.insert(child->Number());
        return child->Get<Element>();
    }
    for (SceneObject* child : children) {
        if (child->Get<VaelUiKey>() || (child->Name() != key && !(alsoKnown && alsoKnown(*child)))) continue;
        child->Add<VaelUiKey>().key = key;
        claimed.insert(child->Number());
        return child->Get<Element>();
    }
    return nullptr;
}

bool VaelUiKey::Has(UiParent parent, std::string_view key) {
    if (!parent) return false;
    for (SceneObject* child : parent.Get()->Children()) {
        auto* tag = child->Get<VaelUiKey>();
        if (tag && tag->key == key) return true;
    }
    return false;
}

SceneObject* VaelUiKey::FindUi(UiParent owner, std::string_view path) {
    if (!owner) return nullptr;
    if (SceneObject* found = owner.Get()->Find(path)) return found;
    for (SceneObject* child : owner.Get()->Children()) {
        auto* tag = child->Get<VaelUiKey>();
        SceneObject* found = tag && tag->container ? child->Find(path) : nullptr;
        if (found) return found;
    }
    return nullptr;
}

// Saved elements

bool VaelUiKey::Unused(const SceneObject* element) {
    auto* tag = element ? element->Get<VaelUiKey>() : nullptr;
    return tag && tag->saved && !Now().taken.contains(element->Number());
}

SceneObject* VaelUiKey::TakeSavedChild(const SceneObject& parent, std::string_view name) {
    for (SceneObject* child : parent.Children()) {
        if (!Unused(child) || child->Get<VaelUiKey>()->container || !IsNamed(*child, name)) continue;
        Now().taken.insert(child->Number());
        return child;
    }
    return nullptr;
}

SceneObject* VaelUiKey::TakeSaved(UiParent parent, std::string_view name) {
    if (!parent) return nullptr;
    if (SceneObject* found = TakeSavedChild(*parent.Get(), name)) return found;
    for (SceneObject* child : parent.Get()->Children()) {
        auto* tag = child->Get<VaelUiKey>();
        SceneObject* found = tag && tag->container ? TakeSavedChild(*child, name) : nullptr;
        if (found) return found;
    }
    return nullptr;
}

void VaelUiKey::Capture() { saved = Read(); }

VaelUiKey::Look VaelUiKey::Read() const {
    Look look{.place = Object().Get<Element>()->Place()};
    if (auto* graphic = Object().Get<Graphic>()) look.colour = graphic->GetColour();
    if (auto* image = Object().Get<Image>()) {
        look.sprite = image->GetSprite();
        look.texture = image->GetTexture();
    }
    if (auto* text = Object().Get<Text>()) look.text = text->Style();
    return look;
}

/// Changes made by hand since the element was saved are applied again once the code has built it.
void VaelUiKey::KeepEdits() {
    Now().edits.push_back([tag = Ref<VaelUiKey>(this), was = *saved, edited = Read()] {
        if (tag) tag->PutBack(was, edited);
    });
    if (!Now().beforeDrawing) Now().beforeDrawing = Canvas::BeforeDrawing().Add(PutEditsBack);
}

void VaelUiKey::PutEditsBack() {
    auto edits = std::move(Now().edits);
    Canvas::BeforeDrawing().Remove(std::exchange(Now().beforeDrawing, {}));
    for (auto& edit : edits) {
        try {
            edit();
        } catch (const std::exception& error) {
            LogError("An interface element keeps its built-in look. {}", error.what());
        }
    }
}

void VaelUiKey::PutBack(const Look& was, const Look& edited) const {
    auto& element = *Object().Get<Element>();
    Element::Placement place = element.Place();
    const Element::Placement &from = was.place, &to = edited.place;
    if (from.lowAnchor != to.lowAnchor || from.highAnchor != to.highAnchor || from.pivot != to.pivot) {
        place.lowAnchor = to.lowAnchor;
        place.highAnchor = to.highAnchor;
        place.pivot = to.pivot;
    }
    if (from.position != to.position) place.position = to.position;
    if (from.size != to.size) place.size = to.size;
    if (from.scale != to.scale) place.scale = to.scale;
    if (from.turn != to.turn) place.turn = to.turn;
    element.SetPlace(place);

    auto* graphic = Object().Get<Graphic>();
    if (graphic && was.colour && edited.colour && *was.colour != *edited.colour)
        graphic->SetColour(*edited.colour);
    if (auto* image = Object().Get<Image>()) {
        if (edited.sprite && edited.sprite != was.sprite) image->SetSprite(edited.sprite);
        if (edited.texture && edited.texture != was.texture) image->SetTexture(edited.texture);
    }
    if (auto* text = Object().Get<Text>(); text && edited.text) {
        const TextStyle old = was.text.value_or(TextStyle()), &now = *edited.text;
        if (now.font && now.font != old.font) text->SetFont(now.font);
        if (now.size != old.size) text->SetSize(now.size);
        if (now.alignX != old.alignX || now.alignY != old.alignY) text->SetAlignment(now.alignX, now.alignY);
        if (now.characterSpacing != old.characterSpacing) text->SetCharacterSpacing(now.characterSpacing);
    }
}

/// Removes all components except the `Element` and this key. The last one goes first, because each was added
/// after those that it needs.
void VaelUiKey::Strip() {
    std::vector<Component*> parts = Object().Components();
    for (auto part = parts.rbegin(); part != parts.rend(); ++part) {
        if (*part != this && *part != Object().Get<Element>()) (*part)->DestroyNow();
    }
}

void VaelUiKey::ResetState() {
    Canvas::BeforeDrawing().Remove(Now().beforeDrawing);
    Now() = {};
}
