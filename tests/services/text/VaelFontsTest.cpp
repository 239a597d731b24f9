#include "services/text/VaelFonts.h"

#include "TestGame.h"
#include <gtest/gtest.h>

namespace {

std::string Chain(const VaelFonts::Face& font) {
    std::string names;
    for (const auto& behind : font->Fallbacks()) names += behind->name + ", ";
    return names;
}

TEST(VaelFonts, TheReadersOwnChineseCharactersComeFirst) {
    TestGame::StartFresh();
    for (int again = 0; again < 2; again++) {
        VaelLoc::Choose("koreana");
        EXPECT_EQ(Chain(VaelFonts::Bold()),
                  "Jost Bold, Noto Sans KR Bold, Noto Sans JP Bold, Noto Sans SC Bold, Noto Sans TC Bold, "
                  "Noto Emoji Bold, ");
        EXPECT_EQ(VaelFonts::Legacy()->name, "Noto Sans KR Medium");
        VaelLoc::Choose("russian");
        EXPECT_EQ(Chain(VaelFonts::Text()), "Jost Medium, Noto Sans JP Medium, Noto Sans SC Medium, Noto "
                                            "Sans TC Medium, Noto Sans KR Medium, Noto Emoji Medium, ");
        EXPECT_EQ(VaelFonts::Legacy()->name, "Jost Medium");
    }
    EXPECT_EQ(VaelFonts::Hand(), VaelFonts::Hand());
    EXPECT_EQ(Chain(VaelFonts::WorkshopHead()), "Nunito ExtraBold, ");
    EXPECT_EQ(Chain(VaelFonts::WorkshopText()), "Outfit Bold SDF, ");
}

} // namespace
