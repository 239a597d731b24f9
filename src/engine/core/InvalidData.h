#pragma once
#include <stdexcept>
#include <string>

namespace engine {

/// Data from a file or a peer that breaks its rules. The text names the section that does.
class InvalidData : public std::runtime_error {
public:
    explicit InvalidData(const std::string& what) : std::runtime_error(what) {}
};

/// Data that ends before it is complete.
class EndOfData : public InvalidData {
public:
    explicit EndOfData(const std::string& what = "The data ends too early.") : InvalidData(what) {}
};

} // namespace engine
