#pragma once
#include "play/building/tool/VaelDepotBuilder.h"
#include "screens/hud/style/HudTag.h"

class VaelDustInventory;

/// Takes the place of the dust that a player carries while they hold the building tool: a picture of what
/// they build, its name, and below it what their press would do or why it can't.
class BuildView {
public:
    void Build(UiParent parent);
    Element& GetElement() const { return *panel; }
    /// How far what it says may reach, in its own units; the name ends sooner.
    void SetRoom(float value);
    /// The same for the tool's own name, beside which the belt is shown.
    void SetRoomBesideBelt(float value) { besideBelt = value; }

    /// Each frame. False while there is nothing to build with.
    bool Show(const VaelDustInventory& inventory);

    /// The player's line in two: what counts now, and the rest.
    struct Lines {
        std::string step, details;
        bool operator==(const Lines&) const = default;
    };
    static Lines Split(std::string_view line);
    /// In capitals, but for tags and for the metres behind a number.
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
