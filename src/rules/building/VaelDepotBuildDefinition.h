#pragma once
#include "rules/building/VaelFoundationModule.h"

#include <memory>

/// One kind of structure that players can build: what it looks like, costs and needs. The build catalogue
/// holds them by kind. Lengths are in metres.
struct VaelDepotBuildDefinition {
    /// Where a belt meets a machine.
    struct BeltPort {
        std::string name; ///< ends in "_A" where it is called "input A", in "SAND" where only sand goes in
        Vec3 position{0};
        Vec3 direction{0}; ///< in which the belt runs there
        bool output = false;
    };

    std::string displayName = "Structure";  ///< English; translated where it is shown
    std::string modelTemplate;              ///< path of its model; empty: there is none
    std::string previewMaterial;            ///< path
    std::vector<std::string> skinTemplates; ///< its models in the foundation styles from 1 on
    int priceDollars = 100;
    float scale = 1; ///< of the model and its ports
    Vec2 halfFootprint{1.85f, 1.75f};
    float floorOffset = 0; ///< how far its origin lies below the ground
    float height = 4.2f;
    float floorHeight = 0;     ///< above the ground, which must not come through it; 0: it has none
    float reach = 16;          ///< distance from which it can be built and removed
    bool standsOnDust = false; ///< presses the dust below it flat
    std::string raisedModel;   ///< the part of its model that is shown when it stands up on belts
    float raisedBottom = 0;
    std::vector<BeltPort> beltPorts;
    std::shared_ptr<const VaelFoundationModule> module; ///< none for machines and other whole buildings
};

/// The build catalogue, the same on all machines of a crew.
class BuildCatalogue {
public:
    /// None for a kind that can't be built, or no longer.
    static const VaelDepotBuildDefinition* Find(int kind);
    /// None for machines, either.
    static const VaelFoundationModule* Module(int kind);
    static int LargestKind();

    /// Adds a kind, or changes it: for pieces that are no longer offered, and for tests.
    static void Put(int kind, VaelDepotBuildDefinition definition);
    static void ResetState();
};
