#pragma once
#include "engine/maths/Colour.h"
#include "screens/onboarding/manual/VaelHowToPlayPages.h"

#include <span>

/// What the field manual says. It speaks only of what is there; keys are named as they are bound, and prices
/// come from the catalogue.
class VaelHowToPlayContent {
public:
    using Layout = VaelHowToPlayPages::Layout;
    struct Page {
        int chapter = 0; ///< from 1; 0 for pages outside of them
        bool endpaper = false;
        void (*draw)(Layout&) = nullptr;
    };
    struct Chapter {
        const char* name; ///< English
        Colour colour;    ///< of its tab
        void (*left)(Layout&);
        void (*right)(Layout&);
    };

    static std::span<const Chapter> Chapters();
    /// Odd ones lie on the right. The first and the last are the insides of the covers.
    static const std::vector<Page>& Pages();
    static void DrawCover(Layout& page);
    static std::string Name(int chapter); ///< translated; empty for none
    static const Colour& ColourOf(int chapter);
    static int FirstPage(int chapter) { return chapter * 2; }
};
