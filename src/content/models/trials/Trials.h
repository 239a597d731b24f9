#pragma once

/// Models of the equipment that is only tried: plain ones, made of a few blocks, bars and drums.
void RegisterTrials();
