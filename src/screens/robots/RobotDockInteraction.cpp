#include "screens/robots/RobotDockInteraction.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "screens/robots/VaelRobotMenu.h"
#include "world/VaelWorld.h"
#include "world/building/StructureMark.h"

void RobotDockInteraction::Offer(Prompts& prompts) {
    VaelWalker& player = prompts.Player();
    StructureId dock = StructureMark::Of(Object());
    if (!VaelRobotMenu::Shows(*player.world, dock, player.UpgradePlayer()) ||
        !prompts.Pressed(VaelInput::Interact, VaelRobotMenu::Name(*player.world, dock)))
        return;
    auto& screen = player.Object().GetOrAdd<VaelRobotMenu>();
    screen.dock = dock;
    screen.Open();
}
