#include "services/text/VaelLoc.h"
#include "engine/core/Application.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/Unicode.h"
#include "engine/resources/Resources.h"
#include "services/settings/VaelUserSettings.h"
#include "services/text/VaelFonts.h"

#include "TestGame.h"
#include <filesystem>
#include <gtest/gtest.h>
#include <regex>
#include <set>
#include <unistd.h>

namespace {

TEST(TranslationTable, ReadsWhatTranslatorsToolsWrite) {
    VaelLoc::Table table =
        VaelLoc::Parse("msgid \"\"\r\nmsgstr \"Language: de\\n\"\r\n\r\n"
                       "# a note\nmsgid \"DUST\"\n#, fuzzy\nmsgstr \"STAUB\"\n"
                       "msgid \"Right behind\"\nmsgstr \"Gleich dahinter\"\n"
                       "msgctxt \"placement\"\nmsgid \"FREE\"\nmsgstr \"FREI\"\n\n"
                       "msgid \"FREE\"\nmsgstr \"GRATIS\"\n\n"
                       "msgid \"\"\n\"two \"\n\"lines\"\nmsgstr \"\"\n\"zwei\\n\"\n\"\\\"Zeilen\\\"\"\n\n"
                       "msgid \"untranslated\"\nmsgstr \"\"\n\n"
                       "msgid \"one\"\nmsgid_plural \"many\"\nmsgstr[0] \"eins\"\nmsgstr[1] \"viele\"\n\n"
                       "#~ msgid \"gone\"\n#~ msgstr \"weg\"\n"
                       "msgid \"last\"\nmsgstr \"tab\\there\"");
    VaelLoc::Table expected = {{"DUST", "STAUB"},
                               {"Right behind", "Gleich dahinter"},
                               {"placement\x04"
                                "FREE",
                                "FREI"},
                               {"FREE", "GRATIS"},
                               {"two lines", "zwei\n\"Zeilen\""},
                               {"last", "tab\there"}};
    EXPECT_EQ(table, expected);
    EXPECT_TRUE(VaelLoc::Parse("").empty());
}

/// Replaces the real German texts with the test's own.
class VaelLocTest : public testing::Test {
protected:
    VaelLocTest() {
        TestGame::StartFresh();
        files::CreateFolder((folder / "Localization").string());
        files::WriteText((folder / "Localization/german.po").string(),
                         "msgid \"Dust\"\nmsgstr \"Staub\"\n\nmsgid \"Blank\"\nmsgstr \"  \"\n\n"
                         "msgid \"{0:N1} of {1} kg\"\nmsgstr \"{0:N1} von {1} kg\"\n\n"
                         "msgid \"{0} broken\"\nmsgstr \"{1} kaputt\"\n\n"
                         "msgid \"Mend the {0}\"\nmsgstr \"{0} flicken\"\n\n"
                         "msgctxt \"placement\"\nmsgid \"Free\"\nmsgstr \"Frei\"\n");
        VaelFonts::Text(); // loads the fonts now, because the test's own folder has none
        before = std::exchange(Application::Facts().assetFolder, folder);
        Resources::UnloadAll();
    }
    ~VaelLocTest() override {
        Application::Facts().assetFolder = before;
        Application::Facts().systemLanguage = "en";
        Resources::UnloadAll();
        std::filesystem::remove_all(folder);
    }
    std::filesystem::path folder = std::filesystem::temp_directory_path() /
                                   ("vael-test-loc-" + std::to_string(getpid())),
                          before;
};

TEST_F(VaelLocTest, ShowsTheTranslationOrElseTheEnglishText) {
    EXPECT_EQ(VaelLoc::T("Dust"), "Dust");
    VaelLoc::Choose("german");
    EXPECT_EQ(VaelLoc::T("Dust"), "Staub");
    EXPECT_EQ(VaelLoc::T("Blank"), "Blank");
    EXPECT_EQ(VaelLoc::T("Unknown"), "Unknown");
    EXPECT_EQ(VaelLoc::T(""), "");
    EXPECT_EQ(VaelLoc::T(std::string("Dust")), "Staub");
    EXPECT_EQ(VaelLoc::C("placement", "Free"), "Frei");
    EXPECT_EQ(VaelLoc::C("price", "Free"), "Free");
    EXPECT_EQ(VaelLoc::T("Free"), "Free");
    EXPECT_EQ(VaelLoc::F("{0:N1} of {1} kg", 1234.56, "B"), "1.234,6 von B kg");
    EXPECT_EQ(VaelLoc::F("{0} broken", 7), "7 broken")
        << "the translation asks for something that isn't there";
    EXPECT_THROW(VaelLoc::F("{1} wrong", 7), FormatError);
    EXPECT_EQ(VaelLoc::F("Mend the {0}", "alten Besen"), "Alten Besen flicken");
    EXPECT_EQ(VaelLoc::Lower("Staub"), "Staub");

    VaelLoc::Choose("turkish");
    EXPECT_EQ(VaelLoc::T("Dust"), "Dust") << "there is no table";
    EXPECT_EQ(VaelLoc::Lower("IRI"), "ırı");
    EXPECT_EQ(VaelLoc::LowerFirst("Ay TOZU"), "ay TOZU");
}

TEST_F(VaelLocTest, FollowsTheChoiceAndElseTheSystem) {
    std::pair<const char*, const char*> systems[] = {
        {"de", "german"},   {"de-AT", "german"},   {"pt-PT", "brazilian"},
        {"zh", "schinese"}, {"zh-HK", "tchinese"}, {"nb", "norwegian"},
        {"ca", "english"},  {"cs", "english"},     {"", "english"}};
    for (auto [system, code] : systems) {
        Application::Facts().systemLanguage = system;
        EXPECT_EQ(VaelLoc::Automatic(), code) << system;
    }
    Application::Facts().systemLanguage = "de";
    VaelUserSettings::Current().language = "klingon"; // a language saved by another version of the game
    EXPECT_EQ(VaelLoc::Code(), "german");
    VaelLoc::Choose("portuguese");
    EXPECT_EQ(VaelLoc::Code(), "portuguese");
    EXPECT_EQ(VaelUserSettings::Load().language, "portuguese");
    VaelLoc::Choose("klingon");
    EXPECT_EQ(VaelLoc::Code(), "german");
    EXPECT_EQ(VaelLoc::Choice(), "");
}

TEST_F(VaelLocTest, TellsOfEveryChoiceAfterAllHasChanged) {
    std::vector<std::string> heard;
    VaelLoc::Changed().Add([&] { heard.emplace_back(VaelLoc::T("Dust")); });
    std::string_view kept = VaelLoc::T("Dust");
    EXPECT_TRUE(heard.empty()) << "a screen that is being built must not build itself again";
    VaelLoc::Choose("german");
    kept = VaelLoc::T("Dust");
    VaelLoc::Choose("english");
    VaelLoc::Choose("english");
    EXPECT_EQ(heard, (std::vector<std::string>{"Staub", "Dust", "Dust"}));
    EXPECT_EQ(kept, "Staub") << "a text outlives its language";
}

// The game's real translations

std::set<std::string> Places(const std::string& text) {
    static const std::regex place(R"(\{(\d+)|<[^>]*>)");
    std::set<std::string> found;
    for (std::sregex_iterator i(text.begin(), text.end(), place), end; i != end; ++i)
        found.insert((*i)[1].matched ? (*i)[1].str() : (*i)[0].str());
    return found;
}

TEST(Translations, HaveTheirPlaceholdersAndAllTheirLetters) {
    TestGame::StartFresh();
    int tables = 0;
    for (const VaelLoc::Language& language : VaelLoc::Languages) {
        auto file = Resources::File(Format("Localization/{}.po", language.code));
        if (!file) continue;
        tables++;
        VaelLoc::Choose(language.code);
        for (auto& [key, translation] : VaelLoc::Parse(file->Text())) {
            EXPECT_EQ(Places(key), Places(translation)) << language.code << ": " << translation;
            for (const auto& font :
                 {VaelFonts::Text(), VaelFonts::WorkshopHead(), VaelFonts::WorkshopCaps()}) {
                for (std::string_view rest = translation; !rest.empty();) {
                    char32_t letter = TakeCharacter(rest);
                    if (letter <= ' ') continue;
                    ASSERT_TRUE(font->FaceFor(letter).GlyphOf(letter))
                        << language.code << ": no font has U+" << std::hex << uint32_t(letter) << " of "
                        << translation;
                }
            }
        }
    }
    EXPECT_GE(tables, 2);
}

} // namespace
