#pragma once
#include "Game.h"
#include "engine/maths/Colour.h"
#include "engine/text/TextStyle.h"
#include "engine/ui/Element.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_set>

namespace engine {
class Texture;
struct Sprite;
} // namespace engine

/// An object that is passed to the toolkit, mostly as the parent of a new element: a scene object, or any
/// component on one, such as an `Element`, `Image` or `Button`.
class UiParent {
public:
    UiParent(std::nullptr_t) {}
    UiParent(SceneObject* object) : object(object) {}
    UiParent(SceneObject& object) : object(&object) {}
    UiParent(const Component& part) : object(&part.Object()) {}
    template <class T> UiParent(const Ref<T>& part) : UiParent(part.Get()) {}
    UiParent(const Component* part) : object(part ? &part->Object() : nullptr) {}

    SceneObject* Get() const { return object; }
    explicit operator bool() const { return object; }

private:
    SceneObject* object = nullptr;
};

/// The name by which code finds an interface element that it built, so that it can build the same screen
/// again in place. An element can also be saved: `Capture` records how the code built it, and then it may be
/// changed by hand. The next build takes it over, and those changes win over what the code sets. The game
/// doesn't use this yet.
class VaelUiKey final : public Component {
    COMPONENT(VaelUiKey);

public:
    /// The elements that a build has already handed out, by object number.
    using Claimed = std::unordered_set<uint64_t>;

    /// A new element with these components, or the saved one with that name, if no build has used it yet.
    template <class... Parts> static SceneObject& Make(std::string_view name, UiParent parent) {
        SceneObject& object = MakeElement(name, parent);
        (object.GetOrAdd<Parts>(), ...);
        return object;
    }
    /// The component `Part` of the direct child with that name. Creates child and component if they are
    /// missing.
    template <class Part> static Part& Child(UiParent parent, std::string_view name) {
        return ChildObject(parent, name).GetOrAdd<Part>();
    }

    /// Returns the first direct child with that key that is neither in `claimed` nor saved, and adds it to
    /// `claimed`: a rebuild that asks in the same order gets the same elements. Children without a key are
    /// found by their object name, or if `alsoKnown` accepts them. Returns null if there is no such child.
    static Element* Find(UiParent parent, std::string_view key, Claimed& claimed,
                         const std::function<bool(const SceneObject&)>& alsoKnown = nullptr);
    static bool Has(UiParent parent, std::string_view key);
    /// Finds an element by object name, or by a path "a/b"; also looks inside children marked as `container`.
    static SceneObject* FindUi(UiParent owner, std::string_view path);

    std::string key;

    // Saved elements
    bool container = false; ///< groups other elements: `Make` and `FindUi` also search inside it
    /// Records how the element looks now, so that later changes by hand can be recognised.
    void Capture();
    /// Whether the element was saved, and no build has used it yet.
    static bool Unused(const SceneObject* element);

    static void ResetState();

private:
    /// The properties that can be changed by hand.
    struct Look {
        Element::Placement place;
        std::optional<Colour> colour;
        std::shared_ptr<const Sprite> sprite;
        std::shared_ptr<Texture> texture;
        std::optional<TextStyle> text;
    };
    std::optional<Look> saved;

    static SceneObject& MakeElement(std::string_view name, UiParent parent);
    static SceneObject& ChildObject(UiParent parent, std::string_view name);
    static SceneObject* TakeSaved(UiParent parent, std::string_view name);
    static SceneObject* TakeSavedChild(const SceneObject& parent, std::string_view name);
    static void PutEditsBack();
    Look Read() const;
    void PutBack(const Look& was, const Look& edited) const;
    void KeepEdits();
    void Strip();
};
