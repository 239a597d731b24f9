#pragma once
#include "Game.h"
#include <cstdint>
#include <string>

class VaelUpgradeCatalog;
const VaelUpgradeCatalog* GameCatalog(); // see rules/economy/VaelUpgradeCatalog.h

/// The values that shape and tune a world. Each start of the game, on each crewmate's computer, computes the
/// ground, the dust and the regions from these values, so the whole crew needs the same ones. They don't
/// change while a world is played. Lengths are in metres, times in seconds, angles in degrees, prices in
/// dollars.
struct VaelSettings {
    const VaelUpgradeCatalog* upgradeCatalog =
        GameCatalog(); ///< the tools and containers that are sold; null for none

    // The moon's body
    float radius = 2000; ///< ground heights are metres above it
    int32_t seed = 73129;
    float terrainHeight = 24;   ///< amplitude of the rolling ground
    float landscapeVariety = 1; ///< how much the rolling ground differs from place to place

    // Craters
    float craterDensity = 0.8f;
    float smallCraterRadius = 18;
    float largeCraterRadius = 78;
    float craterDepthRatio = 0.13f; ///< greatest depth of a simple crater, as a share of its radius
    float slopeLimit = 22;          ///< limits how steep the rolling ground and the craters get

    // The spawn crater round the north pole, with its valley and the ring of mountains round that
    /// There are no rolling hills within this distance of the pole, and no natural craters within roughly the
    /// same distance.
    float spawnClearRadius = 65;
    float spawnRidgeHeight = 32; ///< height of a round hill near the pole, if there is no spawn crater
    bool spawnCraterEnabled = true;
    float spawnCraterFloorRadius = 56;
    float spawnCraterDepth = 8;
    float spawnValleyRadius = 255; ///< roughly, from the pole to the crest of its wall
    float spawnValleyWallWidth = 130;
    float spawnValleyRimHeight = 45;
    float spawnValleyPeakHeight = 60; ///< height of the summits above the rim
    float spawnValleyOuterWidth = 180;
    float spawnValleyPassAzimuth = 270; ///< direction of the one low pass, from +x towards +z
    /// An angle in degrees, as seen from the pole.
    float spawnValleyPassWidth = 55;
    float spawnValleyRoughness = 0.3f; ///< share of the natural relief left on the valley floor
    float spawnRingRadius = 38;        ///< of the ring of spawn places
    // Saves
    int32_t sessionResetRevision = 1; ///< changing it makes players begin all their worlds anew

    // Large landforms, and small fresh craters
    float landformScale = 1; ///< scales the heights of all large landforms
    float mountainHeight = 170;
    int32_t mountainRanges = 5;
    int32_t rilleCount = 3;
    float freshCraterDensity = 1;

    // Terrain chunks
    int32_t chunksPerFace = 8;     ///< along each edge of a cube face
    int32_t coarseResolution = 12; ///< mesh cells along the edge of a far chunk
    /// The number of near mesh cells along each edge of a far one.
    int32_t detailMultiplier = 4;
    /// Chunks whose middle is nearer than this to the player are drawn in detail. The user's detail scale
    /// multiplies it.
    float detailDistance = 650;

    // Rocks
    std::string rockKit = "Vael/RockKit"; ///< the models; empty for a world without rocks
    float pebbleDensity = 1;
    float stoneDensity = 1;
    float boulderDensity = 1;
    /// The greatest distance at which each kind of rock is drawn.
    float pebbleDistance = 46;
    float stoneDistance = 140;
    float boulderDistance = 480;

    // Dust
    float dustCoverage = 0.64f; ///< how much of the ground has dust: 0 for none, 1 for all
    float dustPatchSize = 38;
    float dustDensity = 0.85f;
    bool dustAffectsCollision = false; ///< colliders follow the top of the dust, not the rock under it
    float dustThicknessMin = 0.1f;
    float dustThicknessMax = 0.1f;

    // Cleaning and what it looks like
    float cleaningEdgeWidth = 0.24f;
    float cleaningMeshSpacing = 0.06f; ///< not used
    /// Crumbs of dust beside a stroke are cleaned with it if they are narrower than this and than the shorter
    /// side of the tool's head.
    float microDustWidth = 0.7f;
    float cleaningAnimationDuration = 0.42f;
    bool dustClumpsEnabled = true;
    int32_t dustClumpLimit = 1024;
    float dustClumpLifetime = 0.55f;
    float dustClumpDistance = 40;
    float regionCompletionSeconds = 1.2f;
    /// Not used: the ground's shader doesn't read it.
    float textureTileSize = 18;
    bool showExampleCleanTrail = true; ///< a trail near the spawn that is clean from the start

    // Movement
    float gravity = 1.62f; ///< m/s²
    float runSpeed = 7;    ///< m/s
    float jumpHeight = 2.5f;

    // Edges of the dust layer
    float dustEdgeRoundness = 0.035f;
    float dustEdgeDetailDistance = 45;

    // Milliseconds per frame
    float dustVisualBudgetMs = 2;
    float cleaningWorkBudgetMs = 2;

    // Dust capsules
    std::string droppedCapsulePrefab =
        "Vael/DustCapsule"; ///< template for drawing a capsule; if empty, none are drawn
    int32_t maxDroppedCapsules = 10000;
    float capsuleViewDistance = 55;
    int32_t capsuleViewsPerObserver = 24;
    float capsuleFarDistance = 320;
    float capsulePickupReach = 3.5f;

    // Economy
    float inventoryCapacityKg = 1; ///< of a container when there is no upgrade catalogue
    float dollarsPerKilogram = 1;
    float sandValueMultiplier = 3; ///< relative to dust
    float stoneValueMultiplier = 7;
    float dollarsPerSection = 10;
    float dustKilogramsPerLitre = 0.001f;

    // Regions and saving
    float regionDiameter = 25;
    float regionProgressSpacing = 0.35f; ///< between the points at which the dust in a region is measured
    bool persistCleaning = true;
    float autosaveSeconds = 300;

    /// How many minutes it takes to run round the moon.
    float CircuitMinutes() const;

    /// Limits the dust's thickness to its allowed range. Call it after values were edited.
    void Validate();

    /// Calls `visit(name, value)` for the fields by which saves tell worlds apart, in the order in which
    /// saves store them. Changing one of them makes a different world, with saves of its own.
    template <class Visitor> void VisitGeneration(Visitor&& visit) const;
};

template <class Visitor> void VaelSettings::VisitGeneration(Visitor&& visit) const {
    visit("seed", seed);
    visit("chunksPerFace", chunksPerFace);
    visit("coarseResolution", coarseResolution);
    visit("detailMultiplier", detailMultiplier);
    visit("radius", radius);
    visit("terrainHeight", terrainHeight);
    visit("craterDensity", craterDensity);
    visit("smallCraterRadius", smallCraterRadius);
    visit("largeCraterRadius", largeCraterRadius);
    visit("craterDepthRatio", craterDepthRatio);
    visit("slopeLimit", slopeLimit);
    visit("spawnClearRadius", spawnClearRadius);
    visit("spawnRidgeHeight", spawnRidgeHeight);
    visit("dustCoverage", dustCoverage);
    visit("dustPatchSize", dustPatchSize);
    visit("dustDensity", dustDensity);
    visit("dustThicknessMin", dustThicknessMin);
    visit("dustThicknessMax", dustThicknessMax);
    visit("regionDiameter", regionDiameter);
    visit("regionProgressSpacing", regionProgressSpacing);
    visit("showExampleCleanTrail", showExampleCleanTrail);
    visit("spawnCraterEnabled", spawnCraterEnabled);
    visit("spawnCraterFloorRadius", spawnCraterFloorRadius);
    visit("spawnCraterDepth", spawnCraterDepth);
    visit("spawnValleyRadius", spawnValleyRadius);
    visit("spawnValleyWallWidth", spawnValleyWallWidth);
    visit("spawnValleyRimHeight", spawnValleyRimHeight);
    visit("spawnValleyPeakHeight", spawnValleyPeakHeight);
    visit("spawnValleyOuterWidth", spawnValleyOuterWidth);
    visit("spawnValleyPassAzimuth", spawnValleyPassAzimuth);
    visit("spawnValleyPassWidth", spawnValleyPassWidth);
    visit("spawnValleyRoughness", spawnValleyRoughness);
    visit("sessionResetRevision", sessionResetRevision);
}
