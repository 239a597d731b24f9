#pragma once
#include "rules/building/VaelFoundationModule.h"

#include <memory>

/// One kind of structure that players can build: what it looks like, costs and needs. The build catalogue
/// holds them by kind. Lengths are in metres.
struct VaelDepotBuildDefinition {
    /// Where a belt meets a machine.
    struct BeltPort {
        std::string name; ///< ends in "_A" if texts call it "input A", in "SAND" if it takes only sand
        Vec3 position{0};
        Vec3 direction{0}; ///< in which the belt runs there
        bool output = false;
    };

    std::string displayName = "Structure";  ///< English; translated where it is shown
    std::string modelTemplate;              ///< path of its model; empty: there is none
    std::string previewMaterial;            ///< unused: previews have a material of their own
    std::vector<std::string> skinTemplates; ///< its models in the foundation styles from 1 on
    int priceDollars = 100;
    float scale = 1; ///< of the model and its ports
    Vec2 halfFootprint{1.85f, 1.75f};
    float floorOffset = 0; ///< how far its origin lies below the ground
    float height = 4.2f;
    float floorHeight = 0;     ///< height of its floor; the ground must stay below that. 0: it has no floor
    float reach = 16;          ///< distance from which it can be built and removed
    bool standsOnDust = false; ///< presses the dust below it flat
    std::string raisedModel; ///< the part of its model that is shown when it stands on legs, level with belts
    float raisedBottom = 0;
    std::vector<BeltPort> beltPorts;
    std::shared_ptr<const VaelFoundationModule> module; ///< null for machines and other whole buildings
};

/// The build catalogue, the same on all computers of a crew.
class BuildCatalogue {
public:
    /// Null for a kind that isn't in the catalogue, for example one that can't be built any more.
    static const VaelDepotBuildDefinition* Find(int kind);
    /// Null for machines as well.
    static const VaelFoundationModule* Module(int kind);
    static int LargestKind();

    /// Adds a kind, or changes it. For tests.
    static void Put(int kind, VaelDepotBuildDefinition definition);
    static void ResetState();
};
