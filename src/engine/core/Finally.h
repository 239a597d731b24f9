#pragma once
#include <utility>

namespace engine {

/// Runs a clean-up when its scope ends, also when a routine is cut short.
template <class F> class Finally {
public:
    explicit Finally(F cleanUp) : cleanUp(std::move(cleanUp)) {}
    ~Finally() { cleanUp(); }
    Finally(const Finally&) = delete;

private:
    F cleanUp;
};

} // namespace engine
