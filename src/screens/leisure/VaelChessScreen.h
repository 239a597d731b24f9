#pragma once
#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "play/leisure/chess/VaelChessTable.h"
#include "ui/screen/Screen.h"
#include "ui/workshop/VaelWorkshopKit.h"

#include <vector>

/// The screen at a chess table: the pointer moves the pieces, a plate says whose turn it is, and the squares
/// show possible moves. It opens when the player sits down, and frees their seat when it closes. On the
/// player's object.
class VaelChessScreen final : public Screen {
    COMPONENT(VaelChessScreen, Screen);

public:
    VaelChessScreen();

private:
    struct Side {
        Ref<engine::Image> plate, colour;
        Ref<Text> name;
    };
    struct Status {
        std::string text;
        Colour colour;
        int marked = 0; ///< whose name is lit: 1 for the player's, −1 for the opponent's
    };

    void OnStart() override;
    void OnClosed() override;
    void Build() override;
    void Refresh() override;
    void Animate() override { ShowMarks(); }
    void ReadKeys() override;
    bool Lasts() override { return table && table->LocalColour() != 0; }

    void Sit(VaelLoungeSpot& spot);
    Side AddSide(VaelWorkshopKit& kit, Element& plate, std::string_view name, float x, bool right);
    void StepByCross(const Camera& eyes);
    void Click(int square);
    void Deselect() {
        selected = -1;
        targets.clear();
    }
    bool MayRestart() const; ///< against the computer, or once the game is over
    VaelWorkshopKit::Hints Keys();
    std::string Opponent() const;
    Status Now() const;
    void ShowMarks();
    void Mark(int square, const Colour& colour, float size = 1, bool dot = false);

    Ref<VaelChessTable> table;
    Vec2 padPointer{0};              ///< pixels
    int hovered = -1, selected = -1; ///< squares; −1 for none
    std::vector<int> targets;        ///< squares to which the selected piece can move
    Side you, opponent;
    Ref<Text> status;
    std::shared_ptr<Material> light;
    int marks = 0; ///< how many have been drawn in this frame
};
