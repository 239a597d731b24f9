#pragma once
#include "engine/ui/Image.h"
#include "screens/hud/graphics/VaelHudGlyph.h"

/// What a theme may paint a round touch button with, in place of lines on a plate: a face, a glow behind it,
/// and icons.
class TouchButtonArt {
public:
    /// Does nothing when the theme has no face.
    void Build(Image& plate, bool primary);
    explicit operator bool() const { return face; }

    /// False when the theme has no such icon.
    bool SetIcon(VaelHudGlyph::Symbol symbol);
    void Show(bool held) const;

private:
    Ref<Image> face, glow, icon;
    bool primary = false;
};
