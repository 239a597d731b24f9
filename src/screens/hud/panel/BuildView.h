#pragma once
#include "play/building/tool/VaelDepotBuilder.h"
#include "screens/hud/style/HudTag.h"

class VaelDustInventory;

/// Replaces the dust gauge while the player holds the building tool: a picture of what they are building, its
/// name, and below it what a press would do, or why it can't.
class BuildView {
public:
    void Build(UiParent parent);
    Element& GetElement() const { return *panel; }
    /// How far its texts may reach, in its own units; the name ends sooner.
    void SetRoom(float value);
    /// The same for the tool's own name, which is shown next to the belt.
    void SetRoomBesideBelt(float value) { besideBelt = value; }

    /// Call this every frame. False while there is nothing to build with.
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
