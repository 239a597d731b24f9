#pragma once

/// Registers the models of equipment that exists only for trial: plain ones, made of a few blocks, bars and
/// drums.
void RegisterTrials();
