#include "screens/mobile/AdvertCurtain.h"
#include "engine/core/Application.h"
#include "rules/numbers/CanvasOrders.h"
#include "services/mobile/TarvikServices.h"

AdvertCurtain::AdvertCurtain() {
    closedBy = nullptr;
    shade = 1;
    hidesBanner = true;
    order = canvasOrder::Adverts;
}

void AdvertCurtain::Boot() {
    static Ref<AdvertCurtain> curtain;
    if (!Application::Mobile() || curtain) return;
    SceneObject& object = SceneObject::Create("Tarvik Services");
    object.SurviveSceneChanges();
    curtain = object.Add<AdvertCurtain>();
    TarvikServices::FullscreenChanged().Add([](bool begun) {
        if (curtain) begun ? curtain->Open() : curtain->Close();
    });
}

void AdvertCurtain::Animate() { TarvikServices::Watch(); }
