#pragma once
#include "engine/ui/Image.h"
#include "screens/hud/graphics/VaelHudGlyph.h"

/// The pictures that a theme may provide for a round touch button instead of lines on a plate: a face, a glow
/// behind it, and icons.
class TouchButtonArt {
public:
    /// Does nothing if the theme has no face.
    void Build(Image& plate, bool primary);
    explicit operator bool() const { return face; }

    /// False if the theme has no such icon.
    bool SetIcon(VaelHudGlyph::Symbol symbol);
    void Show(bool held) const;

private:
    Ref<Image> face, glow, icon;
    bool primary = false;
};
