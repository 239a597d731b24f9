#pragma once
#include "Game.h"
#include "engine/scene/Component.h"
#include "engine/tasks/Task.h"
#include "engine/ui/Group.h"
#include "engine/ui/Text.h"

class VaelWorld;

/// Shows "SAVING" in a corner of the screen during saves that the player should know about, and a warning for
/// as long as the last save has failed or is waiting for a slow disk. On the player's object.
class VaelSaveIndicator final : public Component {
    COMPONENT(VaelSaveIndicator);

public:
    void LateUpdate();
    float Opacity() const { return fade ? fade->Alpha() : 0; }

protected:
    void OnStart() override;
    void OnDestroyed() override;

private:
    void Follow(VaelWorld* world);
    void OnSave(const Task<void>& save);
    void Show(std::string_view text, bool busy);

    Ref<Group> fade;
    Ref<Element> box, ring;
    Ref<Text> words;
    Ref<VaelWorld> followed;
    Task<void> save; ///< the newest save that is shown
    bool showing = false;
    double shownAt = -10, hiddenAt = -10; ///< unscaled time
};
