#pragma once
#include "screens/onboarding/paper/PagePrinter.h"

#include <string>
#include <vector>

/// Prints the field manual's pages into textures while the manual is open. Each is laid out in one frame and
/// printed in a later one. The open pages come first, then those nearest to them, so that a page is usually
/// ready before the player turns to it.
class VaelHowToPlayPages {
public:
    class Layout;
    /// The pages' size in units for layout.
    static constexpr float Width = 1024, Height = 1434;
    static constexpr int Cover = -1; ///< the page number of the front cover's outside

    explicit VaelHowToPlayPages(SceneObject& parent);

    /// Loads the manual's fonts and, on a worker, most of its pictures. Call this long before the manual is
    /// first opened.
    static void Prepare();

    /// Call this once a frame with the numbers of the open pages. Returns false if there was nothing to
    /// print.
    bool Step(int left, int right);
    /// Returns a page's latest print; null until the page is printed. While it waits to be printed again, for
    /// another language or device, this is the old print.
    std::shared_ptr<Texture> Get(int page) const;
    /// Deletes all prints.
    void Release();

    /// Lays out a page on a new sheet, with smaller letters if it would otherwise be too long.
    static Element& Set(SceneObject& paper, int page);

private:
    struct Print {
        std::shared_ptr<RenderTexture> texture;
        bool done = false; ///< whether the texture is up to date
    };
    Print& At(int page) { return prints[size_t(page - Cover)]; }
    int Next(int left, int right);
    void Finish();

    std::vector<Print> prints;
    PagePrinter printer;
    Ref<Element> sheet; ///< the page that is laid out but not printed yet
    int printing = Cover;
    std::string language;
    int device = -1;
};
