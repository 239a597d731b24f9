#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

#include <deque>
#include <string>
#include <string_view>
#include <vector>

struct CrewSender;
class VaelHudNotice;
class VaelHudPanel;
class VaelWorld;
namespace engine {
class Canvas;
class Element;
class Image;
class Text;
} // namespace engine

/// The crew's chat at the lower left: Enter opens a line to type in, and messages stay for a while. There is
/// one for the whole program. Messages are also spoken aloud (`VaelSpeech`).
class VaelTalk final : public Component {
    COMPONENT(VaelTalk);

public:
    /// Creates the chat; further calls do nothing.
    static void Create();
    /// Whether the player may write now: not in a menu, for example, or while the display is hidden.
    static bool CanTalk();
    /// Sends a line of this player to the crew; ignored if it is blank, or too soon after the last one.
    static void Say(std::string_view line);
    /// Adds a player's line to the messages on the screen. The name must not contain formatting tags.
    static void Heard(std::string_view name, std::string_view line);

    void LateUpdate();

    bool Typing() const { return typing; }
    const std::string& Typed() const { return text; }
    /// The lines on the screen, newest first, with the formatting tags of their names.
    std::vector<std::string> Lines() const;

protected:
    void OnDisabled() override { CloseInput(); }

private:
    struct Said {
        std::string words; ///< with the player's name
        double at;         ///< when it appeared, in unscaled time
    };
    /// A text and its height, which is measured only when the text or the window's size changes.
    struct Row {
        Ref<Text> text;
        float height = 0;
        Vec2 screen{0};
        void Show(std::string_view words);
        /// Places the row's lower left corner at `at`, and returns the height of its upper edge.
        float Stand(Vec2 at) const;
    };

    void ListenToWorld();
    void HearCrewmate(const CrewSender& from, std::string_view line);

    void ReadKeys();
    void OpenInput();
    void CloseInput();
    void Type(char32_t character);
    void Recall(int step);

    void ShowLines();
    size_t ShownCount() const;
    void ShowInput(Vec2 at);
    Row AddRow(const char* name, float size) const;
    /// Where the lowest line is: above the display's dust gauge, unless that is hidden or a screen has
    /// another place for the chat.
    Vec2 Foot();

    std::deque<Said> history;     ///< oldest first
    std::deque<std::string> sent; ///< this player's own lines, to send them again
    double lastSaid = -10;        ///< unscaled time

    bool typing = false;
    std::string text, draft; ///< `draft` is what the player had typed before going back to an earlier line
    int recalled = -1;       ///< index in `sent` of the line that is shown again; −1 for none

    Ref<VaelWorld> world; ///< the world whose crew it listens to
    Ref<Canvas> canvas;
    Ref<Image> rule;
    Ref<VaelHudPanel> plate; ///< behind all lines
    Row input;
    std::vector<Row> rows; ///< lowest first
    Ref<Element> gauge;
    Ref<VaelHudNotice> notice;
    double nextSearch = 0; ///< when to look for `gauge` and `notice` again, in unscaled time
};
