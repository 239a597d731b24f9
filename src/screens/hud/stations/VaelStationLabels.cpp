#include "screens/hud/stations/VaelStationLabels.h"
#include "engine/core/NotBuiltYet.h"
#include "engine/graphics/Camera.h"
#include "play/capsules/stations/VaelCollector.h"
#include "play/capsules/stations/VaelDustStation.h"
#include "play/capsules/stations/VaelStationBuildings.h"
#include "play/player/walker/VaelWalker.h"
#include "rules/places/MoonPlace.h"
#include "screens/hud/overlay/VaelOverlayCanvas.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"

#include <cmath>

namespace {
constexpr double SeenWithin = 250; // metres
constexpr double Above = 1.85;     // the station's receiver
constexpr float Aside = 100;       // pixels to the left of its place
constexpr Vec2 Size(250, 24);
} // namespace

void VaelStationLabels::LateUpdate() {
    NOT_BUILT_YET("the compass, which takes the place of the stations' labels");
    const VaelWalker& player = *Object().Get<VaelWalker>();
    const auto* buildings = player.world ? player.world->Object().Get<VaelStationBuildings>() : nullptr;
    if (!buildings || !player.viewCamera) return;
    labels.resize(buildings->All().size());
    for (size_t i = 0; i < labels.size(); i++) {
        const Ref<VaelCollector>& building = buildings->All()[i];
        if (!building || !building->receiver) continue;
        DVec3 place = building->receiver->Object().ExactPosition();
        Show(labels[i], place + DVec3(MoonPlace::UpAt(place)) * Above,
             player.SeesDisplay() && player.IsFirstPersonView());
    }
}

void VaelStationLabels::Show(Label& label, DVec3 place, bool allowed) {
    const Camera& camera = *Object().Get<VaelWalker>()->viewCamera;
    double away = glm::distance(camera.Object().ExactPosition(), place);
    Vec3 seen = allowed && away < SeenWithin ? camera.WorldToScreen(place) : Vec3(0);
    const Element& root = VaelOverlayCanvas::Root();
    Vec2 corner = root.FromScreen(Vec2(seen)) - Vec2(root.Rect().x, root.Rect().y) - Vec2(Aside, 0);
    Vec2 room = root.RectSize() - Size;
    bool whole = corner.x >= 0 && corner.x <= room.x && corner.y >= Size.y && corner.y <= root.RectSize().y;
    if (seen.z <= 0 || !whole) {
        if (label.text) label.text->Object().SetActive(false);
        return;
    }
    if (!label.text) {
        label = {};
        label.text = VaelOverlayCanvas::Label("Dust station tag", Vec2(0), {0, 1}, Size, 14,
                                              Colour{1, 0.75f, 0.4f, 1});
        label.text->SetAlignment(AlignX::Left, AlignY::Top);
        label.text->SetShadow(TextShadow{{0.03f, 0.05f, 0.085f, 0.9f}, {0, -0.3f}, 0.3f, 0.3f});
    }
    label.text->Object().SetActive(true);
    label.text->GetElement().SetPosition(corner);
    int metres = int(std::lrint(away));
    if (metres == label.metres) return;
    label.metres = metres;
    label.text->SetText(VaelLoc::F("DUST STATION  {0:0} m", metres));
}

void VaelStationLabels::OnDisabled() {
    for (Label& label : labels) {
        if (label.text) label.text->Object().Destroy();
    }
    labels.clear();
}
