#pragma once
#include "screens/onboarding/paper/PagePrinter.h"

#include <string>
#include <vector>

/// Prints the field manual's pages into textures while the manual is open, in one frame the type and in the
/// next the print: first what is to be seen, then the rest, so that they are there before somebody turns to
/// them.
class VaelHowToPlayPages {
public:
    class Layout;
    /// In these units pages are laid out.
    static constexpr float Width = 1024, Height = 1434;
    static constexpr int Cover = -1; ///< the number of the notebook's outside

    explicit VaelHowToPlayPages(SceneObject& parent);

    /// Has the pictures drawn on a worker, long before somebody opens the manual.
    static void Prepare();

    /// Once a frame, with the pages that lie open. False when there was nothing to print.
    bool Step(int left, int right);
    /// None until it is printed.
    std::shared_ptr<Texture> Get(int page) const;
    /// Forgets all prints.
    void Release();

    /// Sets a page in type, as large as it fits, on a piece of paper of the page's size.
    static Element& Set(SceneObject& paper, int page);

private:
    struct Print {
        std::shared_ptr<RenderTexture> texture;
        bool done = false;
    };
    Print& At(int page) { return prints[size_t(page - Cover)]; }
    int Next(int left, int right);
    void Finish();

    std::vector<Print> prints;
    PagePrinter printer;
    Ref<Element> sheet; ///< what is set, until all its letters are made
    int printing = Cover;
    std::string language;
    int device = -1;
};
