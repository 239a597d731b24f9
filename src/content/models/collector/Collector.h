#pragma once

/// Registers "Vael/Collector", the building that takes the moon's dust.
void RegisterCollector();
