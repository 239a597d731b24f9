#pragma once
#include "screens/mobile/TouchDrawer.h"

#include <array>

class VaelWalker;
namespace engine {
class Group;
struct FingerTouch;
} // namespace engine

/// The controls under the player's fingers in the mobile edition: a stick where the left thumb comes down,
/// the view where the right one does, and buttons. The rest of the game sees a pad. One for the whole
/// program; on a desktop there is none.
class VaelTouchControls final : public Component {
    COMPONENT(VaelTouchControls);

public:
    static void Boot();
    /// The controls of play are on the screen.
    static bool Visible();
    static float OptionsOpenAmount(); ///< how far the drawer is out, 0 to 1
    /// A theme's list of options takes the place of what is under the thumbs, and of much of the display: 0,
    /// not at all, to 1.
    static float HiddenByOptions();
    /// Lets go of everything, as when something covers the game or the player takes another tool.
    static void ReleaseForOverlay();

    void Update();

protected:
    void OnCreated() override;
    void OnDestroyed() override;

private:
    /// What the controls are for; each has its own.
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
    Ref<Group> thumbs; ///< what is under them in play
    std::array<Ref<Element>, size_t(Mode::Count)> groups;
    std::vector<Ref<TouchButton>> buttons;
    std::vector<Ref<TouchButton>> named; ///< after what they do now
    Ref<TouchButton> previousTool, nextTool, secondary, lower, higher, back, newGame;
    TouchDrawer drawer;
    Mode mode = Mode::None;
    bool held = false; ///< the first shift holds the player
    int pad = 0, stickFinger = 0;
    Vec2 stickOrigin{0}, stick{0};
    int namedFor = -1, arrowsFor = -1;
    bool removing = false; ///< named for taking structures down
};
