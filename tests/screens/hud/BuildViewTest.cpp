#include "screens/hud/panel/BuildView.h"
#include "TestGame.h"

#include <gtest/gtest.h>

TEST(BuildView, SplitsWhatTheToolSays) {
    struct Case {
        const char *line, *step, *details;
    };
    for (const Case& c : {
             Case{"Not enough money", "Not enough money", ""},
             Case{"PLACE  $40  ·  LEVEL  /  U-TURN", "PLACE  $40", "LEVEL   ·   U-TURN"},
             Case{"Aim at its end.  X  remove mode", "Aim at its end", "X  remove mode"},
             Case{"Wall removed  ·  $5 back.  Go on", "Wall removed", "$5 back.  Go on"},
             Case{"Blocked by a wall.  ·  RISES 1 m", "Blocked by a wall", "RISES 1 m"},
             Case{"Still looking...", "Still looking...", ""},
             Case{"端を狙います。  X  撤去", "端を狙います", "X  撤去"},
         }) {
        EXPECT_EQ(BuildView::Split(c.line), (BuildView::Lines{c.step, c.details})) << c.line;
    }
}

TEST(BuildView, WritesCapitalsButForTagsAndMetres) {
    TestGame::StartFresh();
    EXPECT_EQ(BuildView::Capitals("<b>place</b> 12 m belt, 3 metres, 12 ms, 2.5 m"),
              "<b>PLACE</b> 12 m BELT, 3 METRES, 12 MS, 2.5 m");
}
