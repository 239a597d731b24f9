#pragma once
#include "ui/screen/Screen.h"

#include <memory>
#include <string>

namespace engine {
class SceneLoad;
}

/// The first thing that a player sees, except in the mobile edition: the studio's name on black, while the
/// first scene loads behind it. Pressing a key or button ends it as soon as the scene has loaded.
class VaelStudioIntro final : public Screen {
    COMPONENT(VaelStudioIntro, Screen);

public:
    explicit VaelStudioIntro(std::string scene);

    static void Play(std::string scene);
    static bool Active(); ///< whether it still hides the scene completely

protected:
    void Build() override;
    void Animate() override;
    bool Back() override { return true; }

private:
    Routine Run();
    bool Prepare();

    std::string scene;
    std::shared_ptr<SceneLoad> load;
    bool sceneRests = true; ///< whether to call `VaelLoadingScreen::RestScene` in each frame
    Ref<Group> black, words;
};
