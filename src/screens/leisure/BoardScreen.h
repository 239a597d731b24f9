#pragma once
#include "play/leisure/board/VaelWhiteboard.h"
#include "ui/screen/Screen.h"
#include "ui/workshop/VaelWorkshopKit.h"

#include <array>

class WorldBoards;

/// Drawing on a whiteboard: the camera glides before it, a tray with markers lies below, and the pointer
/// draws. On the player's object.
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

    // What the tray and the keys do
    void SetTool(Tool wanted);
    void SetEraser(bool on); ///< or back to the tool before it
    void SelectMarker(int index);
    void SetWidth(int index);
    void Undo();
    void Redo();
    /// Asks first: only a second call soon after wipes the board.
    void RequestWipe();

    void LateUpdate();

private:
    /// What the player points with, and how.
    struct Pointer {
        Vec2 pixel{0};
        std::vector<Vec2> way; ///< up to there, of a mouse
        bool draws = false, erases = false;
        bool overTray = false;
        int wider = 0; ///< −1, 0 or 1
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
    void FinishLine(); ///< up to where the pointer was last
    void EndStroke();
    void Squeak();
    void ShowRing(Vec2 pixel, bool visible, bool erases);
    static BoardLine::Ink InkOf(int marker);
    BoardLine::Ink Ink() const { return InkOf(marker); }
    /// Of the pen now, in metres.
    float Radius(bool erases) const;

    std::vector<BoardInk::Point> Shape() const;
    void FinishShape();
    WorldBoards& Boards() const;

    Ref<VaelWhiteboard> board;
    int marker = 0, width = 1;
    Tool tool = Tool::Marker, toolBeforeEraser = Tool::Marker;
    double wipeArmedUntil = 0; ///< unscaled time
    float blend = 0;           ///< how far the camera has come to the board, 0 to 1
    Vec2 padPointer{0};        ///< pixels

    enum class Press { None, Draws, Erases } stroking = Press::None;
    Vec2 last{0}, along{0};  ///< where the pointer was, and where it went; none at a stroke's beginning
    double movedAt = 0;      ///< unscaled time
    BoardInk::Point written; ///< up to where the stroke is drawn
    float unheard = 0;       ///< metres drawn since the pen was heard
    struct {
        bool open = false;
        Tool kind = Tool::Line;
        Vec2 start{0}, end{0};
    } shape;

    std::array<Choice, Tools> tools;
    std::array<Choice, Markers> markers;
    std::array<Choice, Widths> widths;
    Ref<engine::Button> wipe;
    Ref<engine::Image> ring, pen; ///< the latter only with a pad
};
