#pragma once
#include "engine/text/TextLayout.h"
#include "engine/ui/Graphic.h"

#include <array>
#include <optional>

namespace engine {

/// A shadow or a glow: the letters drawn once more, beneath the text. Lengths are in tenths of an em.
struct TextShadow {
    Colour colour{0, 0, 0, 0.5f};
    Vec2 offset{0, -0.3f};
    float dilate = 0;   ///< how much fatter its strokes are on each side
    float softness = 0; ///< width of its soft edge
    bool operator==(const TextShadow&) const = default;
};

/// A line round the letters. `width` is in tenths of an em.
struct TextOutline {
    Colour colour{0, 0, 0, 1};
    float width = 0.2f;
    bool operator==(const TextOutline&) const = default;
};

/// Shows a text in its element's rectangle. In a small window, letters that would be too small to read are
/// enlarged as far as there is room. The text can be measured at once, even on an inactive object that was
/// never drawn.
class Text final : public Graphic {
    COMPONENT(Text, Graphic);

public:
    const std::string& GetText() const { return text; }
    void SetText(std::string_view value);
    /// Sets the text to `FillNumber(pattern, value)`.
    void SetNumber(std::string_view pattern, double value);

    const TextStyle& Style() const { return style; }
    void SetStyle(const TextStyle& value);
    void SetFont(std::shared_ptr<const Font> font) { Change(style.font, std::move(font)); }
    void SetSize(float size) { Change(style.size, size); }
    void SetBold(bool on) { Change(style.bold, on); }
    void SetAlignment(AlignX x, AlignY y) {
        Change(style.alignX, x);
        Change(style.alignY, y);
    }
    void SetCharacterSpacing(float hundredthsOfEm) { Change(style.characterSpacing, hundredthsOfEm); }
    void SetLineSpacing(float hundredthsOfEm) { Change(style.lineSpacing, hundredthsOfEm); }
    void SetWrap(bool on) { Change(style.wrap, on); }
    void SetOverflow(Overflow overflow) { Change(style.overflow, overflow); }
    /// Picks the largest size between the two at which the text fits; (0, 0) switches this off.
    void SetAutoSize(float smallest, float largest) {
        Change(style.smallest, smallest);
        Change(style.largest, largest);
    }
    void SetTags(bool on) { Change(style.tags, on); }

    void SetShadow(std::optional<TextShadow> value);
    void SetOutline(std::optional<TextOutline> value);
    /// Gives each letter these colours at its corners, multiplied with the text's own colour.
    void SetGradient(const Colour& topLeft, const Colour& topRight, const Colour& bottomLeft,
                     const Colour& bottomRight);
    void SetGradient(const Colour& top, const Colour& bottom) { SetGradient(top, top, bottom, bottom); }

    // Measuring, which works at once, even before the text is drawn
    /// The width is stored until something changes it, so this may be called in every frame.
    float PreferredWidth() const;
    /// The height that the text needs at the element's width, or at another one.
    float PreferredHeight() const { return PreferredHeight(Rect().width); }
    float PreferredHeight(float width) const { return MeasureText(text, Shown(), width).y; }
    /// The size of another text in this style.
    Vec2 PreferredSize(std::string_view other, float width = 1e9f) const {
        return MeasureText(other, Shown(), width);
    }

    /// The places of all letters in the element as it is now, measured from the top left corner of its
    /// rectangle.
    const TextLayout& Layout() const;

    /// Redraws the texts that were drawn while some of their letters weren't ready.
    static void RedrawIncomplete();

private:
    template <class T> void Change(T& field, T value) {
        if (field == value) return;
        field = std::move(value);
        Touch();
    }
    void Touch();
    TextStyle Shown() const; ///< the style, with the least readable size for this window
    void Fill(GraphicMesh& mesh) override;
    struct Layer;
    void AddLayer(GraphicMesh& mesh, const Layer& layer) const;
    Colour GradientAt(Vec2 share) const;

    std::string text;
    TextStyle style;
    std::optional<TextShadow> shadow;
    std::optional<TextOutline> outline;
    std::optional<std::array<Colour, 4>> gradient;

    mutable TextLayout layout;
    mutable Vec2 layoutBox{0};
    mutable float layoutLeast = 0;
    mutable uint64_t layoutRevision = 0;
    mutable bool laidOut = false;
    mutable float preferredWidth = 0, preferredLeast = 0;
    mutable uint64_t preferredRevision = Unmeasured; // `Font::Revision()` when the width was measured
    static constexpr uint64_t Unmeasured = ~0ull;
};

} // namespace engine
