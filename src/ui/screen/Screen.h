#pragma once
#include "engine/ui/Canvas.h"
#include "engine/ui/Group.h"
#include "services/input/VaelInput.h"

#include <optional>

/// What a screen takes from the player while it is open.
enum class Share : uint8_t {
    Nothing,
    Hands, ///< the player can walk and look around, but can't use tools or things
    All    ///< the player stands still, the cursor is free and the display is hidden
};

/// Something that is open for a while over the game, from a menu to placing a wall: it is drawn, it gets the
/// keys, and Escape closes it. It is a component on any object and ends with it. Override what you need.
/// It needn't stop the player or hide the display itself, because other code asks which screens are open.
/// `docs/screens.md` shows how to write one.
class Screen : public Component {
    COMPONENT(Screen);

public:
    void Open();
    void Close();
    bool IsOpen() const { return open && Running(); }

    /// Of the open screens, the one that was opened last; null if none is open.
    static Screen* Topmost();
    /// The most that any open screen takes from the player. After a screen has closed, the answer stays the
    /// same until the press that closed it has ended.
    static Share Taken();
    static bool TakesHands() { return Taken() >= Share::Hands; }
    static bool TakesAll() { return Taken() == Share::All; }
    /// The pixel from which the crew's chat grows upwards over the topmost screen; none if no screen is open,
    /// or if the topmost one has no `talk`.
    static std::optional<Vec2> TalkPlace();
    /// Whether the press that last opened or closed a screen is still going on. It must have no second
    /// effect.
    static bool PressUsed();

protected:
    // Set these in the constructor.
    Share takes = Share::All;
    /// The key that closes it, besides Escape; null if there is none.
    const VaelInput::Binding* closedBy = &VaelInput::Interact;
    float shade = 0.6f; ///< how dark the game gets, 0 to 1; above 0, the pointer can't reach what is below
    float fadeSeconds = 0.12f; ///< for fading in, and for fading out
    bool coversWorld = false;  ///< hides the game completely, so the game's camera rests
    std::optional<Vec2> talk;  ///< where the crew's chat is on the stage; none: it hides with the display
    bool hidesBanner = false;  ///< hides the advert strip; all other screens make room for it
    int order = 0;             ///< drawing order of its canvas; 0: above all screens that are already open

    /// Creates the content of the stage. Called when the screen first opens, and again, in place, when the
    /// language, device, theme or window size changes.
    virtual void Build() {}
    /// Updates what the screen shows. Called after each press, and four times per second. Setters that change
    /// nothing cost nothing.
    virtual void Refresh() {}
    virtual void OnOpened() {} ///< called before `Build`
    virtual void OnClosed() {}
    virtual void Animate() {}             ///< called every frame, also while fading out
    virtual void ReadKeys() {}            ///< reads keys of its own; called only for the topmost screen
    virtual bool Back() { return false; } ///< called on Escape; if it returns false, the screen closes
    virtual bool Lasts() { return true; } ///< false closes the screen, for example once its machine is gone

    /// A frame of 1920 × 1080 units in the middle of the window, below the advert strip if there is one. It
    /// shrinks to fit into windows of other shapes.
    Element& Stage();
    /// The whole window, for anything that reaches beyond the frame.
    engine::Canvas& Root();
    /// Builds the screen again. Call this when its content needs other parts than before.
    void Rebuild();

private:
    friend class Screens;
    void FitStage() const;

    Ref<engine::Canvas> root;
    Ref<Element> stage;
    Ref<Group> fade;
    Ref<SceneObject> selected; // the control selected last
    int builtFor = -1;         // `Screens::Look` when it was last built
    double nextRefresh = 0;
    bool open = false;
};
