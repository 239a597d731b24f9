#pragma once
#include "screens/mobile/TouchDrawer.h"

#include <array>

class VaelWalker;
namespace engine {
class Group;
struct FingerTouch;
} // namespace engine

/// The touch controls of the mobile edition: a stick that moves to where the left thumb comes down, buttons,
/// and turning the view with the right thumb. The rest of the game sees a gamepad. There is one object for
/// the whole program; none on a desktop.
class VaelTouchControls final : public Component {
    COMPONENT(VaelTouchControls);

public:
    static void Boot();
    /// Whether the controls for playing are on the screen.
    static bool Visible();
    static float OptionsOpenAmount(); ///< how far the drawer is out, 0 to 1
    /// How far the options hide the controls under the thumbs and much of the display, 0 to 1. Always 0
    /// unless the theme shows the options as a list.
    static float HiddenByOptions();
    /// Releases all controls. Call this when a touch has another effect, such as choosing a tool.
    static void ReleaseForOverlay();

    void Update();

protected:
    void OnCreated() override;
    void OnDestroyed() override;

private:
    /// What the controls are for; with `None` they are hidden.
    enum class Mode : uint8_t { None, Play, Map, Back, Count };

    void Build();
    void AddPlayButtons();
    void AddStick();
    void AddSmallButtons();
    TouchButton& Small(Mode mode, const char* word, TouchButton::Pad pad, TouchButton::Symbol icon, float& x);
    Element& Under(Mode which) { return *groups[size_t(which)]; }

    Mode Wanted() const;
    bool MayLatch() const;
    void Release();
    void FollowFingers();
    Vec2 FromCorner(Vec2 pixel) const;
    void MoveStick(const FingerTouch& touch);
    void NameButtons();
    void PlaceBack();
    void PlaceArrows();
    void Feed();

    Ref<VaelWalker> player;
    Ref<Element> area, stickBase, stickKnob;
    Ref<Group> thumbs; ///< the controls under the thumbs during play
    std::array<Ref<Element>, size_t(Mode::Count)> groups;
    std::vector<Ref<TouchButton>> buttons;
    std::vector<Ref<TouchButton>> named; ///< their labels change with what they do
    Ref<TouchButton> previousTool, nextTool, secondary, lower, higher, back, newGame;
    TouchDrawer drawer;
    Mode mode = Mode::None;
    bool held = false; ///< the first shift keeps the player in place
    int pad = 0, stickFinger = 0;
    Vec2 stickOrigin{0}, stick{0};
    int namedFor = -1, arrowsFor = -1;
    bool removing = false; ///< the labels say that structures are being taken down
};
