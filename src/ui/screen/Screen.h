#pragma once
#include "engine/ui/Canvas.h"
#include "engine/ui/Group.h"
#include "services/input/VaelInput.h"

#include <optional>

/// What a screen takes from the player while it is open.
enum class Share : uint8_t {
    Nothing,
    Hands, ///< the player walks and looks about, but uses neither tools nor things
    All    ///< the player stands, the cursor is free and the display is hidden
};

/// Something that is open for a while over the game, from a menu to placing a wall: it is drawn, it has the
/// keys, and Escape closes it. It sits on any object and ends with it. Override what it needs; nobody sets or
/// restores anything, since all others ask which screens are open. `docs/screens.md` shows how.
class Screen : public Component {
    COMPONENT(Screen);

public:
    void Open();
    void Close();
    bool IsOpen() const { return open && Running(); }

    /// The one that was opened last; none when none is open.
    static Screen* Topmost();
    /// What the open ones take together. It holds until the press that closed the last one has ended.
    static Share Taken();
    static bool TakesHands() { return Taken() >= Share::Hands; }
    static bool TakesAll() { return Taken() == Share::All; }
    /// The pixel where the crew's chat stands beside the open one; none while it hides the chat.
    static std::optional<Vec2> TalkPlace();
    /// The press that opened or closed one is still held down: it must have no second effect.
    static bool PressUsed();

protected:
    // Set these in the constructor.
    Share takes = Share::All;
    /// Closes it, besides Escape; none for menus that nobody opened with it.
    const VaelInput::Binding* closedBy = &VaelInput::Interact;
    float shade = 0.6f; ///< how far the game behind it is darkened; 0: the pointer reaches what lies below
    float fadeSeconds = 0.12f; ///< in and out
    bool coversWorld = false;  ///< nothing of the game is seen behind it: its camera rests
    std::optional<Vec2> talk;  ///< the place of the crew's chat on its stage, if that stays in view
    bool hidesBanner = false;  ///< it puts the advert strip away; all others make room for it
    int order = 0;             ///< of its canvas; 0: above the screens that are open already

    /// Makes what is on the stage. It runs at the first opening, and again, in place, for another language,
    /// device, theme or window size.
    virtual void Build() {}
    /// Brings up to date what it shows: after each press, and four times a second. Setters that change
    /// nothing cost nothing.
    virtual void Refresh() {}
    virtual void OnOpened() {} ///< before it is built
    virtual void OnClosed() {}
    virtual void Animate() {}             ///< every frame, also while it fades away
    virtual void ReadKeys() {}            ///< keys of its own; only while it is the topmost
    virtual bool Back() { return false; } ///< Escape: true when it only went a page back
    virtual bool Lasts() { return true; } ///< false once what it is about has gone: it closes

    /// Its frame of 1920 × 1080 units in the middle of the window, which always fits.
    Element& Stage();
    /// The whole window, for what goes beyond the frame.
    engine::Canvas& Root();
    /// Builds it again, when what it shows has other parts than before.
    void Rebuild();

private:
    friend class Screens;
    void FitStage() const;

    Ref<engine::Canvas> root;
    Ref<Element> stage;
    Ref<Group> fade;
    Ref<SceneObject> selected; // last
    int builtFor = -1;         // the look that it was built for
    double nextRefresh = 0;
    bool open = false;
};
