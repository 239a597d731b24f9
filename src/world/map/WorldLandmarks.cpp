#include "world/map/WorldLandmarks.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "world/VaelWorld.h"
#include "world/crew/WorldCrew.h"
#include "world/save/WorldProgress.h"

struct WorldLandmarks::Landmarks {
    static constexpr CrewKind Kind{CrewMessage::Landmarks, Way::FromHost};
    std::vector<std::string> raised;
    template <class V> void Visit(V& v) {
        v.List(raised, 4'096, "Landmarks", [&](auto& id) {
            v(id);
            v.Check(PlayerId::ValidText(id) && id.size() <= 64, "Landmark");
        });
    }
};

void WorldLandmarks::Listen() {
    world.crew.Repeats<Landmarks>(1, 10, [this] { return Landmarks{{raised.begin(), raised.end()}}; });
    world.crew.Hears<Landmarks>([this](auto&, auto& told) {
        for (const std::string& id : told.raised) Raise(id);
    });
}

void WorldLandmarks::Raise(std::string_view id) {
    if (!raised.emplace(id).second) return;
    world.progress.MarkDirty();
    Raised(id);
}

void WorldLandmarks::Restore(const VaelLooseDustSnapshot& from) {
    raised = {from.raisedLandmarks.begin(), from.raisedLandmarks.end()};
}

void WorldLandmarks::Snapshot(VaelLooseDustSnapshot& to) const {
    to.raisedLandmarks = {raised.begin(), raised.end()};
}
