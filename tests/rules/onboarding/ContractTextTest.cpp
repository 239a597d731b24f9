#include "rules/onboarding/ContractText.h"

#include <gtest/gtest.h>

using Block = ContractText::Block;
using Kind = Block::Kind;

TEST(ContractText, ReadsEveryFormOfLine) {
    ContractText contract = ContractText::Parse("# The Division\r\n"
                                                "\n"
                                                "**Some Contract**\n"
                                                "*Read it.*\n"
                                                "You *do* it, 2*3 times.\n"
                                                "---\n"
                                                "**12. Duties**\n"
                                                "- All of **the** moon, *really*.\n"
                                                "**Declaration**\n"
                                                "**[ Yes ]**\n"
                                                "**[No]**\n"
                                                "**Date:** *today*\n"
                                                "**Division signature:** B. B.\n"
                                                "**Employee signature:**\n"
                                                "lost\n"
                                                "*Welcome!*");
    EXPECT_EQ(contract.title, "The Division");
    EXPECT_EQ(contract.subtitle, "Some Contract");
    EXPECT_EQ(contract.note, "Read it.");
    EXPECT_EQ(contract.date, "today");
    EXPECT_EQ(contract.division, "B. B.");
    EXPECT_EQ(contract.footer, "Welcome!");
    EXPECT_EQ(contract.buttons, (std::vector<std::string>{"Yes", "No"}));
    EXPECT_EQ(contract.blocks,
              (std::vector<Block>{{Kind::Paragraph, "", "You <i>do</i> it, 2*3 times."},
                                  {Kind::Clause, "12", "Duties"},
                                  {Kind::Bullet, "", "All of <b>the</b> moon, <i>really</i>."},
                                  {Kind::Heading, "", "Declaration"}}));
}

// Whatever an author writes must do no harm, and even an empty text gets a title.
TEST(ContractText, NothingBreaksIt) {
    EXPECT_FALSE(ContractText::Parse("").title.empty());
    for (const char* odd :
         {"*", "**", "***", "****", "** **", "**1.**", "**[]**", "- ", "#", "x *", "x **a", "x * *"})
        EXPECT_LE(ContractText::Parse(std::string("x\n") + odd).blocks.size(), 2u) << odd;
}
