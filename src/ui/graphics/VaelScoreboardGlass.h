#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

/// A pane of glass with round corners, tinted from top to bottom, with a fine rim that is brightest at the
/// top. If frosted, it blurs the scene behind it.
class VaelScoreboardGlass final : public Graphic {
    COMPONENT(VaelScoreboardGlass, Graphic);

public:
    struct Tint {
        Colour top{0.031f, 0.065f, 0.105f, 0.56f}, bottom{0.031f, 0.065f, 0.105f, 0.4f},
            rim{0.78f, 0.85f, 0.94f, 0.34f};
        bool operator==(const Tint&) const = default;
    };
    void SetTint(const Tint& value);
    void SetRadius(float units);
    float Radius() const { return radius; }
    void SetFrosted(bool on);

private:
    void Fill(GraphicMesh& mesh) override;

    Tint tint;
    float radius = 14;
    bool frosted = false;
};
