#include "content/kit/ModelLibrary.h"
#include "content/materials/Materials.h"
#include "content/models/furniture/Furniture.h"
#include "play/audio/radio/VaelRadioStation.h"
#include "screens/audio/RadioInteraction.h"

#include "engine/core/Log.h"

namespace {

constexpr Vec3 Size(1.2f, 0.8f, 0.36f);
constexpr Vec2 ScreenSize(0.9f, 0.46f);
constexpr float Face = 0.18f;
// Heights of the screen's middle, and of the middles of speakers and dial.
constexpr float ScreenY = 0.5f, Row = 0.15f;
constexpr int Lamps = 12;

// The radio stands on a table and faces +z. Its origin is in the middle of its underside.
void MakeRadioStation(Model& model) {
    Coarse coarse(0.001f);
    ModelPart& body = model.Root();
    Contour screen = Contour::Rectangle(ScreenSize, 0.05f);
    body.Add(material::White, Box({Size.x, Size.y - 0.06f, Size.z}, 0.09f), At(0, Size.y / 2 + 0.01f, 0));
    body.Add(material::Orange,
             Extrude(Contour::Rectangle({Size.x + 0.016f, Size.z + 0.016f}, 0.09f), 0.03f, 0.01f),
             At(0, 0.245f, 0));
    for (float side : {-1.0f, 1.0f}) {
        body.Add(material::Rubber, Drum(0.04f, 0.05f, 0.01f), At(side * 0.45f, 0, 0));
        body.Add(material::Foot, Ring(0.094f, 0.012f), At(side * 0.46f, Row, Face) * Turned(Right, 90));
        ModelPart& cone = model.Part(side < 0 ? "Radio | cone 1" : "Radio | cone 2",
                                     {side * 0.46f, Row, Face - 0.004f}, AxisTurn(Right, 90));
        cone.Add(material::Rubber, Lathe(Contour::Profile({{0.092f, 0},
                                                           {0.086f, 0.012f, 0.004f},
                                                           {0.034f, 0.002f, 0.004f},
                                                           {0.02f, 0.012f, 0.008f},
                                                           {0, 0.014f}})));
    }
    body.Add(material::Foot, Frame(screen, 0.03f, 0.02f, 0.008f), At(0, ScreenY, Face - 0.004f));
    body.Add(material::Screen, Upright(screen.Grown(0.01f), 0.002f, 0), At(0, ScreenY, Face + 0.001f));
    // A handle and an aerial.
    body.Add(material::Foot, Tube(Bent({{-0.3f, Size.y - 0.05f, 0},
                                        {-0.26f, Size.y + 0.07f, 0},
                                        {0.26f, Size.y + 0.07f, 0},
                                        {0.3f, Size.y - 0.05f, 0}},
                                       0.05f),
                                  0.016f));
    body.Add(
        material::Metal,
        Tube(std::array{Vec3(0.5f, Size.y - 0.06f, -0.08f), Vec3(0.62f, Size.y + 0.55f, -0.14f)}, 0.006f));
    ModelPart& beacon = model.Part("Radio | beacon", {0.62f, Size.y + 0.56f, -0.14f});
    beacon.Add(material::OrangeLamp, Ball(0.02f));

    // The dial between the speakers, and the level lamps under it.
    body.Add(material::Foot, Upright(Contour::Rectangle({0.6f, 0.17f}, 0.05f), 0.012f, 0.004f),
             At(0, Row, Face - 0.004f));
    for (int i = 0; i < 9; i++)
        body.Add(material::White, Box({0.005f, i % 4 ? 0.016f : 0.028f, 0.003f}, 0.001f),
                 At(0, Row - 0.02f, Face + 0.009f) * Turned(Forward, 60 - 15 * float(i)) * At(0, 0.076f, 0));
    ModelPart& needle = model.Part("Radio | dial needle", {0, Row - 0.02f, Face + 0.012f});
    needle.Add(material::Orange, Box({0.006f, 0.075f, 0.004f}, 0.002f), At(0, 0.035f, 0));
    needle.Add(material::Metal, Drum(0.01f, 0.008f, 0.002f), At(0, 0, -0.002f) * Turned(Right, 90));
    for (int i = 0; i < Lamps; i++) {
        ModelPart& lamp = model.Part(Format("Radio | level LED {:02}", i),
                                     {0.26f - 0.52f / (Lamps - 1) * float(i), Row - 0.062f, Face + 0.01f});
        lamp.Add(material::OrangeLamp, Box({0.03f, 0.014f, 0.006f}, 0.003f));
        lamp.levels = 1;
    }
    model.Part("Radio | speaker", {0, Row, Face + 0.02f});
    model.Part("Radio | screen anchor", {0, ScreenY, Face + 0.004f});
    body.SolidBox({0, Size.y / 2, 0}, Size);
    for (ModelPart& part : model.parts) part.fewTriangles = true;
    model.onFloor = true;
}

void DressRadioStation(SceneObject& root) {
    root.Find("Radio | screen anchor")->SetLocalScale({ScreenSize, 1});
    root.Add<VaelRadioStation>();
    root.Add<RadioInteraction>();
}

} // namespace

void RegisterRadioStation() {
    RegisterModel(VaelRadioStation::Model, "models/furniture", MakeRadioStation, DressRadioStation);
}
