#include "content/models/Dressing.h"
#include "content/models/landmarks/LandmarkModels.h"
#include "engine/graphics/Material.h"
#include "engine/physics/BoxCollider.h"
#include "play/map/landmarks/VaelLandmarkFlag.h"
#include "play/map/landmarks/VaelLandmarkInteraction.h"
#include "rules/map/VaelLandmarks.h"

// A pole in a heavy plate. The game makes the cloth, which hangs from the pole towards +x unless it is
// tangled.

namespace {

constexpr float PlateRadius = 0.24f, Socket = 0.1f; // the pole sways about a joint at the height `Socket`
constexpr float PoleRadius = 0.028f, PoleTop = 2.42f;

void Make(Model& model) {
    Coarse coarse(0.002f);
    ModelPart& plate = model.Part("Plate");
    plate.Add(material::Foot, Worn(Extrude(Polygon(6, PlateRadius, 0.03f), 0.09f, 0.015f), 0.6f),
              At(0, -0.03f, 0));
    plate.Add(material::Orange, Drum(0.085f, 0.03f, 0.008f), At(0, 0.055f, 0));
    plate.Add(material::Dark, Drum(0.06f, 0.07f, 0.012f), At(0, 0.06f, 0));
    for (int i = 0; i < 6; i++)
        plate.Add(material::Metal, Bolt(0.016f),
                  Turned(Up, 60 * float(i)) * At(PlateRadius * 0.76f, 0.06f, 0));

    ModelPart& mast = model.Part("Mast", {0, Socket, 0});
    mast.Add(material::Metal, Drum(PoleRadius, PoleTop - Socket, 0.006f));
    for (float tie : {2.31f, 1.86f, 1.41f}) // rings that hold the cloth
        mast.Add(material::Dark, Drum(PoleRadius + 0.006f, 0.03f, 0.004f), At(0, tie - Socket, 0));
    mast.Add(material::Orange, Drum(PoleRadius + 0.004f, 0.1f, 0.004f), At(0, 1.1f - Socket, 0));
    mast.Add(material::White, Drum(0.04f, 0.025f, 0.006f), At(0, PoleTop - Socket, 0));
    model.Part("Lamp", {0, PoleTop - Socket + 0.025f, 0}, Quat(1, 0, 0, 0), &mast)
        .Add(material::Screen, Ball(0.032f), At(0, 0.018f, 0));

    model.Root().SolidBox({0, PoleTop / 2, 0}, {0.08f, PoleTop, 0.08f});
    for (ModelPart& part : model.parts) part.fewTriangles = true;
    OnePaint(plate);
    OnePaint(mast);
}

void Dress(SceneObject& root) {
    auto& flag = root.Add<VaelLandmarkFlag>();
    root.Add<VaelLandmarkInteraction>();
    flag.plate = PartOf(root, "Plate");
    flag.mast = PartOf(root, "Mast");
    flag.lamp = ShownPart(root, "Lamp");
    flag.plateRadius = PlateRadius;
    SceneObject& cloth = SceneObject::Create("Cloth", &*flag.mast);
    cloth.SetLocalPosition({0, -Socket, 0});
    flag.cloth = cloth.Add<MeshRenderer>(nullptr, Resources::Load<Material>(material::FlagCloth));
    flag.aim = SceneObject::Create("Aim", &root).Add<BoxCollider>();
    flag.aim->SetTrigger(true);
}

} // namespace

void RegisterFlag() { RegisterModel(VaelLandmarks::FlagModelPath, "models/landmarks", Make, Dress); }
