#pragma once
#include <utility>

namespace engine {

/// Calls a function when its scope ends, even if an exception or a stopped routine ends it.
template <class F> class Finally {
public:
    explicit Finally(F cleanUp) : cleanUp(std::move(cleanUp)) {}
    ~Finally() { cleanUp(); }
    Finally(const Finally&) = delete;

private:
    F cleanUp;
};

} // namespace engine
