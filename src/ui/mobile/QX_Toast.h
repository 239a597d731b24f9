#pragma once
#include "Game.h"
#include "engine/tasks/Routine.h"
#include "engine/ui/Element.h"

#include <string_view>

namespace engine {
class Group;
class Text;
} // namespace engine

/// One sentence over everything else, for about four seconds: why an advert can't be shown. A new one
/// replaces the last. Texts are passed translated.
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
