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
/// Nothing has to be set or restored, because all other code asks which screens are open. `docs/screens.md`
/// shows how.
class Screen : public Component {
    COMPONENT(Screen);

public:
    void Open();
    void Close();
    bool IsOpen() const { return open && Running(); }

    /// The screen that was opened last; none if none is open.
    static Screen* Topmost();
    /// What all open screens take together. It lasts until the press that closed the last one has ended.
    static Share Taken();
    static bool TakesHands() { return Taken() >= Share::Hands; }
    static bool TakesAll() { return Taken() == Share::All; }
    /// The pixel at which the crew's chat appears next to the topmost screen; none if that hides the chat.
    static std::optional<Vec2> TalkPlace();
    /// Whether the press that opened or closed a screen is still held down: it must have no second effect.
    static bool PressUsed();

protected:
    // Set these in the constructor.
    Share takes = Share::All;
    /// The key that closes it, besides Escape; none for menus that aren't opened with that key.
    const VaelInput::Binding* closedBy = &VaelInput::Interact;
    float shade = 0.6f; ///< how far the game behind it is darkened; at 0 the pointer reaches what is below
    float fadeSeconds = 0.12f; ///< in and out
    bool coversWorld = false;  ///< hides the game completely, so the game's camera rests
    std::optional<Vec2> talk;  ///< position of the crew's chat on the stage, if it stays visible
    bool hidesBanner = false;  ///< hides the advert strip; all other screens make room for it
    int order = 0;             ///< of its canvas; 0: above all screens that are already open

    /// Creates the content of the stage. Called when the screen first opens, and again, in place, when the
    /// language, device, theme or window size changes.
    virtual void Build() {}
    /// Updates what the screen shows. Called after each press, and four times a second. Setters that change
    /// nothing cost nothing.
    virtual void Refresh() {}
    virtual void OnOpened() {} ///< before it is built
    virtual void OnClosed() {}
    virtual void Animate() {}             ///< every frame, also while fading out
    virtual void ReadKeys() {}            ///< for keys of its own; called only for the topmost screen
    virtual bool Back() { return false; } ///< called on Escape; true if it only went back a page
    virtual bool Lasts() { return true; } ///< false once the thing it is about is gone: then it closes

    /// A frame of 1920 × 1080 units in the middle of the window. It always fits.
    Element& Stage();
    /// The whole window, for anything that reaches beyond the frame.
    engine::Canvas& Root();
    /// Builds the screen again, when its content needs other parts than before.
    void Rebuild();

private:
    friend class Screens;
    void FitStage() const;

    Ref<engine::Canvas> root;
    Ref<Element> stage;
    Ref<Group> fade;
    Ref<SceneObject> selected; // the control selected last
    int builtFor = -1;         // the look it was built for
    double nextRefresh = 0;
    bool open = false;
};
