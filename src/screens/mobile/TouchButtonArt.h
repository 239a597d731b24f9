#pragma once
#include "engine/ui/Image.h"
#include "screens/hud/graphics/VaelHudGlyph.h"

/// The pictures that a theme may provide for a round touch button: a face, a glow behind it, and icons.
/// Without them, the button is a plain disc with a rim and a symbol.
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
