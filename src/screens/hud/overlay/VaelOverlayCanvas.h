#pragma once
#include "Game.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

#include <functional>
#include <optional>
#include <string_view>

/// A canvas above all in-game screens, made when first needed and kept from scene to scene. It shows the aim
/// ring in the middle of the picture, and labels that other code adds. Its units are pixels; on screens with
/// more than 1080 rows they grow, so that nothing becomes tiny.
class VaelOverlayCanvas final : public Component {
    COMPONENT(VaelOverlayCanvas);

public:
    /// The colour in which the aim ring should be drawn now; none if it isn't needed.
    using CrosshairSource = std::function<std::optional<Colour>()>;

    static VaelOverlayCanvas& Ensure();
    static Element& Root();

    /// Each owner has one source; adding another replaces it. If several owners need the ring, the source
    /// that was added last sets its colour.
    static void AddCrosshair(Component& owner, CrosshairSource source);
    static void RemoveCrosshair(const Component& owner);

    /// Makes a hidden text at `anchor`, a point of the screen between (0, 0) at the lower left and (1, 1).
    /// The caller fills, shows and destroys the text.
    static Text& Label(std::string_view name, Vec2 anchor, Vec2 pivot, Vec2 size, float fontSize,
                       const Colour& colour);

    static void ResetState();
    void LateUpdate();

private:
    void Build();
    void FitScreen();

    Ref<Image> ring;
};
