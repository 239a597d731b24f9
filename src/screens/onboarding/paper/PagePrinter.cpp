#include "screens/onboarding/paper/PagePrinter.h"
#include "engine/text/GlyphAtlas.h"
#include "screens/onboarding/paper/PaperStage.h"

namespace {
constexpr float Scale = 0.001f; // metres per canvas unit
}

PagePrinter::PagePrinter(SceneObject& parent, Vec2 size, DVec3 place) {
    SceneObject& root = SceneObject::Create("Page printer", &parent);
    root.SetLocalPosition(place);
    SceneObject& paper = SceneObject::Create("Page", &root);
    paper.SetLocalScale(Vec3(Scale));
    canvas = paper.Add<engine::Canvas>();
    canvas->SetInWorld(true);
    canvas->SetShown(false); // shown only while it is printed
    canvas->SetTakesPointer(false);
    paper.Get<Element>()->SetSize(size);

    SceneObject& eye = SceneObject::Create("Page camera", &root);
    eye.SetLocalPosition({0, 0, -1});
    camera = eye.Add<Camera>();
    camera->use = CameraUse::Preview;
    camera->orthographicHeight = size.y * Scale;
    camera->nearPlane = 0.5f;
    camera->farPlane = 1.5f;
    camera->layers = 1u << PaperStage::PrintLayer;
    camera->order = -1; // before the cameras that show the pages
    camera->sky = camera->shadows = false;
    camera->background = Colour(0, 0, 0, 0);
    camera->SetEnabled(false);
    root.SetLayerOfTree(PaperStage::PrintLayer);
}

bool PagePrinter::LettersReady() { return !GlyphAtlas::Waiting(); }

void PagePrinter::Print(std::shared_ptr<RenderTexture> into) {
    camera->target = std::move(into);
    canvas->SetShown(true);
    canvas->DrawNow();
    canvas->SetShown(false);
    camera->RenderOnce();
}
