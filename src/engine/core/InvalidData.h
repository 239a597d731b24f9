#pragma once
#include <stdexcept>
#include <string>

namespace engine {

/// Thrown when data from a file or a peer breaks a rule. The text names the part of the data that does, or
/// says what is wrong.
class InvalidData : public std::runtime_error {
public:
    explicit InvalidData(const std::string& what) : std::runtime_error(what) {}
};

/// Thrown when data ends before it is complete.
class EndOfData : public InvalidData {
public:
    explicit EndOfData(const std::string& what = "The data ends too early.") : InvalidData(what) {}
};

} // namespace engine
