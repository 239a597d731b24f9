#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "engine/tasks/Task.h"
#include "services/crew/PlayerId.h"

#include <map>
#include <string_view>

class IVaelLandmarkView;
class VaelWorld;

/// Shows the flags and survey sites that are near the player, and celebrates what is raised. On the world's
/// object.
class VaelLandmarkField final : public Component {
    COMPONENT(VaelLandmarkField);

public:
    void Update();
    IVaelLandmarkView* ViewOf(int landmark) const; ///< null while it isn't shown

protected:
    void OnStart() override;

private:
    struct View {
        Task<void> loading;
        Ref<SceneObject> object;
    };
    void Refresh(int landmark);
    void Create(int landmark, View& view);
    void Celebrate(std::string_view id, PlayerId player);
    void CelebrateOwn(int landmark, DVec3 head) const;
    void CelebrateCrewmate(int landmark, DVec3 head) const;
    void Lowered(std::string_view id);

    std::map<int, View> views;
    double next = 0; ///< unscaled time when all landmarks are refreshed next
};
