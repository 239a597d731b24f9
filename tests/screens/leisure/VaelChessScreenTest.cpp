#include "screens/leisure/VaelChessScreen.h"
#include "AtHome.h"
#include "Readable.h"
#include "TestGame.h"
#include "play/leisure/chess/ChessMessages.h"
#include "play/leisure/lounge/SpotTaken.h"
#include "play/leisure/lounge/VaelGameLounge.h"
#include "play/leisure/lounge/VaelLoungePlayer.h"

TEST(VaelChessScreen, ANewGameIsOfferedWhenNobodyLosesOneByIt) {
    TestGame game{true};
    auto& home = AtHome<VaelGameLounge>();
    auto& player = *game.Player().Object().Get<VaelLoungePlayer>();
    auto& crew = game.World().crew;
    const CrewSender anna{.machine = {77}};
    auto offered = [&] {
        return std::ranges::count(readable::TextsOf(game.Player().Object()), "New game", &Text::GetText) == 1;
    };

    player.Take(*home.SpotOf(VaelLoungeSpot::Kind::ChessWhite));
    EXPECT_TRUE(game.Until(offered, 2)) << "the computer doesn't mind";
    auto sheSits = [&] { // called repeatedly, since the lounge removes Anna, who isn't in the crew
        crew.On<SpotTaken>()({.spot = 5, .taken = true}, anna);
    };
    EXPECT_TRUE(game.Until(
        [&] {
            sheSits();
            return !offered();
        },
        2));
    constexpr const char* Mated = "rnb1kbnr/pppp1ppp/8/4p3/6Pq/5P2/PPPPP2P/RNBQKBNR w KQkq - 1 3";
    crew.On<ChessTold>()({.sequence = 900, .position = Mated}, anna);
    EXPECT_TRUE(game.Until(
        [&] {
            sheSits();
            return offered();
        },
        2));
    player.Leave();
    game.Frames(2);
}

TEST(VaelChessScreen, APadMovesPieces) {
    TestGame game{true};
    auto& player = *game.Player().Object().Get<VaelLoungePlayer>();
    auto& home = AtHome<VaelGameLounge>();
    auto& table = *home.Object().InChildren<VaelChessTable>();
    auto set = [&](const GamepadState& state, int frames) {
        game.Pad(state);
        game.Frames(frames);
    };
    auto press = [&] {
        set(GamepadState().Press(PadButton::South), 1);
        set({}, 3);
    };
    player.Take(*home.SpotOf(VaelLoungeSpot::Kind::ChessWhite));
    game.Frames(60);
    // Moves the pointer from the middle of the screen to the king's pawn.
    set({.leftStick = {0, -0.5f}}, 25);
    press();
    set({.leftStick = {0, 0.5f}}, 25);
    press();
    EXPECT_EQ(table.LastFrom(), 12);
    EXPECT_EQ(table.LastTo(), 28);

    ASSERT_TRUE(game.Until([&] { return table.LastTo() != 28 && !table.Sliding(); }, 20)) << "the answer";
    // Moves the pointer to the near right corner of the board, then up along the board's side, which leans
    // inwards on the screen.
    set({.leftStick = {1, 0}}, 40);
    set({.leftStick = {0, -1}}, 40);
    set({.leftStick = {1, 0}}, 20);
    set({.leftStick = {0, 1}}, 7);
    press();
    set({.leftStick = {0, 1}}, 8);
    press();
    EXPECT_EQ(table.LastFrom(), 15);
    EXPECT_EQ(table.LastTo(), 31);
    player.Leave();
    game.Frames(2);
}

TEST(VaelChessScreen, APadsCrossGoesFromSquareToSquareOnBothSidesInAnyWindow) {
    TestGame game{true};
    const IVec2 before = Window::Size();
    auto& player = *game.Player().Object().Get<VaelLoungePlayer>();
    auto& home = AtHome<VaelGameLounge>();
    auto& table = *home.Object().InChildren<VaelChessTable>();
    auto press = [&](PadButton button, int times = 1) {
        for (int i = 0; i < times; i++) {
            game.Pad(GamepadState().Press(button));
            game.Frames(1);
            game.Pad({});
            game.Frames(2);
        }
    };
    struct Seat {
        VaelLoungeSpot::Kind kind;
        int from, to;
        IVec2 window;
    };
    for (auto [kind, from, to, window] : {Seat{VaelLoungeSpot::Kind::ChessWhite, 8, 24, {1280, 720}},
                                          Seat{VaelLoungeSpot::Kind::ChessBlack, 55, 39, {640, 360}}}) {
        player.Take(*home.SpotOf(kind));
        game.Frames(60);
        Window::SetSize(window);
        game.Frames(10);
        press(PadButton::West); // begins a new game
        auto mine = [&] { return table.Game().Side() == table.LocalColour() && !table.Sliding(); };
        ASSERT_TRUE(game.Until(mine, 20));
        // To the near left corner, then one square ahead to a pawn, which moves by two squares.
        press(PadButton::Left, 8);
        press(PadButton::Down, 8);
        press(PadButton::Up);
        press(PadButton::South);
        press(PadButton::Up, 2);
        press(PadButton::South);
        EXPECT_EQ(table.LastFrom(), from);
        EXPECT_EQ(table.LastTo(), to);
        player.Leave();
        game.Frames(60);
    }
    Window::SetSize(before);
}
