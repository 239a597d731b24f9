#include "play/conveyors/machines/MachineLoading.h"
#include "play/audio/VaelPlayerAudio.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "world/VaelWorld.h"
#include "world/conveyors/WorldMachines.h"

static constexpr float NoticeSeconds = 1.6f;

void OfferLoading(Prompts& prompts, std::string_view title, StructureId machine) {
    VaelWalker& player = prompts.Player();
    PlayerId id(player.UpgradePlayer());
    WorldMachines& machines = player.world->machines;
    Answer may = machines.MayLoad(id, machine);
    if (!prompts.Pressed(VaelInput::Interact, may ? title : may.Text(), bool(may))) return;
    Answer loaded = machines.ProductionOf(machine) ? machines.LoadProcessor(id, machine)
                                                   : machines.LoadPackager(id, machine);
    prompts.Notice(loaded.Text(), NoticeSeconds);
    if (auto* audio = player.Object().Get<VaelPlayerAudio>())
        audio->PlayEffect(loaded ? VaelSound::VehicleDump : VaelSound::UiError, loaded ? 0.6f : 0.5f);
}
