#pragma once
#include "engine/text/FontFace.h"

namespace engine {

/// What texts are set in: a face, and the fonts that stand in for characters which it lacks. Main thread
/// only.
class Font {
public:
    /// By the name of the typeface and weight, as "Outfit Medium"; `assets/fonts.txt` lists them. None when
    /// it isn't there. Each call makes a font with its own stand-ins; the face behind it is read once.
    static std::shared_ptr<Font> Load(std::string_view name);

    std::string name;
    const FontFace& Face() const { return *face; }

    static constexpr int DeepestFallback = 6; ///< how many stand-ins of stand-ins are asked
    /// Asked in order for a missing character, each with its own stand-ins.
    const std::vector<std::shared_ptr<Font>>& Fallbacks() const { return fallbacks; }
    void SetFallbacks(std::vector<std::shared_ptr<Font>> fonts);

    /// Whether this face itself has it.
    bool Has(char32_t character) const { return face->GlyphOf(character) != 0; }
    /// The face that shows a character, this one or a stand-in's; this one when none has it.
    const FontFace& FaceFor(char32_t character) const;

    /// Draws the glyphs of these characters ahead of their first use, and returns those that this face lacks.
    std::u32string Prepare(std::u32string_view characters) const;

    /// Rises whenever some font got other stand-ins, so that texts are laid out again.
    static uint64_t Revision();

private:
    const FontFace* Search(char32_t character, int depth) const;

    std::shared_ptr<const FontFace> face;
    std::vector<std::shared_ptr<Font>> fallbacks;
};

} // namespace engine
