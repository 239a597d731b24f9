#include "world/crew/WorldTalk.h"
#include "TestCrew.h"
#include "engine/core/Unicode.h"
#include "world/crew/WorldCrew.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

std::string Times(int count, std::string_view text) {
    std::string all;
    while (count-- > 0) all += text;
    return all;
}

TEST(WorldTalk, LinesAreCleaned) {
    for (auto& [typed, clean] : std::vector<std::pair<std::string, std::string>>{
             {"who took my broom", "who took my broom"},
             {"  one\ttwo\n", "one two"},
             {"\x01\x7f\u0085 ", ""},
             {Times(120, " "), ""},
             {Times(130, "a"), Times(120, "a")},
             {Times(61, "😀"), Times(60, "😀")}, // each emoji is two UTF-16 units
             {"a" + Times(60, "😀"), "a" + Times(59, "😀")},
             {"扫\xff帚", "扫\ufffd帚"},
         })
        EXPECT_EQ(WorldTalk::Clean(typed), clean);
}

TEST(WorldTalk, AllHearAndNobodyFloods) {
    TestCrew crew;
    std::vector<std::string> heard;
    for (auto* member : {&crew.host, &crew.other})
        (*member)->talk.Heard.Add([&, member](const CrewSender& from, std::string_view line) {
            EXPECT_EQ(from.machine, crew.guest.machine);
            heard.push_back((member == &crew.host ? "host: " : "other: ") + std::string(line));
        });
    auto say = [&](std::string_view line) {
        crew.guest->talk.Say(line);
        crew.Deliver();
    };
    say("one");
    say("two");
    EXPECT_THAT(heard, testing::UnorderedElementsAre("host: one", "other: one"));
    heard.clear();
    crew.Play(1);
    say("three");
    EXPECT_THAT(heard, testing::UnorderedElementsAre("host: three", "other: three"));

    // A modified game may send lines that this one never would.
    heard.clear();
    crew.Play(1);
    say("\n" + Times(5000, "b"));
    say(" \n");
    ASSERT_EQ(heard.size(), 2u);
    for (const std::string& line : heard) EXPECT_LE(Utf16Length(line), WorldTalk::MaxLength + 7);
}

} // namespace
