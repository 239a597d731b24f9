#pragma once

/// The kinds of structures that code asks for by name. A kind is the number of an entry in the build
/// catalogue; it is saved and sent, so it never changes.
namespace structure {

inline constexpr int Packager = 10, Splitter = 11, Merger = 12;
inline constexpr int EdgeRailing = 73;
inline constexpr int HexRoof = 83, HexUpperFloor = 87, HexStairwellFloor = 88; ///< only in older saves
inline constexpr int WallCorner = 85, WallThreeWay = 86, WallFourWay = 113;    ///< added automatically
inline constexpr int RobotDock = 91, RobotDockMk2 = 92, BigSweeperDock = 99;
inline constexpr int SolarPost = 93, SolarTwin = 94, SolarTracker = 95;
inline constexpr int PressureChamber = 96, StonePress = 97;
inline constexpr int Garage = 98;
inline constexpr int CapsuleCatcher = 100;
inline constexpr int Foundation = 101, Ramp = 104, RampOuterCorner = 105, RampInnerCorner = 106, Stairs = 107;
inline constexpr int Roof = 110, UpperFloor = 111, StairwellFloor = 112;
inline constexpr int Wall = 114, HalfWall = 115, ThirdWall = 116;
inline constexpr int WindowWall = 117, HalfWindowWall = 118;
inline constexpr int DoorWall = 119, HalfDoorWall = 120;
inline constexpr int InteriorStairs = 121, Landing = 122;
inline constexpr int Catwalk = 123, CatwalkCorner = 124, CatwalkTee = 125, CatwalkStairs = 126;
inline constexpr int LowCatwalkSupport = 127, HighCatwalkSupport = 128;

inline constexpr int Most = 192;  ///< the largest kind that a save may hold
inline constexpr int Belt = 1000; ///< stands for a belt in the build tool; belts aren't structures

} // namespace structure
