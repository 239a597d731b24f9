#include "services/session/CommandLine.h"
#include "engine/core/Application.h"
#include "engine/core/Finally.h"

#include <gmock/gmock.h>

// Otherwise the game starts under an old name, or looks for friends in the wrong place, and nobody learns
// why.
TEST(CommandLine, SaysWhatItDoesNotUnderstand) {
    auto& arguments = Application::Facts().arguments;
    Finally restore([before = arguments] { Application::Facts().arguments = before; });
    const struct {
        std::vector<std::string> arguments;
        const char* says; ///< a part of the sentence; none if the game starts
    } cases[] = {
        {{}, nullptr},
        {{"--developer", "--name", "-=Anna=-", "--mobile"}, nullptr},
        {{"--nmae", "Anna"}, "\"--nmae\""},
        {{"--name", "Anna", "Smith"}, "\"Smith\""},
        {{"--name", "--mobile"}, "write --name NAME"},
        {{"--service", "1.2.3.4:47811 abc"}, nullptr},
        {{"--service", "1.2.3.4:47811", "abc", "--name", "Anna"}, nullptr},
        {{"--service", "1.2.3.4:47811", "--name", "Anna"}, "the key is missing"},
        {{"--service", "1.2.3.4"}, "the port and the key are missing"},
        {{"-vaelbench", "world", "-vaelbench-at", "-1,2,3", "-vaelbench-overview"}, nullptr},
    };
    for (auto& given : cases) {
        arguments = given.arguments;
        std::string mistake = CommandLine::Mistake();
        if (given.says)
            EXPECT_THAT(mistake, testing::HasSubstr(given.says));
        else
            EXPECT_EQ(mistake, "");
    }
}
