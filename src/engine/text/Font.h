#pragma once
#include "engine/text/FontFace.h"

namespace engine {

/// A font for texts: a face, and fallback fonts for the characters that the face lacks. Main thread only.
class Font {
public:
    /// Loads a font by its name in `assets/fonts.txt`, such as "Outfit Medium". Returns null if it is
    /// missing. Each call makes a new font without fallbacks, but the face of a name is read only once.
    static std::shared_ptr<Font> Load(std::string_view name);

    std::string name;
    const FontFace& Face() const { return *face; }

    static constexpr int DeepestFallback = 6; ///< how many levels of fallbacks are searched
    /// Searched in order for a character that the face lacks, each with its own fallbacks.
    const std::vector<std::shared_ptr<Font>>& Fallbacks() const { return fallbacks; }
    void SetFallbacks(std::vector<std::shared_ptr<Font>> fonts);

    /// Whether the font's own face has the character, regardless of fallbacks.
    bool Has(char32_t character) const { return face->GlyphOf(character) != 0; }
    /// Returns the first face that has the character: the font's own, or a fallback's. If none has it, the
    /// font's own.
    const FontFace& FaceFor(char32_t character) const;

    /// Queues the glyphs of these characters, so that they are drawn before they are needed. Returns the
    /// characters that the font's own face lacks.
    std::u32string Prepare(std::u32string_view characters) const;

    /// Increases whenever any font gets new fallbacks, because texts must then be laid out again.
    static uint64_t Revision();

private:
    const FontFace* Search(char32_t character, int depth) const;

    std::shared_ptr<const FontFace> face;
    std::vector<std::shared_ptr<Font>> fallbacks;
};

} // namespace engine
