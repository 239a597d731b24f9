#include "engine/ui/Interface.h"
#include "engine/core/Time.h"
#include "engine/scene/Frame.h"
#include "engine/ui/CanvasBuilder.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Selectable.h"

namespace engine {

void Interface::Start() {
    Frame::Hook(FrameStep::Input, &EventSystem::Step);
    Frame::Hook(FrameStep::Canvases, &Interface::Draw);
}

void Interface::Reset() { EventSystem::Reset(); }

void Interface::Draw() {
    Canvas::BeforeDrawing()();
    for (ScrollView* view : FindAll<ScrollView>()) view->Step(Time::UnscaledDelta());
    for (Selectable* control : FindAll<Selectable>()) control->ShowState();
    Graphic::FadeTints(Time::UnscaledDelta());
    Canvas::UpdateLayouts();
    CanvasBuilder::ShowAll();
}

} // namespace engine
