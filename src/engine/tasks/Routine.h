#pragma once
#include "engine/core/Time.h"
#include "engine/tasks/Task.h"

#include <coroutine>
#include <exception>
#include <functional>
#include <utility>

namespace engine {

/// What a routine can wait for with `co_await`, besides tasks and other routines.
struct NextFrame {};
struct Seconds {
    double seconds; ///< of game time, which stands still while the game is paused
};
struct UnscaledSeconds {
    double seconds;
};
struct Until {
    std::function<bool()> condition;
};

/// Work spread over frames: a coroutine that waits with `co_await` for the next frame, for time, a condition,
/// a task or another routine. A component runs it (`Component::Run`), or a caller steps it by hand.
/// Destroying an unfinished routine destroys its local variables, so that a `Finally` among them always runs.
/// Take arguments by value, and never make a lambda with captures a routine: its captures may be destroyed
/// before the routine ends.
class Routine {
public:
    struct promise_type {
        promise_type* root = this;
        promise_type* innermost = this; // only used in `root`: the nested routine that runs now
        promise_type* caller = nullptr;
        std::function<bool()> ready;
        std::exception_ptr failure;

        Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
        std::suspend_always initial_suspend() noexcept { return {}; }
        auto final_suspend() noexcept {
            if (caller) root->innermost = caller;
            return std::suspend_always{};
        }
        void return_void() {}
        void unhandled_exception() { failure = std::current_exception(); }

        struct Wait {
            promise_type& promise;
            std::function<bool()> ready;
            bool await_ready() const { return false; }
            void await_suspend(std::coroutine_handle<>) { promise.ready = std::move(ready); }
            void await_resume() const {}
        };
        Wait await_transform(NextFrame) {
            return {*this, [] { return true; }};
        }
        Wait await_transform(Seconds wait) {
            return {*this, [end = Time::Now() + wait.seconds] { return Time::Now() >= end; }};
        }
        Wait await_transform(UnscaledSeconds wait) {
            return {*this, [end = Time::Unscaled() + wait.seconds] { return Time::Unscaled() >= end; }};
        }

        struct Condition : Wait {
            bool await_ready() const { return this->ready(); }
        };
        Condition await_transform(Until wait) { return {{*this, std::move(wait.condition)}}; }

        template <class T> struct Result : Wait {
            Task<T> task;
            bool await_ready() const { return task.Done(); }
            T await_resume() const { return task.Result(); }
        };
        template <class T> Result<T> await_transform(Task<T> task) {
            return {{*this, [task] { return task.Done(); }}, task};
        }

        struct Nested;
        Nested await_transform(Routine routine);
    };
    using Handle = std::coroutine_handle<promise_type>;

    Routine() = default;
    explicit Routine(Handle handle) : handle(handle) {}
    Routine(Routine&& other) noexcept : handle(std::exchange(other.handle, {})) {}
    Routine& operator=(Routine&& other) noexcept {
        std::swap(handle, other.handle);
        return *this;
    }
    ~Routine() {
        if (handle) handle.destroy();
    }

    explicit operator bool() const { return bool(handle); }
    bool Done() const { return !handle || handle.done(); }

    /// Runs the routine until it has to wait. Returns false once it has ended. Throws what the routine
    /// throws.
    bool Step() {
        while (!Done()) {
            promise_type& root = handle.promise();
            promise_type& running = *root.innermost;
            if (running.ready) {
                if (!running.ready()) return true;
                running.ready = nullptr;
            }
            Handle::from_promise(running).resume();
            if (root.innermost == &running && running.ready) return true;
        }
        if (handle && handle.promise().failure)
            std::rethrow_exception(std::exchange(handle.promise().failure, {}));
        return false;
    }

    /// Runs the routine to its end without waiting for frames. For tests, and when the result is needed at
    /// once.
    void Finish() {
        while (Step()) {
        }
    }

private:
    Handle handle;
};

struct Routine::promise_type::Nested {
    Routine routine;
    bool await_ready() const { return routine.Done(); }
    void await_suspend(std::coroutine_handle<promise_type> caller) {
        promise_type& child = routine.handle.promise();
        child.caller = &caller.promise();
        child.root = caller.promise().root;
        child.root->innermost = &child;
    }
    void await_resume() const {
        if (routine.handle && routine.handle.promise().failure)
            std::rethrow_exception(routine.handle.promise().failure);
    }
};
inline Routine::promise_type::Nested Routine::promise_type::await_transform(Routine routine) {
    return {std::move(routine)};
}

} // namespace engine
