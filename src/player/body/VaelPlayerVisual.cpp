#include "player/body/VaelPlayerVisual.h"
#include "engine/animation/Animator.h"

Vec3 VaelPlayerVisual::ModelRest() const { return animator ? animator->Object().LocalPosition() : Vec3(0); }
void VaelPlayerVisual::WarmHeldTool(const ToolPtr&) {}
void VaelPlayerVisual::Update() {}
void VaelPlayerVisual::LateUpdate() {}
void VaelPlayerVisual::OnEnabled() {}
void VaelPlayerVisual::OnDisabled() {}
