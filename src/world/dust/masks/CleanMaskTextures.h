#pragma once
#include "Game.h"

#include "engine/graphics/ShaderValues.h"
#include "world/dust/masks/VaelCleanMask.h"
#include <memory>
#include <vector>

namespace engine {
class TextureArray;
}

/// The textures from which the ground's shader reads a clean mask. A texture has at most 2,048 layers, so
/// four pages share one, two by two: page `slot` is in layer slot / 4, `slot % 2` pages from the left and
/// `slot % 4 / 2` from the bottom. A page in which cells are fading also has a layer in a second, small
/// array.
class CleanMaskTextures {
public:
    /// What has changed in one page since the last update.
    struct Change {
        int key;
        CellRect cells;                                 ///< the changed cells, within the page
        const DustPage* dust = nullptr;                 ///< null if the page was removed
        const VaelCleanMask::FadePage* fades = nullptr; ///< null if no cell is fading
    };
    void Update(const std::vector<Change>& changes);

    /// Passes the mask to a renderer's shader. The look-up texture holds each page's slot and fade layer,
    /// counted from 1; 0 is none.
    void Bind(ShaderValues& values, float fadeSeconds) const;
    /// Sets the values for ground that nobody has cleaned.
    static void BindNone(ShaderValues& values);
    /// Removes a mask's textures from the values, for ground that shows its coarse picture instead.
    static void Unbind(ShaderValues& values);
    /// Sets the values for uncleaned ground on a material, with empty textures of the kinds that cleaned
    /// ground has: software drivers compile a shader again for each new combination of texture kinds.
    static void BindEmpty(ShaderValues& values);

private:
    /// Hands out places in a texture, numbered from 0; those that were given back come first.
    struct Slots {
        std::vector<int> free;
        int used = 0;
        int Take();
    };
    struct Place {
        float slot = 0, fade = 0; ///< both counted from 1; 0 is none
    };

    void Make(int pageLayers, int fadeLayers);
    void Release(Slots& slots, float& place);
    /// Sets `place` to a free place in the texture, counted from 1, if it is still 0, and enlarges the
    /// texture if necessary. Returns false if the texture can't grow any more.
    bool Reserve(Slots& slots, float& place, TextureArray& texture, int perLayer);

    std::shared_ptr<TextureArray> pages, fades;
    std::shared_ptr<Texture> lookup;
    std::vector<Place> places = std::vector<Place>(VaelCleanMask::PageKeys);
    bool placesChanged = true; ///< since the last update
    Slots pageSlots, fadeSlots;
};
