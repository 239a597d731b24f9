#pragma once
#include <cstddef>
#include <memory>
#include <type_traits>

namespace engine {

/// A reference to a callable that outlives the call it is passed to.
template <class S> class FunctionRef;
template <class R, class... A> class FunctionRef<R(A...)> {
public:
    template <class F>
    requires(!std::is_same_v<std::remove_cvref_t<F>, FunctionRef>) FunctionRef(F&& function)
        : object(const_cast<void*>(static_cast<const void*>(std::addressof(function)))),
          call([](void* object, A... arguments) -> R {
              return (*static_cast<std::remove_reference_t<F>*>(object))(static_cast<A>(arguments)...);
          }) {}
    R operator()(A... arguments) const { return call(object, static_cast<A>(arguments)...); }

private:
    void* object;
    R (*call)(void*, A...);
};

/// Calls `body(first, last)` for slices of 0..count on all cores and returns when all are done. The first
/// exception of a slice comes out here. May be called from anywhere, also from within a slice or a task.
/// `grain` is the smallest slice; `limit` the largest number of threads, 0 for all.
void ParallelRanges(size_t count, size_t grain, FunctionRef<void(size_t first, size_t last)> body,
                    int limit = 0);

/// Calls `body(i)` for every i below count on all cores.
template <class F> void ParallelFor(size_t count, F&& body, size_t grain = 1) {
    ParallelRanges(count, grain, [&](size_t first, size_t last) {
        for (size_t i = first; i < last; i++) body(i);
    });
}

/// How many threads short loops use; for tests that compare results. 0 is all cores.
void SetParallelThreads(int threads);
int ParallelThreads();

} // namespace engine
