#pragma once
#include "screens/onboarding/paper/PagePrinter.h"

#include <string>
#include <vector>

/// Prints the field manual's pages into textures while the manual is open, laying out a page in one frame and
/// printing it in the next. Visible pages come first, then the rest, so that they are ready before somebody
/// turns to them.
class VaelHowToPlayPages {
public:
    class Layout;
    /// The pages' size in units for layout.
    static constexpr float Width = 1024, Height = 1434;
    static constexpr int Cover = -1; ///< the page number of the notebook's outside

    explicit VaelHowToPlayPages(SceneObject& parent);

    /// Draws the pictures on a worker, long before the manual is first opened.
    static void Prepare();

    /// Call this once a frame with the open pages. False if there was nothing to print.
    bool Step(int left, int right);
    /// None until it has been printed.
    std::shared_ptr<Texture> Get(int page) const;
    /// Deletes all prints.
    void Release();

    /// Lays out a page, as large as it fits, on a sheet of the page's size.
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
    Ref<Element> sheet; ///< the page being laid out, until all its letters are rendered
    int printing = Cover;
    std::string language;
    int device = -1;
};
