#pragma once
#include "play/building/tool/VaelDepotBuilder.h"
#include "screens/hud/style/HudTag.h"

class VaelDustInventory;

/// Replaces the dust gauge while the player holds the building tool: a picture of what they are building, its
/// name, and below it what `VaelDepotBuilder::Says` returns.
class BuildView {
public:
    void Build(UiParent parent);
    Element& GetElement() const { return *panel; }
    /// Sets how far the line below the name may reach, in units from the view's left edge.
    void SetRoom(float value);
    /// Sets how far the tool's own name may reach while nothing is being built: the tool belt's slots are
    /// next to it then.
    void SetRoomBesideBelt(float value) { besideBelt = value; }

    /// Call this every frame. Returns whether the view is visible: only on foot, with the building tool in
    /// hand.
    bool Show(const VaelDustInventory& inventory);

    /// A line for the player, split into what matters now and the rest.
    struct Lines {
        std::string step, details;
        bool operator==(const Lines&) const = default;
    };
    static Lines Split(std::string_view line);
    /// The text in capitals, except for tags and the "m" after a number.
    static std::string Capitals(std::string_view text);

private:
    static constexpr float Width = 1034;
    using Tone = VaelDepotBuilder::Tone;
    void ShowLine(const VaelDepotBuilder::Line& line);
    void ShowTone(Tone tone);
    void LayOut();

    Ref<Element> panel;
    Ref<Image> picture;
    Ref<Text> name, details;
    HudTag step;
    std::string shownName, shownLine, shownPicture;
    std::optional<Tone> shownTone;
    double popAt = -10; ///< unscaled time
    float room = Width, besideBelt = Width, nameRoom = Width;
};
