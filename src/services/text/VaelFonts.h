#pragma once
#include "Game.h"
#include "engine/text/Font.h"
#include "services/text/VaelLoc.h"

/// The game's fonts, by purpose. Letters that a font lacks come from others, in the order that suits the
/// language. Main thread only.
class VaelFonts {
public:
    using Face = std::shared_ptr<Font>;
    static Face Text(); ///< all plain texts, and the display over the game
    static Face Bold();
    static Face Hand();                 ///< handwritten notes
    static Face Manual(), ManualBold(); ///< printed pages
    static Face WorkshopHead(), WorkshopText(), WorkshopCaps();
    static Face Legacy(); ///< a single face for the language, for small plain labels

    /// Throws if there are no letters for the game's own texts; the log names the files.
    static void Require();

    /// Draws a text's letters before it is first shown.
    static void Warm(const Face& font, std::string_view text);

    /// Called by the translation service whenever it loads a language.
    static void UseLanguage(const VaelLoc::Language& language);
    static void ResetState();
};
