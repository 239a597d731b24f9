#pragma once
#include "Game.h"

#include <string>

/// The results of a benchmark as plain text. The file is rewritten after each line, so that an interrupted
/// run leaves what it has measured.
class BenchmarkReport {
public:
    BenchmarkReport(std::string name, std::string file) : name(std::move(name)), file(std::move(file)) {}

    void Note(const std::string& line);
    /// "Vael benchmark 2026-01-05 09:05, version 0.1": the beginning of the first line.
    std::string Title() const;
    const std::string& Text() const { return text; }

private:
    std::string name, file, text;
};
