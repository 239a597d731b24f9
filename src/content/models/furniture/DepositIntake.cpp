#include "content/kit/ModelLibrary.h"
#include "content/materials/Materials.h"
#include "content/models/furniture/Furniture.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/resources/Resources.h"
#include "play/capsules/stations/IntakeDustData.h"
#include "play/capsules/stations/VaelDepositIntake.h"
#include "play/capsules/stations/VaelDepositIntakeDust.h"

namespace {

// Code changes the glow of both.
constexpr const char* StatusLamps = "Vael/DepositIntake/StatusLamps";
constexpr const char* MouthLights = "Vael/DepositIntake/MouthLights";

// Seen from the front, +x is on the left.
constexpr Vec3 Size(2.2f, 2.4f, 0.9f);
constexpr float Front = 0.82f;
constexpr Vec2 Mouth(0.42f, 1.24f), MouthSize(1.04f, 0.96f);
constexpr float MouthBack = 0.12f, MouthFloor = Mouth.y - MouthSize.y / 2;
constexpr Vec2 Screen(-0.6f, 1.62f), ScreenSize(0.72f, 0.46f);
constexpr Vec2 Button(-0.6f, 1.06f);

void AddBody(ModelPart& body) {
    Contour mouth = Contour::Rectangle(MouthSize, 0.3f);
    body.Add(material::Foot, Worn(Box({Size.x, 0.3f, Size.z}, 0.06f), 0.5f), At(0, 0.15f, Size.z / 2));
    // The front with its mouth, and the walls behind it.
    float low = 0.3f, high = 2.04f, middle = (low + high) / 2;
    body.Add(material::Hull,
             Upright(Contour::Rectangle({Size.x - 0.06f, high - low}, 0.12f), 0.12f, 0.05f,
                     std::array{mouth.Grown(0.01f).Moved(Mouth - Vec2(0, middle)).Hole()}),
             At(0, middle, Front - 0.1f));
    for (float side : {-1.0f, 1.0f})
        body.Add(material::Hull, Box({0.12f, high - low, Front - 0.04f}, 0.04f),
                 At(side * (Size.x / 2 - 0.09f), middle, Front / 2 - 0.02f));
    body.Add(material::Foot,
             Upright(mouth.Grown(0.02f), Front - MouthBack - 0.02f, 0, std::array{mouth.Hole()}),
             At(Mouth.x, Mouth.y, MouthBack));
    body.Add(material::Dark, Upright(mouth.Grown(0.02f), 0.01f, 0), At(Mouth.x, Mouth.y, MouthBack - 0.01f));
    body.Add(material::Orange, Worn(Frame(mouth, 0.1f, 0.07f, 0.03f), 0.6f), At(Mouth.x, Mouth.y, Front));
    body.Add(MouthLights, Frame(Contour::Rectangle(MouthSize - 0.02f, 0.29f), 0.025f, 0.02f, 0.005f),
             At(Mouth.x, Mouth.y, Front - 0.12f));
    // The suction pipe: a dark ring at the back of the mouth.
    body.Add(material::Foot, Ring(0.2f, 0.035f),
             At(Mouth.x, Mouth.y + 0.16f, MouthBack + 0.03f) * Turned(Right, 90));
    body.Add(material::Dark, Drum(0.19f, 0.01f, 0),
             At(Mouth.x, Mouth.y + 0.16f, MouthBack) * Turned(Right, 90));

    // The lid: an orange ring, a white dome, and a strip of light below them.
    body.Add(material::Orange, Extrude(Contour::Rectangle({Size.x - 0.02f, Size.z}, 0.22f), 0.08f, 0.03f),
             At(0, high + 0.01f, Size.z / 2));
    body.Add(material::White, Extrude(Contour::Rectangle({Size.x, Size.z}, 0.24f), 0.3f, 0.14f),
             At(0, high + 0.08f, Size.z / 2));
    body.Add(material::Lamp, Box({1.5f, 0.03f, 0.05f}, 0.01f), At(0, high + 0.004f, Front + 0.03f));

    // Screen and button share a dark plate.
    Vec2 low2(Screen.x, 1.32f);
    body.Add(material::Foot, Upright(Contour::Rectangle({0.88f, 1.18f}, 0.14f), 0.05f, 0.02f),
             At(low2.x, low2.y, Front + 0.01f));
    body.Add(material::White,
             Lathe(Contour::Profile(
                 {{0.1f, 0}, {0.14f, 0, 0.01f}, {0.13f, 0.03f, 0.012f}, {0.105f, 0.03f}, {0.105f, 0}})),
             At(Button.x, Button.y, Front + 0.055f) * Turned(Right, 90));
    for (int i = 0; i < 3; i++) {
        for (float side : {-1.0f, 1.0f})
            body.Add(StatusLamps, Box({0.07f, 0.022f, 0.015f}, 0.006f),
                     At(Button.x + side * (0.2f + 0.085f * float(i)), Button.y, Front + 0.065f));
    }
    for (float side : {-1.0f, 1.0f})
        for (float y : {0.5f, 1.9f})
            body.Add(material::Metal, Bolt(0.022f), At(side * 1.0f, y, Front + 0.02f) * Turned(Right, 90));
}

void MakeDepositIntake(Model& model) {
    Coarse coarse(0.002f);
    ModelPart& body = model.Root();
    AddBody(body);
    body.SolidBox({0, 0.38f, Size.z / 2}, {Size.x, 0.76f, Size.z});
    body.SolidBox({0, 2.06f, Size.z / 2}, {Size.x, 0.68f, Size.z});
    body.SolidBox({-0.6f, 1.24f, Size.z / 2}, {1, 1, Size.z});
    body.SolidBox({1.02f, 1.24f, Size.z / 2}, {0.16f, 1, Size.z});
    body.fewTriangles = true;

    ModelPart& screen = model.Part("Screen", {Screen.x, Screen.y, Front + 0.055f});
    screen.Add(material::Screen, Upright(Contour::Rectangle(ScreenSize, 0.05f), 0.01f, 0.003f));
    ModelPart& button = model.Part("Button", {Button.x, Button.y, Front + 0.055f}, AxisTurn(Right, 90));
    button.Add(material::Orange, Drum(0.1f, 0.04f, 0.014f));
    ModelPart& mouth = model.Part("Mouth", {Mouth.x, MouthFloor, MouthBack});
    mouth.SolidBox({0, MouthSize.y / 2, 0.12f}, {MouthSize.x, MouthSize.y, 0.24f});
    model.Part("Mouth dust", {Mouth.x, MouthFloor, MouthBack});
    model.onFloor = true;
}

void Dress(SceneObject& root) {
    VaelDepositIntake& intake = root.Add<VaelDepositIntake>();
    SceneObject& button = *root.Find("Button");
    intake.button = button;
    intake.buttonPress = -Forward;
    intake.buttonCentre = button.LocalPosition() + Forward * 0.04f;
    intake.mouthCentre = {Mouth.x, Mouth.y, Front};
    float face = Front + 0.066f;
    intake.screenOrigin = {Screen.x + ScreenSize.x / 2, Screen.y - ScreenSize.y / 2, face};
    intake.screenU = -Right * ScreenSize.x;
    intake.screenV = Up * ScreenSize.y;
    intake.screenNormal = Forward;
    intake.figuresLeft = 0.08f;
    intake.figuresRight = 0.94f;
    intake.kilogramsBaseline = 0.44f;
    intake.moneyBaseline = 0.86f;
    intake.digitHeight = 0.28f;
    intake.screen = root.Find("Screen")->Get<MeshRenderer>();
    intake.statusLamps = Resources::Load<Material>(StatusLamps);
    intake.mouthLights = Resources::Load<Material>(MouthLights);
    VaelDepositIntakeDust& dust = root.Find("Mouth dust")->Add<VaelDepositIntakeDust>();
    dust.data = Resources::Load<IntakeDustData>(IntakeDust);
    intake.dust = dust;
}

std::shared_ptr<Material> OwnLamp(const char* like) {
    return std::make_shared<Material>(*Resources::Load<Material>(like));
}

} // namespace

void RegisterDepositIntake() {
    Resources::Register<Material>(StatusLamps, [] { return OwnLamp(material::OrangeLamp); });
    Resources::Register<Material>(MouthLights, [] { return OwnLamp(material::Lamp); });
    RegisterIntakeDust();
    RegisterModel(VaelDepositIntake::Model, "models/furniture", MakeDepositIntake, Dress);
}
