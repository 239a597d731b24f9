#include "rules/building/VaelDepotBuildDefinition.h"

#include <gtest/gtest.h>

TEST(BuildCatalogue, TakesKindsForAWhile) {
    const int last = BuildCatalogue::LargestKind(), guest = last + 1;
    EXPECT_FALSE(BuildCatalogue::Find(0));
    BuildCatalogue::Put(guest, {.displayName = "Old post", .modelTemplate = {}, .previewMaterial = {}});
    EXPECT_EQ(BuildCatalogue::Find(guest)->displayName, "Old post");
    EXPECT_EQ(BuildCatalogue::LargestKind(), guest);
    BuildCatalogue::ResetState();
    EXPECT_FALSE(BuildCatalogue::Find(guest));
    EXPECT_EQ(BuildCatalogue::LargestKind(), last);
}
