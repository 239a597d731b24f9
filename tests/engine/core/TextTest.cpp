#include "engine/core/ComposeText.h"
#include "engine/core/Date.h"
#include "engine/core/Decimal.h"
#include "engine/core/Unicode.h"

#include <cmath>
#include <cstdlib>
#include <gtest/gtest.h>

using namespace engine;

TEST(Unicode, CountsAndCutsInUtf16Units) {
    EXPECT_EQ(Utf16Length("aé€😀"), 5u);
    EXPECT_EQ(Utf16Length("a\xff"), 2u);
    const char* cuts[] = {"", "a", "aé", "aé€", "aé€", "aé€😀", "aé€😀"};
    for (size_t units = 0; units < std::size(cuts); units++) EXPECT_EQ(CutUtf16("aé€😀", units), cuts[units]);
    EXPECT_EQ(Trim(" \t\u00a0 a b\u2003\n"), "a b");
    EXPECT_TRUE(IsBlank(" \u3000"));
}

TEST(NumberText, FollowsPatterns) {
    struct Case {
        Number value;
        const char *pattern, *text;
    };
    for (auto& [value, pattern, text] :
         std::initializer_list<Case>{{0.5, "0", "1"},
                                     {-0.5, "0", "-1"},
                                     {-0.4, "0", "0"},
                                     {1234.5, "0", "1235"},
                                     {0.0, "0.##", "0"},
                                     {2.0, "0.##", "2"},
                                     {2.5f, "0.##", "2.5"},
                                     {2.675f, "0.##", "2.68"},
                                     {1.005, "0.00", "1.01"},
                                     {0.1 + 0.2, "0.######", "0.3"},
                                     {0.0004, "0.000", "0.000"},
                                     {0.0005, "0.000", "0.001"},
                                     {999.96, "0.0", "1000.0"},
                                     {1234567, "#,0", "1,234,567"},
                                     {123, "#,0", "123"},
                                     {999999.995, "#,0.00", "1,000,000.00"},
                                     {1234.5, "N0", "1,235"},
                                     {0, "N2", "0.00"},
                                     {42, "D5", "00042"},
                                     {-123456, "D5", "-123456"},
                                     {0.25, "#.##", ".25"},
                                     {INT64_MIN, "", "-9223372036854775808"},
                                     {0.1f, "", "0.1"},
                                     {1e21, "", "1000000000000000000000"},
                                     {Decimal("1234.565"), "#,0.00", "1,234.57"},
                                     {Decimal("0.05"), "0.0", "0.1"},
                                     {double(INFINITY), "0.0", "∞"}}) {
        EXPECT_EQ(NumberText(value, pattern), text) << pattern;
    }
    for (const char* pattern : {"0 kg", "N", "Nx", "D-1", "0.0.0", "X"})
        EXPECT_THROW(NumberText(1, pattern), FormatError);
    EXPECT_THROW(NumberText(1.5, "D5"), FormatError);
}

TEST(NumberText, ReadsNumbersAsPeopleTypeThem) {
    EXPECT_EQ(ParseNumber(" +1.5e3\t"), 1500);
    EXPECT_EQ(ParseInt(" -12 "), -12);
    for (const char* text : {"", "1,5", "1 5", "inf", "nan", "+-1", "1e999", "0x10"})
        EXPECT_FALSE(ParseNumber(text)) << text;
    for (const char* text : {"2147483648", "1.0", "a"}) EXPECT_FALSE(ParseInt(text)) << text;
}

TEST(Culture, WritesAsEachLanguageDoes) {
    setenv("TZ", "UTC", 1);
    LocalTime time = ToLocalTime(638'713'983'000'000'000); // 2 January 2025, 07:05
    struct Case {
        const char *name, *number, *day, *clock;
    };
    for (auto [name, number, day, clock] : {Case{"en-GB", "1,234.5", "2 Jan", "07:05"},
                                            {"fr-FR", "1\u00a0234,5", "2 janvier", "07:05"},
                                            {"de-DE", "1.234,5", "2. Januar", "07:05"},
                                            {"pl-PL", "1\u00a0234,5", "2 stycznia", "07:05"},
                                            {"es-MX", "1,234.5", "2 de enero", "07:05"},
                                            {"fi-FI", "1\u00a0234,5", "2. tammikuuta", "07.05"},
                                            {"ja-JP", "1,234.5", "1月2日", "07:05"},
                                            {"tr-TR", "1.234,5", "2 Ocak", "07:05"}}) {
        const Culture& culture = FindCulture(name);
        EXPECT_EQ(NumberText(1234.5, "N1", culture), number);
        EXPECT_EQ(DayText(time, culture), day);
        EXPECT_EQ(ClockText(time, culture), clock);
    }
    EXPECT_EQ(ToLocalTime(638'713'983'000'000'000 + 24 * 3600 * TicksPerSecond).dayNumber,
              time.dayNumber + 1);
}

TEST(Culture, ChangesCaseAndSorts) {
    const Culture& turkish = FindCulture("tr-TR");
    EXPECT_EQ(ToUpper("istasyon"), "ISTASYON");
    EXPECT_EQ(ToUpper("istasyon", turkish), "İSTASYON");
    EXPECT_EQ(ToLower("IĞDIR", turkish), "ığdır");
    EXPECT_EQ(UpperFirst("éclair noir"), "Éclair noir");
    EXPECT_EQ(LowerFirst("ÉCLAIR"), "éCLAIR");
    EXPECT_EQ(UpperFirst(""), "");
    EXPECT_LT(CompareIgnoringCase("anna", "Zoë"), 0);
    EXPECT_EQ(CompareIgnoringCase("ZOË", "zoë"), 0);
    EXPECT_GT(CompareIgnoringCase("Ärla", "Zoe", FindCulture("sv-SE")), 0);
    EXPECT_LT(CompareIgnoringCase("Ärla", "Zoe", FindCulture("de-DE")), 0);
}

TEST(ComposeText, FillsSentences) {
    const Culture& german = FindCulture("de-DE");
    EXPECT_EQ(ComposeText("{1:0.0} kg, {0} {{{2:D5}}}", {"Staub", 12.25, 42}, german),
              "12,3 kg, Staub {00042}");
    EXPECT_EQ(ComposeText("{0:N2}", {Decimal("1234.5")}, german), "1.234,50");
    for (const char* broken : {"{", "}", "{0", "{}", "{2}", "{-1}", "{x}", "{0,5}", "{99999999999999999999}",
                               "{1:0,0.0 kg}", "{0}}"}) {
        EXPECT_THROW(ComposeText(broken, {"a", 1}), FormatError) << broken;
    }
}
