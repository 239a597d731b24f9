#pragma once
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/key/VaelUiKey.h"

/// A word in capitals on a coloured plate whose width fits the word.
struct HudTag {
    static HudTag Add(UiParent parent, std::string_view name, float height, const Colour& colour);
    /// Shows a word. The tag's left end stays where it is.
    void Set(std::string_view word, float widest = 1e9f);

    Element& GetElement() const { return plate->GetElement(); }

    Ref<Image> plate;
    Ref<Text> word;
};
