#pragma once
#include <algorithm>
#include <cstddef>
#include <memory>
#include <type_traits>
#include <vector>

namespace engine {

/// Refers to a function object without copying it. That object must outlive the call to which this is passed.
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

/// Calls `body(first, last)` for slices of 0..count on all cores, and returns when all are done. If a slice
/// throws, this throws the first exception. Any thread may call it, even from within a slice or a task.
/// Slices of up to `grain` aren't divided further. `limit` is the largest number of threads; 0 uses one per
/// core.
void ParallelRanges(size_t count, size_t grain, FunctionRef<void(size_t first, size_t last)> body,
                    int limit = 0);

/// Calls `body(i)` for every i below count on all cores.
template <class F> void ParallelFor(size_t count, F&& body, size_t grain = 1) {
    ParallelRanges(count, grain, [&](size_t first, size_t last) {
        for (size_t i = first; i < last; i++) body(i);
    });
}

/// Sorts on all cores: first separate parts, which are then merged in pairs.
template <class T, class L> void ParallelSort(std::vector<T>& list, L less) {
    size_t part = std::max<size_t>(1024, list.size() / 8 + 1), count = list.size();
    auto at = [&](size_t i) { return list.begin() + std::ptrdiff_t(std::min(i, count)); };
    ParallelFor((count + part - 1) / part,
                [&](size_t i) { std::sort(at(i * part), at((i + 1) * part), less); });
    for (; part < count; part *= 2) {
        ParallelFor((count + 2 * part - 1) / (2 * part), [&](size_t i) {
            std::inplace_merge(at(2 * i * part), at((2 * i + 1) * part), at((2 * i + 2) * part), less);
        });
    }
}

/// Sets how many threads the functions above use; 0 is one per core. For tests that compare results.
void SetParallelThreads(int threads);
int ParallelThreads();

} // namespace engine
