#pragma once

/// Names under which the profiler records parts of the world's work, besides each topic as a whole:
///
///     ProfileScope scope(VaelMarkers::ToolStrokes);
struct VaelMarkers {
    // Work that is done regularly
    static constexpr const char *ToolStrokes = "VaelWorld.ToolStrokes",
                                *CleaningCollisions = "VaelWorld.CleaningCollisions",
                                *DustBanks = "VaelWorld.DustBanks", *Progress = "VaelWorld.Progress",
                                *Conveyors = "VaelWorld.Conveyors",
                                *BeltMachines = "VaelWorld.Conveyors.Machines",
                                *BeltBoard = "VaelWorld.Conveyors.Board",
                                *BeltQueues = "VaelWorld.Conveyors.Queues",
                                *BeltHandOff = "VaelWorld.Conveyors.HandOff",
                                *BeltPlace = "VaelWorld.Conveyors.Place",
                                *OwnedVehicles = "VaelWorld.OwnedVehicles",
                                *RefreshDetails = "VaelWorld.RefreshDetails",
                                *GroundLods = "VaelWorld.GroundLods", *RobotMap = "VaelRobot.Map";
    // Work for cleaning strokes
    static constexpr const char *CleanPaint = "VaelWorld.Clean.Paint",
                                *CleanPolish = "VaelWorld.Clean.Polish",
                                *PolishGather = "VaelWorld.Clean.Polish.Gather",
                                *PolishFilter = "VaelWorld.Clean.Polish.Filter",
                                *PolishPaint = "VaelWorld.Clean.Polish.Paint",
                                *PolishEdges = "VaelWorld.Clean.Polish.Edges",
                                *CleanUpload = "VaelWorld.Clean.Upload", *CleanMesh = "VaelWorld.Clean.Mesh",
                                *CleanRegions = "VaelWorld.Clean.RegionChecks";
    // Work that is done occasionally
    static constexpr const char *CollisionBake = "VaelWorld.CollisionBake",
                                *RegionEvaluation = "VaelWorld.RegionEvaluation", *Save = "VaelWorld.Save",
                                *SaveSnapshot = "VaelWorld.Save.Snapshot",
                                *DetailWait = "VaelWorld.Detail.Wait",
                                *DetailBuild = "VaelWorld.Detail.Build",
                                *DetailCleaning = "VaelWorld.Detail.LoadCleaning",
                                *DetailCook = "VaelWorld.Detail.Cook";
    // Work while the world starts
    static constexpr const char *InitTerrain = "VaelWorld.Init.Terrain",
                                *InitProgress = "VaelWorld.Init.Progress",
                                *InitPrepare = "VaelWorld.Init.PrepareChunks",
                                *InitBuild = "VaelWorld.Init.BuildChunks",
                                *InitSaved = "VaelWorld.Init.SavedChunks",
                                *InitDetail = "VaelWorld.Init.Detail";
};
