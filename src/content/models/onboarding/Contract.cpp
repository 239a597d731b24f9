#include "content/kit/ModelLibrary.h"
#include "content/models/onboarding/Onboarding.h"
#include "content/prompts/Drawing.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"
#include "engine/maths/Random.h"
#include "engine/resources/Resources.h"
#include "rules/onboarding/ClipboardCurl.h"

using namespace clipboard;

namespace {

// The clipboard

constexpr const char *Board = "Vael/Contract/Board", *Steel = "Vael/Contract/Steel",
                     *Dark = "Vael/Contract/Dark", *PenBody = "Vael/Contract/PenBody",
                     *PenCap = "Vael/Contract/PenCap";

void MakeClipboard(Model& model) {
    constexpr float Low = -0.165f, High = 0.178f, Thick = 0.004f;
    ModelPart& board = model.Part("Clipboard_Board");
    board.Add(Board, Extrude(Contour::Rectangle({0.24f, High - Low}, 0.012f), Thick, 0.0008f),
              At(0, -Thick, (High + Low) / 2));

    // Sheets that are turned pass over the clip about 13 mm above the board at the clip's front, 18 mm in its
    // middle and 14 mm at its end. The clip must stay below them.
    constexpr float Wide = 0.12f;
    board.Add(Steel, Box({Wide, 0.0016f, 0.032f}, 0.0005f), At(0, 0.0008f, 0.161f));
    auto plate = [&](Vec2 size, float round, std::span<const Contour> holes, Mat4 at) {
        board.Add(Steel, Extrude(Contour::Rectangle(size, round), 0.0014f, 0.0005f, holes), at);
    };
    const Contour hole[] = {Contour::Circle(0.0034f).Moved({0, 0.001f}).Hole()};
    plate({Wide, 0.025f}, 0.004f, {}, At(0, 0.0055f, 0.1475f) * Turned(Right, -20));
    plate({0.05f, 0.019f}, 0.006f, hole, At(0, 0.0092f, 0.1665f) * Turned(Right, 18));
    board.Add(Dark, Drum(0.0045f, 0.098f, 0.0008f), At(-0.049f, 0.0066f, 0.158f) * Turned(Forward, -90));
    for (float side : {-0.052f, 0.052f}) board.Add(Steel, Bolt(0.0024f), At(side, 0.0014f, 0.172f));

    // The pen is modelled away from the board, which would put it in the shade. Its tip is at z = 0, its end
    // at +z.
    ModelPart& pen = model.Part("Clipboard_Pen", {1, 0, 0});
    Mat4 along = Turned(Right, 90);
    pen.Add(Steel, Lathe(Contour::Profile({{0, 0}, {0.0006f, 0}, {0.0032f, 0.011f}, {0, 0.011f}})), along);
    pen.Add(PenBody, Drum(0.0036f, 0.086f, 0.0006f), At(0, 0, 0.0105f) * along);
    pen.Add(PenCap, Drum(0.0039f, PenLength - 0.096f, 0.0012f), At(0, 0, 0.096f) * along);
    pen.Add(PenCap, Box({0.0016f, 0.0008f, 0.036f}, 0.0003f), At(0, 0.0046f, 0.12f));
}

// The pictures of paper, flag and stamp

/// Paper with fibres, a little greyer towards its edges.
Picture PaperPicture() {
    constexpr int Width = 256, Height = 362;
    Picture paper(Width, Height);
    for (int y = 0; y < Height; y++) {
        for (int x = 0; x < Width; x++) {
            float fibre = GradientNoise(float(x) * 0.21f, float(y) * 0.47f) - 0.5f;
            float cloud = GradientNoise(float(x) * 0.021f + 9, float(y) * 0.023f) - 0.5f;
            float rim = std::min({x + 1, y + 1, Width - x, Height - y}) / 40.0f;
            float light = 0.985f + 0.012f * fibre + 0.02f * cloud - 0.03f * (1 - Smoothstep(rim));
            paper.Set(x, y, Colour(light, 0.985f * light, 0.945f * light, 1));
        }
    }
    return paper;
}

/// A strip of film with a tip, which sticks to the paper and points at the line for the signature.
Picture FlagPicture() {
    Drawing flag(720, 204);
    auto strip = [](Vec2 p) {
        float tip = p.x - 712 + std::abs(p.y - 102) * 0.95f;
        return std::max({4 - p.x, 6 - p.y, p.y - 198, tip});
    };
    flag.Fill(strip, Colour::Bytes(226, 84, 38));
    flag.Fill([&](Vec2 p) { return std::max(strip(p) + 12, -strip(p) - 18); }, Colour::Bytes(255, 190, 150));
    return flag.picture;
}

/// The frame of a rubber stamp whose ink pad was nearly dry. It is white, and takes the colour of the ink
/// where it is shown.
Picture StampFrame() {
    Drawing stamp(600, 300);
    auto frame = [](Vec2 p, float inset, float round, float width) {
        return std::abs(Box(p, Vec2(inset), Vec2(600, 300) - inset, round) + width / 2) - width / 2;
    };
    stamp.Fill([&](Vec2 p) { return frame(p, 4, 36, 14); }, Colour());
    stamp.Fill([&](Vec2 p) { return frame(p, 28, 24, 5); }, Colour());
    for (int y = 0; y < 300; y++) {
        for (int x = 0; x < 600; x++) {
            float dry = GradientNoise(float(x) * 0.05f, float(y) * 0.07f) - 0.62f;
            Colour ink = stamp.picture.At(x, y);
            stamp.picture.Set(x, y, ink.WithAlpha(ink.a * Clamp01(1 - 4 * std::max(dry, 0.0f))));
        }
    }
    return stamp.picture;
}

void AddPicture(const char* path, Picture (*draw)()) {
    Resources::Register<Texture>(path, [=] {
        TextureInfo info{.filter = TextureFilter::Trilinear, .mips = true, .keep = false};
        return std::make_shared<Texture>(path, draw(), info);
    });
}

} // namespace

void RegisterContract() {
    RegisterStationeryLook(Board, Colour::Bytes(146, 100, 62), 14, 0.05f);
    RegisterStationeryLook(Steel, Colour::Bytes(172, 180, 190), 60, 0.5f);
    RegisterStationeryLook(Dark, Colour::Bytes(56, 66, 80), 40, 0.2f);
    RegisterStationeryLook(PenBody, Colour::Bytes(235, 232, 224), 70, 0.3f);
    RegisterStationeryLook(PenCap, Colour::Bytes(226, 112, 30), 60, 0.3f);
    RegisterModel("Vael/Contract/Clipboard", "models/onboarding", MakeClipboard);
    AddPicture("Vael/Contract/paper", PaperPicture);
    AddPicture("Vael/Contract/sign_flag", FlagPicture);
    AddPicture("Vael/Contract/stamp", StampFrame);
}
