#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <type_traits>
#include <utility>

namespace engine {

/// What a task and those who wait for it share. Not used directly.
class TaskState {
public:
    virtual ~TaskState();
    bool Done() const;
    bool Failed() const;
    std::string Error() const;
    bool Wait(double seconds) const;
    void Rethrow() const;

    /// Runs `work` on the pool, once the task `before` has ended; its exception becomes the task's failure.
    static void Start(std::shared_ptr<TaskState> state, std::function<void()> work,
                      TaskState* before = nullptr);
    void Finish(std::exception_ptr failure = nullptr);

protected:
    TaskState();

private:
    void WhenDone(std::function<void()> next);

    struct Inner;
    std::unique_ptr<Inner> inner;
};

template <class T> class TaskValue final : public TaskState {
public:
    std::optional<T> value;
};
template <> class TaskValue<void> final : public TaskState {};

/// Work that runs on the pool, or has run. Workers get values or constant shared data and hand a value back;
/// they never touch scene objects or world state. Letting go of a task abandons its result, not its work. A
/// failure stays inside until somebody asks for the result.
template <class T> class Task {
public:
    Task() = default;
    explicit Task(std::shared_ptr<TaskValue<T>> state) : state(std::move(state)) {}

    explicit operator bool() const { return state != nullptr; }
    bool Done() const { return state && state->Done(); }
    bool Failed() const { return state && state->Failed(); }
    std::string Error() const { return state ? state->Error() : std::string(); }
    /// False when it isn't done after this many seconds; without a limit it waits for the end.
    bool Wait(double seconds = -1) const { return !state || state->Wait(seconds); }

    /// Waits for the end; throws what the work threw.
    decltype(auto) Result() const {
        state->Wait(-1);
        state->Rethrow();
        if constexpr (!std::is_void_v<T>) return static_cast<T&>(*state->value);
    }

    /// Runs `next(task)` on the pool after this task, whatever its outcome.
    template <class F> auto Then(F next) const;

    void Reset() { state.reset(); }

private:
    std::shared_ptr<TaskValue<T>> state;
};

/// Runs a function on the pool's background threads.
template <class F> auto RunTask(F work) -> Task<std::invoke_result_t<F>> {
    using T = std::invoke_result_t<F>;
    auto state = std::make_shared<TaskValue<T>>();
    auto shared = std::make_shared<F>(std::move(work));
    TaskState::Start(state, [raw = state.get(), shared = std::move(shared)] {
        if constexpr (std::is_void_v<T>)
            (*shared)();
        else
            raw->value.emplace((*shared)());
    });
    return Task<T>(state);
}

/// A task that has already ended, with this value.
template <class T> Task<std::decay_t<T>> DoneTask(T&& value) {
    auto state = std::make_shared<TaskValue<std::decay_t<T>>>();
    state->value.emplace(std::forward<T>(value));
    state->Finish();
    return Task<std::decay_t<T>>(state);
}
inline Task<void> DoneTask() {
    auto state = std::make_shared<TaskValue<void>>();
    state->Finish();
    return Task<void>(state);
}

/// A task that somebody else completes: `Complete` once, from any thread.
template <class T> class Promise {
public:
    Task<T> GetTask() const { return Task<T>(state); }
    template <class... V> void Complete(V&&... value) {
        if constexpr (!std::is_void_v<T>) state->value.emplace(std::forward<V>(value)...);
        state->Finish();
    }
    void Fail(std::exception_ptr failure) { state->Finish(failure); }

private:
    std::shared_ptr<TaskValue<T>> state = std::make_shared<TaskValue<T>>();
};

template <class T> template <class F> auto Task<T>::Then(F next) const {
    using R = std::invoke_result_t<F, const Task<T>&>;
    auto result = std::make_shared<TaskValue<R>>();
    auto shared = std::make_shared<F>(std::move(next));
    auto work = [raw = result.get(), shared = std::move(shared), before = *this] {
        if constexpr (std::is_void_v<R>)
            (*shared)(before);
        else
            raw->value.emplace((*shared)(before));
    };
    TaskState::Start(result, std::move(work), state.get());
    return Task<R>(result);
}

/// Runs a function on the main thread at the start of the next frame. From any thread.
void RunInNextFrame(std::function<void()> call);
/// For the frame loop.
void RunCallsOfThisFrame();

} // namespace engine
