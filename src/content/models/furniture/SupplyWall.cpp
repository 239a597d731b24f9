#include "content/kit/BakedModel.h"
#include "content/kit/ModelLibrary.h"
#include "content/materials/Materials.h"
#include "content/models/furniture/Furniture.h"
#include "content/models/tools/ToolModels.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/resources/Resources.h"
#include "play/economy/VaelSupplyWall.h"
#include "play/player/body/VaelSuitGearView.h"
#include "rules/numbers/LightBits.h"
#include "rules/tools/GameTools.h"
#include "screens/economy/VaelSupplyWallInteraction.h"

namespace {

constexpr Vec2 Size(5.2f, 3);
constexpr float Face = 0.16f;                           // front of the board on which the tools hang
constexpr float ShelfMiddle = -1.5f, ShelfWide = 1.96f; // middle (x) and width of the shelves for gear
// Heights, as shares of the wall's height. Each shelf is 0.3 m below one of them.
constexpr float ShelfHeights[] = {0.33f, 0.56f, 0.79f};

/// The folders whose code shapes the wall. `rules/tools` says where the tools hang.
constexpr const char* Sources = "models/furniture models/tools rules/tools";

void AddBody(ModelPart& body) {
    body.Add(material::Foot, Worn(Box({Size.x, 0.3f, 0.3f}, 0.05f), 0.5f), At(0, 0.15f, 0.15f));
    body.Add(material::Dark, Box({Size.x - 0.1f, Size.y - 0.4f, 0.1f}, 0.02f),
             At(0, Size.y / 2 + 0.05f, 0.06f));
    for (float x : {-1.5f, 0.0f, 1.5f}) {
        float wide = x == 0 ? 0.92f : 2.02f;
        body.Add(
            material::Foot, // dark, so that both light and grey tools stand out
            Rimmed(Upright(Contour::Rectangle({wide, Size.y - 0.72f}, 0.09f), Face - 0.1f, 0.03f), 0.25f),
            At(x, Size.y / 2 + 0.02f, 0.1f));
    }
    body.Add(material::Orange, Box({Size.x - 0.06f, 0.07f, 0.26f}, 0.02f), At(0, Size.y - 0.25f, 0.13f));
    body.Add(material::White, Box({Size.x, 0.22f, 0.3f}, 0.08f), At(0, Size.y - 0.11f, 0.15f));
    body.Add(material::Lamp, Box({Size.x - 0.6f, 0.03f, 0.05f}, 0.01f), At(0, Size.y - 0.295f, 0.22f));
    for (float share : ShelfHeights) {
        float foot = share * Size.y - 0.3f;
        body.Add(material::White, Box({ShelfWide, 0.045f, 0.15f}, 0.015f), At(ShelfMiddle, foot, 0.225f));
        body.Add(material::Orange, Box({ShelfWide - 0.04f, 0.02f, 0.012f}, 0.005f),
                 At(ShelfMiddle, foot, 0.3f));
        for (float end : {-1.0f, 1.0f})
            body.Add(material::Foot, Box({0.03f, 0.09f, 0.13f}, 0.01f),
                     At(ShelfMiddle + end * 0.8f, foot - 0.05f, 0.215f));
    }
}

// Adds a whole tool as a single part, with its middle at the hook's place on the wall and its back 3 cm in
// front of the board.
void Hang(Model& wall, const std::string& path, const VaelToolDefinition::Hook& hook) {
    Coarse coarse(0.001f);
    Model tool;
    MakeTool(tool, path);
    ModelPart& hung = wall.Part(hook.part);
    Mat4 turn = Compose(Vec3(0), Euler(hook.euler));
    std::vector<Mat4> poses;
    Bounds box;
    for (const ModelPart& part : tool.parts) {
        poses.push_back((part.parent < 0 ? turn : poses[size_t(part.parent)]) *
                        Compose(part.position, part.rotation));
        for (const ModelPart::Piece& piece : part.pieces) {
            hung.Add(piece.material, piece.shape, poses.back());
            box.Add(piece.shape.Box().Transformed(poses.back()));
        }
    }
    Vec3 to(hook.place.x, hook.place.y, Face + 0.03f), from(box.Centre().x, box.Centre().y, box.low.z);
    for (ModelPart::Piece& piece : hung.pieces) {
        for (Vec3& p : piece.shape.positions) p -= box.Centre();
    }
    hung.position = to - from + box.Centre();
    // Two pegs hold the tool. The shaft of a long tool rests between their ends; a small tool hides them.
    bool tall = box.Size().y > 1;
    Vec2 hold = hook.place + (tall ? Vec2(-box.Centre().x, box.Size().y * 0.22f) : Vec2(0));
    float reach = tall ? 0.06f - box.low.z : 0.03f;
    ModelPart& body = wall.parts[1];
    for (float side : {-0.026f, 0.026f})
        body.Add(material::Metal, Drum(0.008f, reach, 0.002f),
                 At(hold.x + side, hold.y, Face - 0.005f) * Turned(Right, 90));
}

void MakeSupplyWall(Model& model) {
    {
        Coarse coarse(0.003f);
        AddBody(model.Part("Supply wall | body and shelves"));
    }
    for (const VaelToolDefinition& tool : GameTools()) {
        for (const VaelToolDefinition::Hook& hook : tool.hooks) Hang(model, tool.prefab, hook);
    }
    model.Root().SolidBox({0, Size.y / 2, 0.12f}, {Size.x, Size.y, 0.24f});
    for (ModelPart& part : model.parts) part.fewTriangles = true;
}

/// Puts a part of a model on display, standing at `place`.
void Offer(SceneObject& wall, const char* model, const char* name, Vec3 place, const Quat& turn) {
    auto baked = Resources::Load<BakedModel>(model);
    const BakedModel::Part* part = name ? baked->Find(name) : &baked->parts[0];
    if (!part || !part->mesh) return;
    Bounds box = part->mesh->Box().Transformed(Compose(Vec3(0), turn));
    SceneObject& object = SceneObject::Create("New gear", &wall);
    object.SetLocalPose(DVec3(place - Vec3(box.Centre().x, box.low.y, box.Centre().z)), turn);
    MeshRenderer& renderer = object.Add<MeshRenderer>(part->mesh, nullptr);
    renderer.materials.clear();
    for (const std::string& material : part->materials)
        renderer.materials.push_back(Resources::Load<Material>(material));
}

/// Puts the suit's gear on the shelves, only to be looked at: players buy it on `VaelSupplyWallScreen`.
void FillShelves(SceneObject& wall) {
    const char* suit = VaelSuitGearView::ModelPath;
    auto on = [](size_t shelf, float x) {
        return Vec3(ShelfMiddle + x, ShelfHeights[shelf] * Size.y - 0.28f, Face + 0.08f);
    };
    for (float x : {-0.62f, 0.0f, 0.62f})
        Offer(wall, "Vael/Tools/ToolBelt", nullptr, on(2, x), AxisTurn(Right, 90));
    for (float x : {-0.42f, 0.42f}) Offer(wall, suit, "SuitGear_Jetpack", on(1, x), AxisTurn(Up, 180));
    for (float x : {-0.5f, 0.5f}) {
        Offer(wall, suit, "SuitGear_Boot_L", on(0, x - 0.17f), AxisTurn(Up, 70));
        Offer(wall, suit, "SuitGear_Boot_R", on(0, x + 0.17f), AxisTurn(Up, 70));
    }
}

void Dress(SceneObject& wall) {
    wall.Add<VaelSupplyWall>();
    wall.Add<VaelSupplyWallInteraction>();
    FillShelves(wall);
    for (float x : {-1.3f, 1.3f}) {
        SceneObject& object = SceneObject::Create("Lamp", &wall);
        object.SetLocalPose({x, 2.5, 1.3}, Look({0, -0.9f, -1}));
        Light& lamp = object.Add<Light>();
        lamp.kind = Light::Kind::Spot;
        lamp.colour = Colour::Bytes(255, 240, 222);
        lamp.intensity = 16;
        lamp.range = 5;
        lamp.mask = light_bit::Building | light_bit::Indoors | light_bit::OwnBody;
        lamp.angle = 130;
        lamp.innerAngle = 60;
    }
}

} // namespace

void RegisterSupplyWall() { RegisterModel("Vael/SupplyWall/SupplyWall", Sources, MakeSupplyWall, Dress); }
