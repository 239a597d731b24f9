#pragma once

class Model;

void MakeAstronaut(Model& model);

/// Registers "Vael/Astronaut".
void RegisterAstronaut();
