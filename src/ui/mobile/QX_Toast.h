#pragma once
#include "Game.h"
#include "engine/tasks/Routine.h"
#include "engine/ui/Element.h"

#include <string_view>

namespace engine {
class Group;
class Text;
} // namespace engine

/// Shows one sentence over the open screens for about four seconds, such as why no advert can be shown. A new
/// sentence replaces the last one. It must already be translated.
class QX_Toast final : public Component {
    COMPONENT(QX_Toast);

public:
    static void Show(std::string_view message);

private:
    void Build();
    Routine Play();

    Ref<Element> panel;
    Ref<Group> fade;
    Ref<Text> text;
    RoutineHandle playing;
};
