#include "rules/building/EdgeRails.h"
#include "rules/building/StructureKinds.h"
#include "rules/building/VaelDepotBuildDefinition.h"

#include <gtest/gtest.h>

TEST(EdgeRails, RunInsideTheEdgesOfDecks) {
    const VaelFoundationModule& deck = *BuildCatalogue::Find(structure::Foundation)->module;
    auto ends = EdgeRails::EndsOf(deck, 0); // the edge on the −z side
    ASSERT_TRUE(ends);
    EXPECT_LT(Distance(ends->start, {-3.76f, 0.5f, -3.76f}), 1e-4f);
    EXPECT_LT(Distance(ends->end, {3.76f, 0.5f, -3.76f}), 1e-4f);
    auto next = EdgeRails::EndsOf(deck, 1);
    EXPECT_LT(Distance(ends->end, next->start), 1e-4f);
}

TEST(EdgeRails, RiseWithARampButNotWithStairs) {
    const VaelFoundationModule& ramp = *BuildCatalogue::Find(structure::Ramp)->module;
    auto ends = EdgeRails::EndsOf(ramp, 1);
    ASSERT_TRUE(ends);
    EXPECT_NEAR(ends->end.y - ends->start.y, 0.47f, 0.001f);
    const VaelFoundationModule& stairs = *BuildCatalogue::Find(structure::Stairs)->module;
    EXPECT_FALSE(EdgeRails::EndsOf(stairs, 1));
    EXPECT_TRUE(EdgeRails::EndsOf(stairs, 2)); // along the stairs' top
}
