#pragma once
#include "engine/maths/Colour.h"
#include "screens/onboarding/manual/VaelHowToPlayPages.h"

#include <span>

/// The text of the field manual. It only describes what exists; most keys are named by their bindings, and
/// prices come from the catalogues.
class VaelHowToPlayContent {
public:
    using Layout = VaelHowToPlayPages::Layout;
    struct Page {
        int chapter = 0; ///< from 1; 0 for pages outside of chapters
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
    /// Pages with odd numbers are on the right. The first and the last page are the insides of the covers.
    static const std::vector<Page>& Pages();
    static void DrawCover(Layout& page);
    static std::string Name(int chapter); ///< translated; empty if there is no such chapter
    static const Colour& ColourOf(int chapter);
    static int FirstPage(int chapter) { return chapter * 2; }
};
