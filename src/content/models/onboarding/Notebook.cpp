#include "content/kit/ModelLibrary.h"
#include "content/models/onboarding/Onboarding.h"
#include "engine/graphics/Material.h"
#include "engine/resources/Resources.h"
#include "rules/onboarding/PageCurl.h"

using namespace notebook;

void RegisterStationeryLook(const char* path, Colour colour, float gloss, float specular) {
    Resources::Register<Material>(path, [=] {
        auto look = std::make_shared<Material>("Vael/Notebook");
        look->Set("_BaseColor", colour);
        look->Set("_Gloss", gloss);
        look->Set("_Specular", specular);
        return look;
    });
}

namespace {

constexpr const char *Board = "Vael/HowToPlay/Board", *Elastic = "Vael/HowToPlay/Elastic",
                     *Wire = "Vael/HowToPlay/Wire", *PenBody = "Vael/HowToPlay/PenBody",
                     *PenCap = "Vael/HowToPlay/PenCap";

/// A cover, hinged at x = 0. It is modelled `apart` metres from the other parts, which would put it in the
/// shade.
void AddCover(Model& model, const char* name, float apart) {
    ModelPart& cover = model.Part(name, {apart, 0, 0});
    Contour outline = Contour::Rectangle({CoverWidth, CoverHeight}, PageCorner);
    cover.Add(Board, Extrude(outline, CoverThickness, 0.0008f), At(CoverWidth / 2, -CoverThickness / 2, 0));
}

void MakeNotebook(Model& model) {
    AddCover(model, "Notebook_FrontCover", 1);
    AddCover(model, "Notebook_BackCover", 2);
    // An elastic strap, which the field manual doesn't show.
    model.Part("Notebook_Strap", {3, 0, 0})
        .Add(Elastic, Box({0.006f, 0.0006f, CoverHeight + 0.001f}, 0.0002f));

    ModelPart& binding = model.Part("Notebook_Binding");
    constexpr int Rings = 11;
    for (int i = 0; i < Rings; i++) {
        float z = (float(i) - (Rings - 1) / 2.0f) * 0.0185f;
        for (float side : {-0.0016f, 0.0016f})
            binding.Add(Wire, Ring(RingRadius, 0.0006f), At(0, 0, z + side) * Turned(Right, 90));
    }

    // The pen is stuck through the rings.
    ModelPart& pen = model.Part("Notebook_Pen", {0, 0, 0.012f});
    Mat4 along = Turned(Right, 90);
    pen.Add(PenBody, Drum(0.0036f, 0.1f, 0.0008f), At(0, 0, -0.075f) * along);
    pen.Add(PenCap, Drum(0.004f, 0.045f, 0.0012f), At(0, 0, 0.025f) * along);
    pen.Add(PenCap, Box({0.0016f, 0.0008f, 0.034f}, 0.0003f), At(0, 0.0052f, 0.048f));
    pen.Add(Wire, Lathe(Contour::Profile({{0, 0}, {0.0007f, 0}, {0.0032f, 0.009f}, {0, 0.009f}})),
            At(0, 0, -0.084f) * along);
}

} // namespace

void RegisterFieldManual() {
    RegisterStationeryLook(Board, Colour::Bytes(38, 54, 74), 16, 0.07f);
    RegisterStationeryLook(Elastic, Colour::Bytes(222, 108, 30), 12, 0.03f);
    RegisterStationeryLook(Wire, Colour::Bytes(176, 184, 194), 60, 0.5f);
    RegisterStationeryLook(PenBody, Colour::Bytes(235, 232, 224), 70, 0.3f);
    RegisterStationeryLook(PenCap, Colour::Bytes(226, 112, 30), 60, 0.3f);
    RegisterModel("Vael/HowToPlay/Notebook", "models/onboarding", MakeNotebook);
    RegisterManualPictures();
    RegisterManualSounds();
}
