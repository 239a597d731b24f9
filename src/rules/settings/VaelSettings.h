#pragma once
#include "Game.h"
#include <cstdint>
#include <string>

class VaelUpgradeCatalog;
const VaelUpgradeCatalog* GameCatalog(); // economy/VaelUpgradeCatalog.h

/// Everything that shapes and tunes a world. The ground, the dust and the regions are computed from these
/// values on every start and by every crewmate, so all peers of one world need the same ones. Only read while
/// playing. Lengths are in metres, times in seconds, angles in degrees, prices in dollars.
struct VaelSettings {
    const VaelUpgradeCatalog* upgradeCatalog =
        GameCatalog(); ///< tools, containers and upgrades; none: no shop

    // The moon's body
    float radius = 2000; ///< ground heights are metres above it
    int32_t seed = 73129;
    float terrainHeight = 24;   ///< amplitude of the rolling ground
    float landscapeVariety = 1; ///< how much of it varies from place to place

    // Craters
    float craterDensity = 0.8f;
    float smallCraterRadius = 18;
    float largeCraterRadius = 78;
    float craterDepthRatio = 0.13f; ///< depth as a share of the radius
    float slopeLimit = 22;          ///< steepest slope that generators let stand

    // The spawn crater round the north pole, with its valley and the ring of mountains about it
    float spawnClearRadius = 65; ///< free of generated features
    float spawnRidgeHeight = 32; ///< a ridge beside the spawn point, in worlds without spawn crater
    bool spawnCraterEnabled = true;
    float spawnCraterFloorRadius = 56;
    float spawnCraterDepth = 8;
    float spawnValleyRadius = 255; ///< from the pole to the crest of its wall
    float spawnValleyWallWidth = 130;
    float spawnValleyRimHeight = 45;
    float spawnValleyPeakHeight = 60; ///< of the summits, above the rim
    float spawnValleyOuterWidth = 180;
    float spawnValleyPassAzimuth = 270; ///< where the one low pass leads out
    float spawnValleyPassWidth = 55;
    float spawnValleyRoughness = 0.3f; ///< share of the natural relief left on the valley floor
    float spawnRingRadius = 38;        ///< of the ring of spawn places
    int32_t sessionResetRevision = 1;  ///< another number makes every world a new one

    // Large landforms
    float landformScale = 1; ///< scales all their heights
    float mountainHeight = 170;
    int32_t mountainRanges = 5;
    int32_t rilleCount = 3;
    float freshCraterDensity = 1;

    // Terrain chunks
    int32_t chunksPerFace = 8;     ///< along each edge of a cube face
    int32_t coarseResolution = 12; ///< mesh cells along the edge of a far chunk
    int32_t detailMultiplier = 4;  ///< mesh cells of a near chunk along the edge of each far one
    float detailDistance = 650;    ///< near detail round an observer, before the user's detail scale

    // Rocks
    std::string rockKit = "Vael/RockKit"; ///< their models; empty: a world without rocks
    float pebbleDensity = 1;
    float stoneDensity = 1;
    float boulderDensity = 1;
    float pebbleDistance = 46; ///< how far each kind is drawn
    float stoneDistance = 140;
    float boulderDistance = 480;

    // Dust
    float dustCoverage = 0.64f; ///< share of the ground under dust
    float dustPatchSize = 38;
    float dustDensity = 0.85f;
    bool dustAffectsCollision = false; ///< colliders follow the top of the dust, not the rock under it
    float dustThicknessMin = 0.1f;
    float dustThicknessMax = 0.1f;

    // Cleaning and what it looks like
    float cleaningEdgeWidth = 0.24f;
    float cleaningMeshSpacing = 0.06f; ///< kept for authored settings; nothing reads it
    float microDustWidth = 0.7f;       ///< band of polished fine dust along a stroke
    float cleaningAnimationDuration = 0.42f;
    bool dustClumpsEnabled = true;
    int32_t dustClumpLimit = 1024;
    float dustClumpLifetime = 0.55f;
    float dustClumpDistance = 40;
    float regionCompletionSeconds = 1.2f;
    float textureTileSize = 18;
    bool showExampleCleanTrail = true; ///< a trail near the spawn that is clean from the start

    // Movement
    float gravity = 1.62f; ///< m/s²
    float runSpeed = 7;    ///< m/s
    float jumpHeight = 2.5f;

    // Edges of the dust layer
    float dustEdgeRoundness = 0.035f;
    float dustEdgeDetailDistance = 45;

    // Milliseconds a frame
    float dustVisualBudgetMs = 2;
    float cleaningWorkBudgetMs = 2;

    // Dust capsules
    std::string droppedCapsulePrefab =
        "Vael/DustCapsule"; ///< the template of a drawn capsule; empty: none is drawn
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
    float regionProgressSpacing = 0.35f; ///< of the points that a region check looks at
    bool persistCleaning = true;
    float autosaveSeconds = 300;

    /// How long a run round the world takes.
    float CircuitMinutes() const;

    /// Brings the dust thickness into its allowed range; to be called after values were edited.
    void Validate();

    /// Calls `visit(name, value)` for each field that makes the world what it is, in the order in which saves
    /// store them. A change to one of these is another world with saves of its own.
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
