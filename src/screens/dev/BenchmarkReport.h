#pragma once
#include "Game.h"

#include <string>

/// What a benchmark has found, as plain text. The file is written anew after each line, so that a run that is
/// cut off leaves what it has.
class BenchmarkReport {
public:
    BenchmarkReport(std::string name, std::string file) : name(std::move(name)), file(std::move(file)) {}

    void Note(const std::string& line);
    /// "Vael benchmark 2026-01-05 09:05, version 0.1": how its first line begins.
    std::string Title() const;
    const std::string& Text() const { return text; }

private:
    std::string name, file, text;
};
