#pragma once
#include "Game.h"
#include "engine/text/Font.h"
#include "services/text/VaelLoc.h"

/// The game's fonts, by purpose. Letters that a font lacks come from others, in the order that suits the
/// language. Main thread only.
class VaelFonts {
public:
    using Face = std::shared_ptr<Font>;
    static Face Text(); ///< the usual font of the interface
    static Face Bold();
    static Face Hand();                 ///< handwritten notes
    static Face Manual(), ManualBold(); ///< printed pages
    static Face WorkshopHead(), WorkshopText(), WorkshopCaps();
    static Face Legacy(); ///< one font for the language, with no others behind it; for small plain labels

    /// Throws if the fonts for the game's main texts are missing. The log names their files.
    static void Require();

    /// Queues a text's letters for drawing, so that they are ready before it appears.
    static void Warm(const Face& font, std::string_view text);

    /// Called by the translation service whenever it loads a language.
    static void UseLanguage(const VaelLoc::Language& language);
    static void ResetState();
};
