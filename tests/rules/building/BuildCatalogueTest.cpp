#include "rules/building/StructureKinds.h"
#include "rules/building/VaelDepotBuildDefinition.h"

#include <gtest/gtest.h>

TEST(BuildCatalogue, TakesKindsForAWhile) {
    constexpr int Retired = 30;
    EXPECT_FALSE(BuildCatalogue::Find(Retired));
    EXPECT_FALSE(BuildCatalogue::Find(0));
    BuildCatalogue::Put(Retired, {.displayName = "Old post", .modelTemplate = {}, .previewMaterial = {}});
    EXPECT_EQ(BuildCatalogue::Find(Retired)->displayName, "Old post");
    BuildCatalogue::ResetState();
    EXPECT_FALSE(BuildCatalogue::Find(Retired));
    EXPECT_EQ(BuildCatalogue::LargestKind(), structure::HighCatwalkSupport);
}
