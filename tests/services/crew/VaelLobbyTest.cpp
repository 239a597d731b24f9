#include "services/crew/VaelLobby.h"
#include "TestGame.h"
#include "services/crew/VaelCrew.h"
#include "services/crew/VaelOnline.h"
#include "services/crew/link/CrewLink.h"

#include <gtest/gtest.h>

// Names stand within notices and cards, whose tags would change size and colour of all that follows.
TEST(VaelLobby, CrewmatesNamesHaveNoTags) {
    TestGame::StartFresh();
    VaelOnline::GoOnline();
    for (Stopwatch patience; !VaelOnline::Initialized() && patience.Milliseconds() < 10'000;)
        Frame::Run(1 / 60.0);
    ASSERT_TRUE(VaelOnline::Link());
    VaelLobby::Search(); // it listens from now on
    CrewNews news{.what = CrewNews::What::Crew, .crew = {.code = "ABC123", .facts = {{"name", "<b>Ours"}}}};
    CrewNews::Member ben{.key = KeyPair::Make().open, .facts = {{"name", "<size=500%>Ben"}}};
    news.members = {ben};
    VaelOnline::Link()->Told(news);
    std::string name = VaelLobby::PlayerName(PeerNetwork::IdOf(ben.key));
    EXPECT_TRUE(name.ends_with("Ben"));
    EXPECT_EQ(name.find("<size"), name.npos);
    EXPECT_EQ(VaelLobby::CrewName().find("<b>"), std::string::npos);
    EXPECT_EQ(VaelLobby::PlayerName(VaelCrew::PlayerId(PeerNetwork::IdOf(ben.key))), name);
    EXPECT_EQ(VaelLobby::PlayerName(VaelCrew::LocalPlayerId()), "You");
    EXPECT_EQ(VaelLobby::PlayerName(PlayerId("crew-17")), "A crewmate");
    EXPECT_EQ(VaelLobby::PlayerName(PlayerId()), "A crewmate");
    VaelOnline::ResetState(), VaelLobby::ResetState();
}
