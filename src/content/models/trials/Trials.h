#pragma once

/// Registers the models of tools, gear, stations and vehicles that players can only try out. They are plain:
/// mostly a few blocks, bars and drums.
void RegisterTrials();
