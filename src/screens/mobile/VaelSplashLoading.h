#pragma once
#include "engine/tasks/Routine.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/screen/Screen.h"

#include <string>

class VaelNightSky;

/// The first thing that players of the mobile edition see, instead of the studio's name: the moon, and the
/// progress of loading. Meanwhile the remote settings arrive, the shaders are prepared and the menu loads.
class VaelSplashLoading final : public Screen {
    COMPONENT(VaelSplashLoading, Screen);

public:
    explicit VaelSplashLoading(std::string scene = {});

    static void Play(std::string scene);
    static bool Active();

private:
    void Build() override;
    void Animate() override;
    bool Back() override { return true; }
    Routine Run();
    void Show(float share, std::string_view line);

    std::string scene;
    Ref<Group> all;
    Ref<VaelNightSky> sky;
    Ref<Image> fill;
    Ref<Text> percentage, status;
    bool sceneRests = true; ///< calls `RestScene` in every frame, until the scene's materials are prepared
    int shown = -1;         ///< percentage now on the screen
};
