#include "world/dust/masks/CleanMaskTextures.h"
#include "engine/graphics/FrameContents.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/TextureArray.h"
#include <utility>

namespace {

constexpr int PageSize = VaelCleanMask::PageSize, PagesPerAxis = VaelCleanMask::PagesPerAxis;
constexpr int PagesPerLayer = 4;
constexpr int FirstLayers = 4, FirstFadeLayers = 4;

TextureInfo Layers(int size, int layers, TextureFormat format) {
    TextureInfo info;
    info.width = info.height = size;
    info.layers = layers;
    info.format = format;
    info.keep = !Graphics::Drawing(); // when drawing, the GPU has a copy, and a second one would be large
    return info;
}

/// Copies some cells of a page into a layer. The page's lower left corner is at (left, bottom) there.
template <class T>
void Write(TextureArray& texture, const std::array<T, PageSize * PageSize>& page, const CellRect& cells,
           int left, int bottom, int layer) {
    std::vector<T> texels;
    texels.reserve(size_t(cells.Width()) * cells.Height());
    for (int y = cells.y0; y <= cells.y1; y++) {
        const T* row = &page[y * PageSize + cells.x0];
        texels.insert(texels.end(), row, row + cells.Width());
    }
    texture.SetTexels(left + cells.x0, bottom + cells.y0, cells.Width(), cells.Height(),
                      std::span<const T>(texels), layer);
}

} // namespace

int CleanMaskTextures::Slots::Take() {
    if (free.empty()) return used++;
    int slot = free.back();
    free.pop_back();
    return slot;
}

void CleanMaskTextures::Release(Slots& slots, float& place) {
    if (place == 0) return;
    slots.free.push_back(int(place) - 1);
    place = 0;
    placesChanged = true;
}

bool CleanMaskTextures::Reserve(Slots& slots, float& place, TextureArray& texture, int perLayer) {
    if (place > 0) return true;
    int slot = slots.Take(), layer = slot / perLayer;
    if (layer >= texture.Layers() && !texture.Grow(layer + 1 + layer / 4)) {
        slots.free.push_back(slot);
        return false;
    }
    place = float(slot + 1);
    placesChanged = true;
    return true;
}

void CleanMaskTextures::Make(int pageLayers, int fadeLayers) {
    pages = std::make_shared<TextureArray>("Sparse remaining dust pages",
                                           Layers(2 * PageSize, pageLayers, TextureFormat::R8));
    fades = std::make_shared<TextureArray>("Dust transition origins and times",
                                           Layers(PageSize, fadeLayers, TextureFormat::RGBA8));
    TextureInfo info = Layers(PagesPerAxis, 1, TextureFormat::RG32F);
    info.filter = TextureFilter::Point;
    lookup = std::make_shared<Texture>("Dust page lookup", info);
}

void CleanMaskTextures::Update(const std::vector<Change>& changes) {
    if (changes.empty()) return;
    if (!pages) Make(FirstLayers, FirstFadeLayers);
    for (const Change& change : changes) {
        Place& place = places[change.key];
        if (!change.fades) Release(fadeSlots, place.fade);
        if (!change.dust) Release(pageSlots, place.slot);
        bool known = place.slot > 0;
        if (!change.dust || (known && change.cells.Empty())) continue;

        if (!Reserve(pageSlots, place.slot, *pages, PagesPerLayer)) continue;
        int slot = int(place.slot) - 1;
        Write(*pages, *change.dust, known ? change.cells : CellRect{0, 0, PageSize - 1, PageSize - 1},
              slot % 2 * PageSize, slot % PagesPerLayer / 2 * PageSize, slot / PagesPerLayer);
        // Only the changed cells are written: the rest of the layer holds zeros, this page's earlier fades,
        // or those of another page, which have ended.
        if (change.fades && !change.cells.Empty() && Reserve(fadeSlots, place.fade, *fades, 1))
            Write(*fades, *change.fades, change.cells, 0, 0, int(place.fade) - 1);
    }
    if (std::exchange(placesChanged, false))
        lookup->SetTexels(0, 0, PagesPerAxis, PagesPerAxis, std::span<const Place>(places));
    UploadTexture(pages);
    UploadTexture(fades);
    UploadTexture(lookup);
}

void CleanMaskTextures::Bind(ShaderValues& values, float fadeSeconds) const {
    if (!pages) return BindNone(values);
    values.Set("_CleanPages", std::shared_ptr<Texture>(pages));
    values.Set("_CleanPageLookup", lookup);
    values.Set("_CleanAnimation", std::shared_ptr<Texture>(fades));
    values.Set("_CleanAnimationDuration", fadeSeconds);
    values.Set("_CleanPageParams", Vec4(PagesPerAxis, VaelCleanMask::PageCells, PageSize, 0));
    values.Set("_Swept", 2);
}

void CleanMaskTextures::BindNone(ShaderValues& values) { values.Set("_Swept", 0); }

void CleanMaskTextures::Unbind(ShaderValues& values) {
    for (const char* texture : {"_CleanPages", "_CleanPageLookup", "_CleanAnimation"}) values.Remove(texture);
}

void CleanMaskTextures::BindEmpty(ShaderValues& values) {
    CleanMaskTextures none;
    none.Make(1, 1);
    none.Bind(values, 0);
    BindNone(values);
}
