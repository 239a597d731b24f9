#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <type_traits>
#include <utility>

namespace engine {

/// What all copies of a `Task` share with the worker. Not used directly.
class TaskState {
public:
    virtual ~TaskState();
    bool Done() const;
    bool Failed() const;
    std::string Error() const;
    bool Wait(double seconds) const;
    void Rethrow() const;

    /// Runs `work` on a worker, after the task `before` has ended, if there is one. If the work throws, the
    /// task has failed.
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

/// Work and its result. Worker threads do the work, unless it belongs to a `Promise`. Workers get values or
/// constant shared data and return a value; they never touch scene objects or world state. Destroying a task
/// doesn't stop its work.
template <class T> class Task {
public:
    Task() = default;
    explicit Task(std::shared_ptr<TaskValue<T>> state) : state(std::move(state)) {}

    explicit operator bool() const { return state != nullptr; }
    bool Done() const { return state && state->Done(); }
    bool Failed() const { return state && state->Failed(); }
    std::string Error() const { return state ? state->Error() : std::string(); }
    /// Waits until the work has ended, or for this many seconds; −1 is forever. Returns whether it has ended.
    bool Wait(double seconds = -1) const { return !state || state->Wait(seconds); }

    /// Waits until the work has ended, and returns its value or throws its exception.
    decltype(auto) Result() const {
        state->Wait(-1);
        state->Rethrow();
        if constexpr (!std::is_void_v<T>) return static_cast<T&>(*state->value);
    }

    /// Runs `next(task)` on a worker after this task, even if this one has failed.
    template <class F> auto Then(F next) const;

    void Reset() { state.reset(); }

private:
    std::shared_ptr<TaskValue<T>> state;
};

/// Runs a function on a worker thread.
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

/// Returns a task that has already ended, with this value.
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

/// Makes a task that no worker runs. It ends when any thread calls `Complete` or `Fail`. Only one of them may
/// be called, and only once.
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

/// Runs a function on the main thread at the start of the next frame. Any thread may call this.
void RunInNextFrame(std::function<void()> call);
/// Called by the frame loop.
void RunCallsOfThisFrame();

} // namespace engine
