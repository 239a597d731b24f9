#pragma once
#include "screens/mobile/TouchDrawer.h"

#include <array>

class VaelWalker;
namespace engine {
class Group;
struct FingerTouch;
} // namespace engine

/// The touch controls of the mobile edition: a stick where the left thumb comes down, turning the view where
/// the right one does, and buttons. The rest of the game sees a pad. There is one for the whole program; none
/// on a desktop.
class VaelTouchControls final : public Component {
    COMPONENT(VaelTouchControls);

public:
    static void Boot();
    /// Whether the controls for playing are on the screen.
    static bool Visible();
    static float OptionsOpenAmount(); ///< how far the drawer is out, 0 to 1
    /// How far a theme's list of options hides the thumbs' controls and much of the display, 0 to 1.
    static float HiddenByOptions();
    /// Releases all controls, for example when something covers the game or the player takes another tool.
    static void ReleaseForOverlay();

    void Update();

protected:
    void OnCreated() override;
    void OnDestroyed() override;

private:
    /// What the controls are for; each mode has its own.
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
