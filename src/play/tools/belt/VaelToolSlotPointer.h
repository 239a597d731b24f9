#pragma once
#include "Game.h"
#include "engine/scene/Component.h"

#include <functional>

class VaelToolbelt;
namespace engine {
struct PointerEvent;
}

/// Makes a slot of the tool belt clickable on the display. The code that builds the slot sets the fields.
class VaelToolSlotPointer final : public Component {
    COMPONENT(VaelToolSlotPointer);

public:
    Ref<VaelToolbelt> owner;
    int slot = 0;
    std::function<void()> chosen;

protected:
    void OnCreated() override;

private:
    void OnPressed(PointerEvent& press);
};
