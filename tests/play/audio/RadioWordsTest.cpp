#include "play/audio/radio/RadioWords.h"
#include "TestGame.h"
#include "rules/audio/VaelRadioCommand.h"
#include "services/crew/VaelCrew.h"
#include "services/crew/VaelOnline.h"
#include "services/text/VaelLoc.h"

#include <gtest/gtest.h>

namespace {

TEST(RadioWords, ThePlayerHasTheirNameWhereYouTakesAnotherVerb) {
    TestGame::StartFresh();
    VaelRadioState radio;
    radio.by = VaelCrew::LocalPlayerId();
    radio.lastOp = int(VaelRadioOp::SaveMix);
    EXPECT_EQ(radio::LastChange(radio), "You saved the queue as a mix");
    VaelLoc::Choose("french");
    EXPECT_EQ(radio::LastChange(radio), VaelOnline::PersonaName() + " enregistre la file comme mix");
}

TEST(RadioWords, MixesThatTheGameNamedAreInThePlayersLanguage) {
    TestGame::StartFresh();
    std::string own = radio::MixName();
    EXPECT_EQ(radio::MixTitle(own, 0), own);
    VaelLoc::Choose("polish");
    EXPECT_EQ(radio::MixTitle(own, 0), "Miks: " + VaelOnline::PersonaName());
    EXPECT_EQ(radio::MixTitle("Mix 2", 1), "Miks 2");
    EXPECT_EQ(radio::MixTitle("Work", 1), "Work");
}

} // namespace
