#include "play/onboarding/VaelCinematicHud.h"
#include "play/player/walker/VaelWalker.h"
#include "services/input/VaelInput.h"
#include "services/session/VaelSession.h"

namespace {

constinit struct {
    bool wanted = false; ///< the player wants the display hidden, also in the next world
    bool hiding = false;
} now;

} // namespace

bool VaelCinematicHud::Hiding() { return now.hiding; }
void VaelCinematicHud::ResetState() { now = {}; }
void VaelCinematicHud::OnDisabled() { now.hiding = false; }

void VaelCinematicHud::Update() {
    const Keyboard* keys = VaelInput::PlayKeyboard();
    if (keys && keys->Pressed(Key::F5)) now.wanted = !now.wanted;
    const VaelWalker& walker = *Object().Get<VaelWalker>();
    now.hiding = now.wanted && !walker.MenuBlocked() && !walker.Building() && !VaelSession::Covered();
}
