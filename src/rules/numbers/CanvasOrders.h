#pragma once

/// The sort orders of canvases: a higher one is drawn on top. Open screens without an order of their own are
/// numbered from `Screens` upwards.
namespace canvasOrder {
inline constexpr int NameTags = 4, EquipmentHud = 20, CrewFeed = 87, Talk = 88, TrickBanner = 89,
                     MoneyPopups = 90, MachinePanel = 94, Prompts = 95, Scoreboard = 110, Screens = 1000,
                     Overlay = 3500;
inline constexpr int SaveIndicator = 3050, FrameRate = 3100, Ending = 4600, Touch = 30000,
                     StudioIntro = 32000, Loading = 32500, Adverts = 32767;
} // namespace canvasOrder
