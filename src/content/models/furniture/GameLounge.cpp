#include "content/kit/ModelLibrary.h"
#include "content/kit/Sculpture.h"
#include "content/materials/Materials.h"
#include "content/models/furniture/Furniture.h"
#include "engine/resources/Resources.h"
#include "play/leisure/chess/VaelChessTable.h"
#include "play/leisure/hockey/VaelAirHockey.h"
#include "play/leisure/lounge/VaelGameLounge.h"
#include "play/leisure/lounge/VaelLoungeSpot.h"

namespace {

// Measured in the collector's own space; the lounge has the same origin.
constexpr float Floor = 0.5f;
constexpr Vec3 HockeyPlace(8.6f, Floor, 12.6f), ChessPlace(13.3f, Floor, 10);
constexpr float SeatsFrom = 5, SeatsApart = 1.6f, SeatsZ = 9.4f;

// Chess

constexpr float BoardTop = 0.761f, Square = 0.08f;

MeshData Turning(std::initializer_list<Contour::Corner> profile) { return Lathe(Contour::Profile(profile)); }

// The foot that all chess pieces have.
MeshData PieceFoot(float radius, float height) {
    return Turning({{0, 0},
                    {radius, 0, 0.002f},
                    {radius, 0.008f, 0.003f},
                    {radius * 0.8f, 0.014f, 0.002f},
                    {radius * 0.5f, 0.024f, 0.01f},
                    {radius * 0.42f, height},
                    {0, height}});
}

MeshData Piece(std::string_view kind) {
    MeshData piece;
    if (kind == "pawn") {
        piece = PieceFoot(0.022f, 0.036f);
        Join(piece, Ball(0.0135f), At(0, 0.046f, 0));
    } else if (kind == "rook") {
        piece = PieceFoot(0.025f, 0.05f);
        Join(piece,
             Turning({{0, 0},
                      {0.016f, 0, 0.002f},
                      {0.018f, 0.02f, 0.002f},
                      {0.011f, 0.02f, 0.001f},
                      {0.011f, 0.014f},
                      {0, 0.014f}}),
             At(0, 0.048f, 0));
    } else if (kind == "bishop") {
        piece = PieceFoot(0.025f, 0.056f);
        Join(piece, Turning({{0, 0}, {0.016f, 0.004f, 0.004f}, {0.013f, 0.02f, 0.01f}, {0, 0.034f}}),
             At(0, 0.054f, 0));
        Join(piece, Ball(0.0045f), At(0, 0.09f, 0));
    } else if (kind == "knight") {
        piece = PieceFoot(0.025f, 0.028f);
        Sculpture head;
        head.Add(Limb({0, 0.024f, -0.002f}, 0.014f, {0, 0.062f, -0.006f}, 0.011f));
        head.Add(Limb({0, 0.064f, -0.004f}, 0.011f, {0, 0.052f, 0.021f}, 0.0065f), 0.006f);
        for (float side : {-1.0f, 1.0f})
            head.Add(Limb({side * 0.005f, 0.07f, -0.008f}, 0.004f, {side * 0.006f, 0.082f, -0.01f}, 0.0015f),
                     0.003f);
        head.Add(Block({0, 0.052f, -0.017f}, {0.005f, 0.046f, 0.012f}, 0.002f), 0.003f); // mane
        MeshData horse = head.Mesh(0.0022f);
        Simplify(horse, 700);
        Join(piece, horse);
    } else {
        bool king = kind == "king";
        float height = king ? 0.078f : 0.07f;
        piece = PieceFoot(0.027f, height);
        Join(piece,
             Turning({{0, 0},
                      {0.012f, 0, 0.002f},
                      {0.018f, 0.016f, 0.002f},
                      {king ? 0.012f : 0.009f, 0.02f, 0.003f},
                      {0, 0.022f}}),
             At(0, height - 0.002f, 0));
        if (king) {
            Join(piece, Box({0.0045f, 0.019f, 0.0045f}, 0.001f), At(0, height + 0.029f, 0));
            Join(piece, Box({0.0135f, 0.0045f, 0.0045f}, 0.001f), At(0, height + 0.031f, 0));
        } else {
            Join(piece, Ball(0.005f), At(0, height + 0.023f, 0));
        }
    }
    return piece;
}

void AddChess(Model& model) {
    ModelPart& table = model.Part("Chess table", ChessPlace);
    table.Add(
        material::Foot,
        Turning({{0, 0}, {0.3f, 0, 0.01f}, {0.3f, 0.03f, 0.015f}, {0.08f, 0.1f, 0.06f}, {0.07f, 0.7f}}));
    table.Add(material::White, Extrude(Contour::Rectangle({0.96f, 0.8f}, 0.1f), 0.05f, 0.018f),
              At(0, BoardTop - 0.053f, 0));
    table.Add(material::Orange, Extrude(Contour::Rectangle({0.93f, 0.77f}, 0.09f), 0.02f, 0.006f),
              At(0, BoardTop - 0.066f, 0));
    table.Add(material::Foot, Box({0.68f, 0.01f, 0.68f}, 0.003f), At(0, BoardTop - 0.0065f, 0));
    // The squares are so small that coarser levels of detail would spoil them, so they are a part of their
    // own.
    ModelPart& squares = model.Part("Squares", Vec3(0), {1, 0, 0, 0}, &table);
    squares.levels = 1;
    for (int i = 0; i < 64; i++) {
        int file = i % 8, rank = i / 8;
        bool light = (file + rank) % 2; // a1, at +x and +z, is dark
        Vec3 middle(0.32f - (float(file) + 0.5f) * Square, BoardTop - 0.001f,
                    0.32f - (float(rank) + 0.5f) * Square);
        constexpr Vec3 Extents(Square / 2 - 0.001f, 0.001f, Square / 2 - 0.001f);
        squares.Add(light ? material::White : material::Deck, Plain(middle - Extents, middle + Extents));
    }
    table.SolidBox({0, 0.37f, 0}, {0.9f, 0.74f, 0.76f});

    ModelPart& pieces = model.Part("Piece templates", Vec3(0), {1, 0, 0, 0}, &table);
    pieces.hidden = true;
    float apart = 0; // places the pieces side by side
    for (const char* colour : {"white", "black"}) {
        for (const char* kind : {"pawn", "knight", "bishop", "rook", "queen", "king"}) {
            ModelPart& piece =
                model.Part(std::string(colour) + " " + kind, {apart += 0.3f, 2, 0}, {1, 0, 0, 0}, &pieces);
            piece.plain = true;
            piece.Add(colour[0] == 'w' ? material::White : material::Dark, Piece(kind));
        }
    }
}

// Air hockey

constexpr float FieldTop = 0.83f, Long = 1, Wide = 0.5f, Corner = 0.15f, Goal = 0.165f;

void AddHockey(Model& model) {
    ModelPart& table = model.Part("Air hockey", HockeyPlace);
    Contour field = Contour::Rectangle({Long * 2, Wide * 2}, Corner);
    table.Add(material::White, Extrude(field.Grown(0.02f), 0.03f, 0), At(0, FieldTop - 0.03f, 0));
    table.Add(material::Hull,
              Extrude(Contour::Rectangle({Long * 2 + 0.3f, Wide * 2 + 0.3f}, 0.28f), 0.3f, 0.05f),
              At(0, FieldTop - 0.34f, 0));
    // The rail: a dark ring round the field, with an orange band outside.
    table.Add(material::Foot,
              Extrude(Contour::Rectangle({Long * 2 + 0.24f, Wide * 2 + 0.24f}, 0.26f), 0.05f, 0.012f,
                      std::array{field.Hole()}),
              At(0, FieldTop, 0));
    table.Add(material::Orange,
              Extrude(Contour::Rectangle({Long * 2 + 0.32f, Wide * 2 + 0.32f}, 0.3f), 0.05f, 0.015f,
                      std::array{Contour::Rectangle({Long * 2 + 0.22f, Wide * 2 + 0.22f}, 0.25f).Hole()}),
              At(0, FieldTop - 0.02f, 0));
    // A part of its own, because levels of detail would spoil the lines.
    ModelPart& lines = model.Part("Field lines", Vec3(0), {1, 0, 0, 0}, &table);
    lines.levels = 1;
    lines.castsShadow = false;
    auto line = [&](const char* paint, const MeshData& shape, float x) {
        lines.Add(paint, shape, At(x, FieldTop + 0.003f, 0));
    };
    line(material::Orange, Box({0.012f, 0.002f, Wide * 2}, 0), 0);
    line(material::Orange,
         Extrude(Contour::Circle(0.16f), 0.001f, 0, std::array{Contour::Circle(0.148f).Hole()}), 0);
    for (float side : {-1.0f, 1.0f}) {
        line(material::Foot, Box({0.008f, 0.002f, Wide * 2}, 0), side * Long / 2);
        // The goal's mouth: a dark slot on the rail, in a frame of light.
        table.Add(material::Lamp, Box({0.01f, 0.034f, Goal * 2 + 0.04f}, 0.004f),
                  At(side * (Long + 0.002f), FieldTop + 0.022f, 0));
        table.Add(material::Dark, Box({0.012f, 0.028f, Goal * 2}, 0.002f),
                  At(side * (Long + 0.001f), FieldTop + 0.02f, 0));
    }
    for (float x : {-0.75f, 0.75f}) {
        table.Add(material::Foot, Worn(Box({0.34f, FieldTop - 0.36f, 0.7f}, 0.08f), 0.5f),
                  At(x, (FieldTop - 0.32f) / 2, 0));
        table.Add(material::Foot, Box({0.5f, 0.06f, 0.9f}, 0.025f), At(x, 0.03f, 0));
    }
    table.SolidBox({0, FieldTop / 2, 0}, {Long * 2 + 0.3f, FieldTop + 0.05f, Wide * 2 + 0.3f});

    // The score is on a post in the middle of the long side at −z, low enough for both players to see it
    // while they look at the field.
    constexpr Vec3 ScorePlace(0, FieldTop + 0.3f, -0.78f);
    constexpr float PostZ = -0.57f; // on the table's rim
    table.Add(material::White, Drum(0.03f, 0.28f, 0.006f), At(0, FieldTop - 0.02f, PostZ));
    table.Add(material::White, Box({0.08f, 0.16f, 0.52f}, 0.03f),
              At(ScorePlace.x, ScorePlace.y, ScorePlace.z));
    for (float side : {-1.0f, 1.0f}) {
        Quat turn = AxisTurn(Up, side * 90);
        ModelPart& display = model.Part(side < 0 ? "Display left" : "Display right",
                                        ScorePlace + Right * (side * 0.042f), turn, &table);
        display.Add(material::Screen, Upright(Contour::Rectangle({0.46f, 0.11f}, 0.02f), 0.004f, 0.001f),
                    At(0, 0, -0.003f));
        ModelPart& mallet = model.Part(side < 0 ? "Mallet left" : "Mallet right", {side * 0.7f, FieldTop, 0},
                                       {1, 0, 0, 0}, &table);
        mallet.Add(side < 0 ? material::Orange : material::Foot, Turning({{0, 0.001f},
                                                                          {0.048f, 0.001f, 0.004f},
                                                                          {0.048f, 0.018f, 0.006f},
                                                                          {0.02f, 0.022f, 0.006f},
                                                                          {0.017f, 0.05f, 0.004f},
                                                                          {0.02f, 0.062f, 0.008f},
                                                                          {0, 0.064f}}));
    }
    ModelPart& puck = model.Part("Puck", {0, FieldTop, 0}, {1, 0, 0, 0}, &table);
    puck.Add(material::Orange, Drum(0.04f, 0.008f, 0.002f), At(0, 0.001f, 0));
    puck.levels = 1; // with fewer triangles it would lose its upper face
}

void MakeGameLounge(Model& model) {
    Coarse coarse(0.0006f);
    AddChess(model);
    AddHockey(model);
    for (ModelPart& part : model.parts) part.fewTriangles = true;
}

// Messages between crewmates name a lounge spot by its place in this order, so the order must never change.
void DressGameLounge(SceneObject& root) {
    root.Add<VaelGameLounge>();
    auto seat = Resources::Load<Template>("Vael/Furniture/Seat");
    auto addSpot = [&](VaelLoungeSpot::Kind kind, Vec3 place, Vec3 facing) {
        SceneObject& spot = SceneObject::Create("Lounge spot", &root);
        spot.SetLocalPose(place, Look(facing));
        spot.Add<VaelLoungeSpot>(kind);
        if (kind <= VaelLoungeSpot::Kind::ChessBlack) seat->Create(&spot);
    };
    for (int i = 0; i < 4; i++)
        addSpot(VaelLoungeSpot::Kind::Seat, {SeatsFrom + SeatsApart * float(i), Floor, SeatsZ}, Forward);
    addSpot(VaelLoungeSpot::Kind::ChessWhite, ChessPlace + Forward * 0.9f, -Forward);
    addSpot(VaelLoungeSpot::Kind::ChessBlack, ChessPlace - Forward * 0.9f, Forward);
    addSpot(VaelLoungeSpot::Kind::HockeyLeft, HockeyPlace - Right * 1.35f, Right);
    addSpot(VaelLoungeSpot::Kind::HockeyRight, HockeyPlace + Right * 1.35f, -Right);

    SceneObject& board = *root.Find("Chess table");
    board.Add<VaelChessTable>().pieceTemplates = board.Find("Piece templates");
    SceneObject& table = *root.Find("Air hockey");
    VaelAirHockey& hockey = table.Add<VaelAirHockey>();
    hockey.puck = table.Find("Puck");
    hockey.malletLeft = table.Find("Mallet left");
    hockey.malletRight = table.Find("Mallet right");
    hockey.displayLeft = table.Find("Display left");
    hockey.displayRight = table.Find("Display right");
}

} // namespace

void RegisterGameLounge() {
    RegisterModel(VaelGameLounge::Model, "models/furniture", MakeGameLounge, DressGameLounge);
}
