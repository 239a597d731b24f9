#pragma once
#include "play/leisure/board/VaelWhiteboard.h"
#include "ui/screen/Screen.h"
#include "ui/workshop/VaelWorkshopKit.h"

#include <array>

class WorldBoards;

/// Lets the player draw on a whiteboard: the camera moves in front of it, and below is a tray with markers
/// and tools. On the player's object.
class BoardScreen final : public Screen {
    COMPONENT(BoardScreen, Screen);

public:
    enum class Tool { Marker, Line, Box, Circle, Eraser };
    static constexpr int Tools = 5, Markers = 8, Widths = 4;

    BoardScreen();
    void Draw(VaelWhiteboard& on);

    VaelWhiteboard* Board() const { return board; }
    int Marker() const { return marker; }
    Tool CurrentTool() const { return tool; }

    // Actions of the tray and the keys
    void SetTool(Tool wanted);
    void SetEraser(bool on); ///< off: back to the previous tool
    void SelectMarker(int index);
    void SetWidth(int index);
    void Undo();
    void Redo();
    /// Wipes the board only if called again soon afterwards; the first call asks for confirmation.
    void RequestWipe();

    void LateUpdate();

private:
    /// Where the player points, and what they do there.
    struct Pointer {
        Vec2 pixel{0};
        std::vector<Vec2> way; ///< pixels that the mouse has passed since the last frame
        bool draws = false, erases = false;
        bool overTray = false;
        int wider = 0; ///< change of the pen's width: −1, 0 or 1
    };
    struct Choice {
        Ref<engine::Image> plate, sign;
        Ref<VaelWorkshopHover> hover;
    };

    void OnOpened() override;
    void OnClosed() override;
    void Build() override;
    void Refresh() override;
    void Animate() override;
    void ReadKeys() override;
    bool Lasts() override { return board && board->World(); }

    void BuildTools(VaelWorkshopKit& kit, Element& tray);
    void BuildMarkers(VaelWorkshopKit& kit, Element& tray);
    void BuildWidths(VaelWorkshopKit& kit, Element& tray);
    static VaelWorkshopKit::Hints Hints();
    void MarkTray();

    void ReadToolKeys();
    Pointer ReadPointer();
    void Follow(const Pointer& pointer);
    void DrawTo(Vec2 place, float radius);
    void FinishLine(); ///< draws the line up to the pointer's last position
    void EndStroke();
    void Squeak();
    void ShowRing(Vec2 pixel, bool visible, bool erases);
    static BoardLine::Ink InkOf(int marker);
    BoardLine::Ink Ink() const { return InkOf(marker); }
    /// The current radius of the pen or the eraser, in metres.
    float Radius(bool erases) const;

    std::vector<BoardInk::Point> Shape() const;
    void FinishShape();
    WorldBoards& Boards() const;

    Ref<VaelWhiteboard> board;
    int marker = 0, width = 1;
    Tool tool = Tool::Marker, toolBeforeEraser = Tool::Marker;
    double wipeArmedUntil = 0; ///< unscaled time
    float blend = 0;           ///< how far the camera has moved to the board, 0 to 1
    Vec2 padPointer{0};        ///< pixels; follows mouse and finger, too
    bool thumbRests = false;   ///< the thumb that walked here is still down; it doesn't draw

    enum class Press { None, Draws, Erases } stroking = Press::None;
    /// The pointer's last position on the board, and the direction of its last movement, which is 0 at the
    /// start of a stroke.
    Vec2 last{0}, along{0};
    double movedAt = 0;      ///< unscaled time
    BoardInk::Point written; ///< the point up to which the stroke is drawn
    float unheard = 0;       ///< metres drawn since the last sound; a stroke begins with a sound
    struct {
        bool open = false;
        Tool kind = Tool::Line;
        Vec2 start{0}, end{0};
    } shape;

    std::array<Choice, Tools> tools;
    std::array<Choice, Markers> markers;
    std::array<Choice, Widths> widths;
    Ref<engine::Button> wipe;
    Ref<engine::Image> ring, pen; ///< `pen` is only shown with a gamepad
};
