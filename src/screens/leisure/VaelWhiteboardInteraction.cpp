#include "screens/leisure/VaelWhiteboardInteraction.h"
#include "play/leisure/board/VaelWhiteboard.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "screens/leisure/BoardScreen.h"
#include "services/text/VaelLoc.h"

void VaelWhiteboardInteraction::Offer(Prompts& prompts) {
    auto* board = Object().Get<VaelWhiteboard>();
    if (board->Station() >= 0 && prompts.Pressed(VaelInput::Interact, VaelLoc::T("Draw on the whiteboard")))
        prompts.Player().Object().GetOrAdd<BoardScreen>().Draw(*board);
}
