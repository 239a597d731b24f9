#include "rules/building/KitSizes.h"
#include "rules/building/StructureKinds.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "rules/vehicles/GaragePlan.h"
#include "services/text/VaelLoc.h"

#include <algorithm>
#include <map>

using namespace kit_size;

namespace {

using Definition = VaelDepotBuildDefinition;
using Module = VaelFoundationModule;
using Shape = Module::Shape;
using Port = Definition::BeltPort;
using Catalogue = std::map<int, Definition>;

constexpr const char* Preview = "Vael/Materials/BuildPreview";
constexpr float PortHeight = 0.85f;
constexpr Vec3 Ahead(0, 0, 1), Aside(1, 0, 0);

// Machines

Port In(const char* name, Vec3 place, Vec3 way) { return {name, {place.x, PortHeight, place.z}, way, false}; }
Port Out(const char* name, Vec3 place, Vec3 way) { return {name, {place.x, PortHeight, place.z}, way, true}; }

struct Machine {
    int kind;
    const char* name;
    const char* model;
    int price;
    Vec3 size;
    std::vector<Port> ports = {};
    bool stands = false; ///< whether it can stand on legs, level with belts
    float floorHeight = 0;
};

void AddMachines(Catalogue& all) {
    const Machine machines[] = {
        {structure::Packager,
         VaelLoc::N("Packager"),
         "Machines/Packager",
         60,
         {1.8f, 2.2f, 1.8f},
         {Out("OUT", {0, 0, 0.9f}, Ahead)}},
        {structure::Splitter,
         VaelLoc::N("Splitter"),
         "Machines/Splitter",
         25,
         {1.8f, 1.3f, 1.8f},
         {In("IN", {0, 0, -0.9f}, Ahead), Out("OUT_A", {-0.9f, 0, 0}, -Aside),
          Out("OUT_B", {0, 0, 0.9f}, Ahead), Out("OUT_C", {0.9f, 0, 0}, Aside)},
         true},
        {structure::Merger,
         VaelLoc::N("Merger"),
         "Machines/Merger",
         25,
         {1.8f, 1.3f, 1.8f},
         {In("IN_A", {-0.9f, 0, 0}, Aside), In("IN_B", {0, 0, -0.9f}, Ahead),
          In("IN_C", {0.9f, 0, 0}, -Aside), Out("OUT", {0, 0, 0.9f}, Ahead)},
         true},
        {structure::PressureChamber,
         VaelLoc::N("Pressure chamber"),
         "Machines/PressureChamber",
         150,
         {2.6f, 2.6f, 2.2f},
         {In("IN_DUST", {0, 0, -1.1f}, Ahead), Out("OUT", {0, 0, 1.1f}, Ahead)},
         true},
        {structure::StonePress,
         VaelLoc::N("Stone press"),
         "Machines/StonePress",
         1800,
         {4.4f, 3, 2.4f},
         {In("IN_DUST", {-2.2f, 0, 0.6f}, Aside), In("IN_SAND", {-2.2f, 0, -0.6f}, Aside),
          Out("OUT", {2.2f, 0, 0}, Aside)},
         true},
        {structure::SolarPost, VaelLoc::N("Solar post"), "Machines/SolarPost", 110, {1.6f, 2.8f, 1.2f}},
        {structure::SolarTwin, VaelLoc::N("Solar twin"), "Machines/SolarTwin", 300, {3.4f, 3.4f, 1.6f}},
        {structure::SolarTracker,
         VaelLoc::N("Solar tracker"),
         "Machines/SolarTracker",
         950,
         {4.8f, 4.6f, 4.8f}},
        {structure::CapsuleCatcher,
         VaelLoc::N("Capsule catcher"),
         "Machines/CapsuleCatcher",
         400,
         {2.8f, 4.6f, 4},
         {Out("OUT", {0, 0, -2}, -Ahead)}},
        {structure::Garage,
         VaelLoc::N("Garage"),
         "Machines/Garage",
         80,
         {19.4f, 6.8f, 11.8f},
         {Out("OUT_A", {-8.9f, 0, 5.9f}, Ahead), Out("OUT_B", {-7.8f, 0, 5.9f}, Ahead)},
         false,
         garage_plan::Hall.low.y},
        {structure::RobotDock,
         VaelLoc::N("Robot vacuum dock"),
         "Robots/DockMk1",
         350,
         {2.5f, 1.8f, 3.5f},
         {Out("OUT", {0, 0, -1.75f}, -Ahead)}},
        {structure::RobotDockMk2,
         VaelLoc::N("Robot vacuum dock Mk II"),
         "Robots/DockMk2",
         1200,
         {3.2f, 2.05f, 4.2f},
         {Out("OUT", {0, 0, -2.1f}, -Ahead)}},
        {structure::BigSweeperDock,
         "O.R.V.E.L.T.",
         "Robots/BigSweeperDock",
         25000,
         {7.4f, 4.5f, 6.4f},
         {Out("OUT", {0, 0, -3.2f}, -Ahead)}},
    };
    for (const Machine& machine : machines) {
        Definition& made = all[machine.kind];
        made.displayName = machine.name;
        made.modelTemplate = std::string("Vael/") + machine.model;
        made.previewMaterial = Preview;
        made.priceDollars = machine.price;
        made.halfFootprint = Vec2(machine.size.x, machine.size.z) * 0.5f;
        made.height = machine.size.y;
        made.standsOnDust = true;
        made.beltPorts = machine.ports;
        made.floorHeight = machine.floorHeight;
        if (machine.stands) {
            made.raisedModel = "Model raised";
            made.raisedBottom = 0.45f;
        }
    }
}

// The building kit

Module::Plan Rectangle(float halfX, float halfZ) {
    return {{-halfX, -halfZ}, {halfX, -halfZ}, {halfX, halfZ}, {-halfX, halfZ}};
}

// The corners of a plan with their heights, or with one height for all.
Module::Points TopOf(const Module::Plan& plan, std::initializer_list<float> heights) {
    Module::Points top;
    auto height = heights.begin();
    for (Vec2 corner : plan) {
        top.emplace_back(corner.x, *height, corner.y);
        if (heights.size() > 1) ++height;
    }
    return top;
}

void Bound(Module& piece, Vec3 low, Vec3 high) {
    piece.boundsCenter = (low + high) * 0.5f;
    piece.boundsSize = high - low;
}

// Adds points inside the piece's bounds, at three heights and about a metre apart.
void FillBody(Module& piece) {
    Vec3 half = piece.boundsSize * 0.5f;
    int x = std::max(1, int(half.x * 2)), z = std::max(1, int(half.z * 2));
    for (float y : {-0.85f, 0.0f, 0.85f}) {
        for (int i = 0; i < x; i++) {
            for (int k = 0; k < z; k++)
                piece.solidSamples.push_back(
                    piece.boundsCenter +
                    half * Vec3((float(i) * 2 + 1) / float(x) - 1, y, (float(k) * 2 + 1) / float(z) - 1));
        }
    }
}

Definition& Add(Catalogue& all, int kind, const char* name, const char* model, int price, Module piece) {
    Definition& made = all[kind];
    made.displayName = name;
    made.modelTemplate = std::string("Vael/Building/") + model;
    made.previewMaterial = Preview;
    made.priceDollars = price;
    made.halfFootprint = Vec2(piece.boundsSize.x, piece.boundsSize.z) * 0.5f;
    made.height = piece.boundsSize.y;
    made.module = std::make_shared<Module>(std::move(piece));
    return made;
}

void AddDecks(Catalogue& all) {
    constexpr float Half = Cell / 2, Top = DeckTop;
    struct Deck {
        int kind, price;
        const char* name;
        const char* model;
        const char* asset;
        Shape shape;
        std::initializer_list<float> heights; ///< of the corners, anticlockwise from −x, −z; or one for all
    };
    const Deck decks[] = {
        {structure::Foundation,
         12,
         VaelLoc::N("Square foundation"),
         "Foundation",
         "square_foundation",
         Shape::Foundation,
         {Top}},
        {structure::Ramp, 8, VaelLoc::N("Ramp"), "Ramp", "ramp", Shape::Ramp, {0, 0, Top, Top}},
        {structure::RampOuterCorner,
         8,
         VaelLoc::N("Ramp - outer corner"),
         "RampOuterCorner",
         "ramp_outer_corner",
         Shape::Ramp,
         {0, 0, Top, 0}},
        {structure::RampInnerCorner,
         8,
         VaelLoc::N("Ramp - inner corner"),
         "RampInnerCorner",
         "ramp_inner_corner",
         Shape::Ramp,
         {0, Top, Top, Top}},
        {structure::Stairs, 10, VaelLoc::N("Stairs"), "Stairs", "stairs", Shape::Stairs, {0, 0, Top, Top}},
    };
    for (const Deck& deck : decks) {
        Module piece;
        piece.assetId = deck.asset;
        piece.shape = deck.shape;
        piece.worldSquare = true;
        piece.polygon = piece.meshPolygon = Rectangle(Half, Half);
        piece.surface = piece.meshSurface = TopOf(piece.polygon, deck.heights);
        piece.low = std::min(deck.heights);
        piece.high = std::max(deck.heights);
        Bound(piece, {-Half, 0, -Half}, {Half, Top, Half});
        FillBody(piece);
        Definition& made = Add(all, deck.kind, deck.name, deck.model, deck.price, std::move(piece));
        for (const char* style : {"DiamondPlate", "Grating", "Lit", "Hazard"})
            made.skinTemplates.push_back(made.modelTemplate + style);
    }
}

Module WallPiece(const char* asset, int divisions, bool door) {
    Module piece;
    piece.assetId = asset;
    piece.shape = Shape::Wall;
    piece.buildingKit = true;
    piece.wallDivisions = divisions;
    piece.slidingDoor = door;
    piece.spanLength = (Cell - 2 * CornerSeat) / float(divisions);
    Bound(piece, {-piece.spanLength / 2, 0, -WallThickness / 2},
          {piece.spanLength / 2, WallHeight, WallThickness / 2});
    FillBody(piece);
    return piece;
}

void AddWalls(Catalogue& all) {
    Add(all, structure::Wall, VaelLoc::N("Wall"), "Wall", 6, WallPiece("wall", 1, false));
    Add(all, structure::HalfWall, VaelLoc::N("Wall - half"), "HalfWall", 3, WallPiece("wall_half", 2, false));
    Add(all, structure::ThirdWall, VaelLoc::N("Wall - third"), "ThirdWall", 2,
        WallPiece("wall_third", 3, false));
    Add(all, structure::WindowWall, VaelLoc::N("Window wall"), "WindowWall", 8,
        WallPiece("window_wall", 1, false));
    Add(all, structure::HalfWindowWall, VaelLoc::N("Window wall - half"), "HalfWindowWall", 8,
        WallPiece("window_wall_half", 2, false));
    Add(all, structure::DoorWall, VaelLoc::N("Door wall"), "DoorWall", 12, WallPiece("door_wall", 1, true));
    Add(all, structure::HalfDoorWall, VaelLoc::N("Door wall - half"), "HalfDoorWall", 12,
        WallPiece("door_wall_half", 2, true));

    struct Joint {
        int kind;
        const char* model;
        const char* asset;
        Module::Plan rays;
    };
    constexpr float Sixty = 0.8660254f;
    const Joint joints[] = {
        {structure::WallCorner, "WallCorner", "wall_corner", {{-0.5f, -Sixty}, {-0.5f, Sixty}}},
        {structure::WallThreeWay, "WallThreeWay", "wall_three_way", {{0, -1}, {1, 0}, {0, 1}}},
        {structure::WallFourWay, "WallFourWay", "wall_four_way", {{0, -1}, {1, 0}, {0, 1}, {-1, 0}}},
    };
    for (const Joint& joint : joints) {
        Module piece;
        piece.assetId = joint.asset;
        piece.shape = Shape::Corner;
        piece.buildingKit = true;
        piece.junctionRays = joint.rays;
        Bound(piece, {-CornerSeat, 0, -CornerSeat}, {CornerSeat, WallHeight, CornerSeat});
        FillBody(piece);
        Add(all, joint.kind, VaelLoc::N("Wall joint"), joint.model, 1, std::move(piece));
    }
}

void AddFloors(Catalogue& all) {
    constexpr float Half = Cell / 2, Top = FloorThickness;
    auto slab = [&](const char* asset, Shape shape, Module::Plan plan) {
        Module piece;
        piece.assetId = asset;
        piece.shape = shape;
        piece.buildingKit = true;
        piece.polygon = piece.meshPolygon = std::move(plan);
        piece.surface = piece.meshSurface = TopOf(piece.polygon, {Top});
        piece.low = piece.high = Top;
        Vec2 corner = piece.polygon[2];
        Bound(piece, {-corner.x, 0, -corner.y}, {corner.x, Top, corner.y});
        return piece;
    };
    Module roof = slab("roof", Shape::Roof, Rectangle(Half, Half));
    roof.surface.clear();
    roof.meshSurface.clear();
    Add(all, structure::Roof, VaelLoc::N("Roof"), "Roof", 10, std::move(roof));
    Add(all, structure::UpperFloor, VaelLoc::N("Upper floor"), "UpperFloor", 12,
        slab("upper_floor", Shape::UpperFloor, Rectangle(Half, Half)));
    Module stairwell = slab("stairwell_floor", Shape::UpperFloor, Rectangle(Half, Half));
    stairwell.openingHalfSize = {StairwellX, StairwellZ};
    Add(all, structure::StairwellFloor, VaelLoc::N("Stairwell floor"), "StairwellFloor", 12,
        std::move(stairwell));
    Add(all, structure::Landing, VaelLoc::N("Landing"), "Landing", 6,
        slab("landing", Shape::Landing, Rectangle(1.5f, 1)));

    Module stairs;
    stairs.assetId = "interior_stairs";
    stairs.shape = Shape::InteriorStairs;
    stairs.buildingKit = true;
    stairs.high = Storey;
    stairs.polygon = stairs.meshPolygon = Rectangle(StairwellX, StairwellZ);
    Bound(stairs, {-StairwellX, 0, -StairwellZ}, {StairwellX, Storey, StairwellZ});
    stairs.occupiedCenters = {stairs.boundsCenter};
    stairs.occupiedSizes = {stairs.boundsSize};
    Add(all, structure::InteriorStairs, VaelLoc::N("Interior stairs"), "InteriorStairs", 12,
        std::move(stairs));
}

void AddCatwalks(Catalogue& all) {
    constexpr float Side = CatwalkWidth / 2, End = CatwalkLength / 2, Run = CatwalkStairsRun / 2;
    auto deck = [](const char* asset, float halfZ, Module::Plan ways, float rise = 0) {
        Module piece;
        piece.assetId = asset;
        piece.shape = Shape::Catwalk;
        piece.catwalkDeck = rise == 0;
        piece.high = rise;
        piece.polygon = piece.catwalkOutline = Rectangle(Side, halfZ);
        piece.surface = TopOf(piece.polygon, {0, 0, rise, rise});
        for (Vec2 way : ways) {
            piece.ports.emplace_back(way.x * Side, way.y > 0 ? rise : 0, way.y * halfZ);
            piece.portDirections.push_back(way);
            piece.portWidths.push_back(CatwalkWidth);
        }
        Bound(piece, {-Side, -FloorThickness, -halfZ}, {Side, rise + RailHeight, halfZ});
        FillBody(piece);
        return piece;
    };
    Add(all, structure::Catwalk, VaelLoc::N("Catwalk"), "Catwalk", 8,
        deck("catwalk", End, {{0, -1}, {0, 1}}));
    Add(all, structure::CatwalkCorner, VaelLoc::N("Catwalk - corner"), "CatwalkCorner", 9,
        deck("catwalk_corner", Side, {{0, -1}, {1, 0}}));
    Add(all, structure::CatwalkTee, VaelLoc::N("Catwalk - junction"), "CatwalkTee", 9,
        deck("catwalk_tee", Side, {{0, -1}, {1, 0}, {0, 1}}));
    Add(all, structure::CatwalkStairs, VaelLoc::N("Catwalk - stairs"), "CatwalkStairs", 10,
        deck("catwalk_stairs", Run, {{0, -1}, {0, 1}}, Storey));
    // Their origin is on top of their floor, which would otherwise lie in what is below them.
    for (int kind : {structure::Catwalk, structure::CatwalkCorner, structure::CatwalkTee})
        all[kind].floorOffset = -FloorThickness;

    auto support = [](const char* asset, float level) {
        Module piece;
        piece.assetId = asset;
        piece.shape = Shape::Catwalk;
        piece.supportLevel = level;
        piece.supportWidth = CatwalkWidth;
        // Deeper than the support itself, because `PieceOverlap` tests points 15 cm inside an edge. Each side
        // moves out by only 2.5 cm, less than the overlap that is allowed, so pieces may still touch.
        piece.catwalkOutline = Rectangle(CatwalkWidth / 2, CatwalkSupportDepth / 2 + 0.025f);
        Bound(piece, {-CatwalkWidth / 2, 0, -CatwalkSupportDepth / 2},
              {CatwalkWidth / 2, level - FloorThickness, CatwalkSupportDepth / 2});
        FillBody(piece);
        return piece;
    };
    Add(all, structure::LowCatwalkSupport, VaelLoc::N("Catwalk support - low"), "LowCatwalkSupport", 5,
        support("catwalk_support_low", Storey));
    Add(all, structure::HighCatwalkSupport, VaelLoc::N("Catwalk support - high"), "HighCatwalkSupport", 5,
        support("catwalk_support_high", 2 * Storey));
}

void AddRailing(Catalogue& all) {
    Module piece;
    piece.assetId = "edge_railing";
    piece.shape = Shape::EdgeRail;
    piece.spanLength = 2.5f;
    Bound(piece, {-0.14f, 0, -0.14f}, {0.14f, RailHeight, piece.spanLength + 0.14f});
    FillBody(piece);
    Add(all, structure::EdgeRailing, VaelLoc::N("Edge railing"), "EdgeRailing", 3, std::move(piece));
}

Catalogue Fill() {
    Catalogue all;
    AddMachines(all);
    AddDecks(all);
    AddWalls(all);
    AddFloors(all);
    AddCatwalks(all);
    AddRailing(all);
    return all;
}

Catalogue& Current() {
    static auto& current = *new Catalogue(Fill());
    return current;
}

} // namespace

const VaelDepotBuildDefinition* BuildCatalogue::Find(int kind) {
    auto found = Current().find(kind);
    return found == Current().end() ? nullptr : &found->second;
}

const VaelFoundationModule* BuildCatalogue::Module(int kind) {
    const VaelDepotBuildDefinition* definition = Find(kind);
    return definition ? definition->module.get() : nullptr;
}

int BuildCatalogue::LargestKind() { return Current().empty() ? 0 : Current().rbegin()->first; }

void BuildCatalogue::Put(int kind, VaelDepotBuildDefinition definition) {
    Current()[kind] = std::move(definition);
}

void BuildCatalogue::ResetState() { Current() = Fill(); }
