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

/// The crew's chat at the lower left: Enter opens a line to type, and what is said stays for a while. One for
/// the whole program. Each line is also spoken aloud.
class VaelTalk final : public Component {
    COMPONENT(VaelTalk);

public:
    /// Makes it once.
    static void Create();
    /// The player may write now: no screen is open, and they see what they type.
    static bool CanTalk();
    /// Tells the crew a line of this player; nothing comes of it when they are too quick or it is blank.
    static void Say(std::string_view line);
    /// Lists a line. The name may have no tags of its own.
    static void Heard(std::string_view name, std::string_view line);

    void LateUpdate();

    bool Typing() const { return typing; }
    const std::string& Typed() const { return text; }
    /// What it shows now, the newest first, with the tags of its names.
    std::vector<std::string> Lines() const;

protected:
    void OnDisabled() override { CloseInput(); }

private:
    struct Said {
        std::string words; ///< with the name
        double at;         ///< unscaled time
    };
    /// A text with its height, which is measured only when it changes.
    struct Row {
        Ref<Text> text;
        float height = 0;
        Vec2 screen{0};
        void Show(std::string_view words);
        /// Puts it there and gives the place above it.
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
    /// Above the dust in the display, while that is to be seen.
    Vec2 Foot();

    std::deque<Said> history;     ///< the oldest first
    std::deque<std::string> sent; ///< own lines, to send them again
    double lastSaid = -10;        ///< unscaled time

    bool typing = false;
    std::string text, draft; ///< `draft` was typed before the player looked for an earlier line
    int recalled = -1;       ///< in `sent`

    Ref<VaelWorld> world; ///< whose crew it hears
    Ref<Canvas> canvas;
    Ref<Image> rule;
    Ref<VaelHudPanel> plate; ///< behind all lines
    Row input;
    std::vector<Row> rows; ///< the lowest first
    Ref<Element> gauge;
    Ref<VaelHudNotice> notice;
    double nextSearch = 0; ///< for both
};
