#pragma once
#include "Game.h"

#include "engine/graphics/ShaderValues.h"
#include "world/dust/masks/VaelCleanMask.h"
#include <memory>
#include <vector>

namespace engine {
class TextureArray;
}

/// A clean mask as the ground's shader reads it. Pages lie four to a layer, two by two, since a texture has
/// at most 2,048 layers: page `slot` is in layer slot / 4, `slot % 2` pages from the left and `slot % 4 / 2`
/// from the bottom. Pages that fade just now also have a layer of their own in a second, small array.
class CleanMaskTextures {
public:
    /// What became of a page since the last update.
    struct Change {
        int key;
        CellRect cells;                                 ///< of the page, changed
        const DustPage* dust = nullptr;                 ///< none: the page is gone
        const VaelCleanMask::FadePage* fades = nullptr; ///< none: nothing fades any more
    };
    void Update(const std::vector<Change>& changes);

    /// Gives a renderer its values: the pages, their look-up (for each page its slot and its fade layer,
    /// counted from 1; 0 is none), the fades, how long they take, and the numbers of pages, cells and texels
    /// along an edge.
    void Bind(ShaderValues& values, float fadeSeconds) const;
    /// The values of ground that nobody has cleaned.
    static void BindNone(ShaderValues& values);
    /// Lets go of a mask's textures, for ground that shows its dust in another way.
    static void Unbind(ShaderValues& values);
    /// The same for a material: with textures of the kinds that ground has once it is cleaned, since software
    /// drivers make a program for the kinds of its textures.
    static void BindEmpty(ShaderValues& values);

private:
    /// Hands out the lowest free numbers.
    struct Slots {
        std::vector<int> free;
        int used = 0;
        int Take();
    };
    struct Place {
        float slot = 0, fade = 0; ///< counted from 1
    };

    void Make(int pageLayers, int fadeLayers);
    void Release(Slots& slots, float& place);
    /// Finds a place for a page that has none. False when there is no room.
    bool Reserve(Slots& slots, float& place, TextureArray& texture, int perLayer);

    std::shared_ptr<TextureArray> pages, fades;
    std::shared_ptr<Texture> lookup;
    std::vector<Place> places = std::vector<Place>(VaelCleanMask::PageKeys);
    bool placesChanged = true; ///< since the last update
    Slots pageSlots, fadeSlots;
};
