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

/// Below what an element is made: a scene object, or anything that sits on one, as an `Element`, `Image` or
/// `Button`.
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

/// The name by which code finds an interface element that it built, to build the same screen again in place.
/// A screen may also be saved as part of a scene and touched up there: its code then takes those elements
/// over, and what was touched up by hand wins over what the code sets.
class VaelUiKey final : public Component {
    COMPONENT(VaelUiKey);

public:
    /// The elements that a build has handed out already, by object number.
    using Claimed = std::unordered_set<uint64_t>;

    /// A new element with these components, or the saved one of that name that nobody has taken yet.
    template <class... Parts> static SceneObject& Make(std::string_view name, UiParent parent) {
        SceneObject& object = MakeElement(name, parent);
        (object.GetOrAdd<Parts>(), ...);
        return object;
    }
    /// The part of the direct child of that name. Child and part are made when missing.
    template <class Part> static Part& Child(UiParent parent, std::string_view name) {
        return ChildObject(parent, name).GetOrAdd<Part>();
    }

    /// The first direct child of that name that this build hasn't had yet; a rebuild that asks in the same
    /// order gets the same elements. `alsoKnown` accepts older names. None when there is none.
    static Element* Find(UiParent parent, std::string_view key, Claimed& claimed,
                         const std::function<bool(const SceneObject&)>& alsoKnown = nullptr);
    static bool Has(UiParent parent, std::string_view key);
    /// By object name, or a path "a/b"; also within saved containers.
    static SceneObject* FindUi(UiParent owner, std::string_view path);

    std::string key;

    // Elements saved with a scene
    bool container = false; ///< groups others: they are looked for in it as well
    /// Notes how the element looks now, so that later changes by hand can be told from it.
    void Capture();
    /// Saved, and not taken by any build yet.
    static bool Unused(const SceneObject* element);

    static void ResetState();

private:
    /// What may be touched up by hand.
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
