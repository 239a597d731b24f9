#pragma once
#include "engine/ui/Slider.h"
#include "play/player/look/VaelAstronautLook.h"
#include "ui/workshop/VaelWorkshopKit.h"
#include "ui/workshop/VaelWorkshopPop.h"

/// Where the player chooses their astronaut's eyes and colours. It fills a plate that its owner provides. All
/// bodies with the player's look show each change at once, and it is saved half a second after the last one.
/// The owner calls `Build` from its own `Build`, `Open` when the editor is shown, `Update` every frame, and
/// `Flush` when the editor is hidden or destroyed.
class VaelAstronautEditor {
public:
    static constexpr float Width = 680, Height = 846;

    void Build(VaelWorkshopKit& kit, Element& plate);
    void Open();
    void Update();
    void Flush(); ///< saves the last change now, if that hasn't happened yet

private:
    /// A picture or colour that can be chosen.
    struct Tile {
        Ref<Image> plate, focus; ///< `focus` is a ring, shown while gamepad or keys have selected the tile
        Ref<VaelWorkshopHover> hover;
        Ref<VaelWorkshopPop> pop;
        bool chosen = false, popped = false;
        void Animate();
    };
    struct Channel {
        Ref<Slider> slider;
        Ref<Element> knob;
        std::shared_ptr<Texture> track;
    };
    /// The controls of one colour. They store hue, saturation and brightness, because a grey has no hue of
    /// its own.
    struct ColourBay {
        Colour VaelAstronautLook::*colour;
        std::span<const Colour> presets;
        std::vector<Tile> swatches;
        std::array<Channel, 3> channels;
        Vec3 hsv{0, 1, 1};
    };

    Tile AddTile(VaelWorkshopKit& kit, UiParent parent, std::string_view name, Rect place,
                 std::function<void()> choose);
    void AddEyes(VaelWorkshopKit& kit, Element& plate);
    void AddColour(VaelWorkshopKit& kit, Element& plate, ColourBay& bay, std::string_view title, float y);
    void AddChannel(VaelWorkshopKit& kit, UiParent socket, ColourBay& bay, int index,
                    std::string_view caption);
    void Randomise();
    void Changed(bool newColours);
    void Refresh(bool newColours);
    void RefreshColour(ColourBay& bay, bool fromLook);

    VaelAstronautLook draft;
    double saveAt = -1; ///< unscaled time; −1: nothing to save
    std::vector<Tile> eyes;
    std::vector<Ref<Image>> eyePictures;
    Ref<Text> eyeName;
    ColourBay eyeColour{&VaelAstronautLook::eyeColor, VaelAstronautLook::EyePresets, {}, {}},
        suitColour{&VaelAstronautLook::suitColor, VaelAstronautLook::SuitPresets, {}, {}};
};
