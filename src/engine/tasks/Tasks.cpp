#include "engine/core/Log.h"
#include "engine/tasks/Parallel.h"
#include "engine/tasks/Task.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <tbb/global_control.h>
#include <tbb/parallel_for.h>
#include <tbb/task_arena.h>
#include <vector>

namespace engine {
namespace {

// The short loops of a frame and long background jobs run in separate arenas (thread groups): while the main
// thread waits for its loop, it must never pick up a long job.
struct Arenas {
    int cores = std::max(2, tbb::this_task_arena::max_concurrency());
    tbb::global_control threads{tbb::global_control::max_allowed_parallelism, size_t(2 * cores)};
    tbb::task_arena frame{cores, 1, tbb::task_arena::priority::high};
    // Two jobs may be waiting for the disk, to save the world and the players' places: others must go on.
    tbb::task_arena background{std::max(cores, 3), 0, tbb::task_arena::priority::low};
};

Arenas& GetArenas() {
    static auto* arenas = new Arenas; // never destroyed: workers may still use it while the program exits
    return *arenas;
}

std::atomic<int> loopThreads = 0;
thread_local bool onWorker = false;

void RunInBackground(std::function<void()> call) {
    GetArenas().background.enqueue([call = std::move(call)] {
        onWorker = true;
        call();
    });
}

void Loop(size_t count, size_t grain, const FunctionRef<void(size_t, size_t)>& body) {
    // Isolated, so that a thread that waits for this loop only takes up its slices, and no other job.
    tbb::this_task_arena::isolate([&] {
        tbb::parallel_for(tbb::blocked_range<size_t>(0, count, std::max(grain, size_t(1))),
                          [&](const tbb::blocked_range<size_t>& range) {
                              bool before = onWorker;
                              onWorker = true;
                              try {
                                  body(range.begin(), range.end());
                              } catch (...) {
                                  onWorker = before;
                                  throw;
                              }
                              onWorker = before;
                          });
    });
}

} // namespace

void SetParallelThreads(int threads) { loopThreads = threads; }
int ParallelThreads() { return loopThreads > 0 ? int(loopThreads) : GetArenas().cores; }

void ParallelRanges(size_t count, size_t grain, FunctionRef<void(size_t, size_t)> body, int limit) {
    if (count == 0) return;
    int allowed = loopThreads;
    if (limit > 0 && (allowed == 0 || limit < allowed)) allowed = limit;
    if (allowed == 1 || count <= grain) return body(0, count);
    if (allowed > 1) {
        tbb::task_arena arena(allowed);
        arena.execute([&] { Loop(count, grain, body); });
    } else if (onWorker) {
        Loop(count, grain, body);
    } else {
        GetArenas().frame.execute([&] { Loop(count, grain, body); });
    }
}

struct TaskState::Inner {
    mutable std::mutex lock;
    std::condition_variable ended;
    std::atomic<bool> done = false;
    std::exception_ptr failure;
    std::vector<std::function<void()>> next;
};

TaskState::TaskState() : inner(std::make_unique<Inner>()) {}
TaskState::~TaskState() = default;

bool TaskState::Done() const { return inner->done; }

bool TaskState::Failed() const {
    std::lock_guard guard(inner->lock);
    return inner->failure != nullptr;
}

std::string TaskState::Error() const {
    try {
        Rethrow();
    } catch (const std::exception& error) {
        return error.what();
    } catch (...) {
        return "unknown error";
    }
    return {};
}

bool TaskState::Wait(double seconds) const {
    std::unique_lock guard(inner->lock);
    auto done = [&] { return bool(inner->done); };
    if (seconds < 0) {
        inner->ended.wait(guard, done);
        return true;
    }
    return inner->ended.wait_for(guard, std::chrono::duration<double>(seconds), done);
}

void TaskState::Rethrow() const {
    std::exception_ptr failure;
    {
        std::lock_guard guard(inner->lock);
        failure = inner->failure;
    }
    if (failure) std::rethrow_exception(failure);
}

void TaskState::Finish(std::exception_ptr failure) {
    std::vector<std::function<void()>> next;
    {
        std::lock_guard guard(inner->lock);
        inner->failure = std::move(failure);
        inner->done = true;
        next.swap(inner->next);
        inner->ended.notify_all();
    }
    for (auto& call : next) RunInBackground(std::move(call));
}

void TaskState::Start(std::shared_ptr<TaskState> state, std::function<void()> work, TaskState* before) {
    auto held = std::make_shared<std::function<void()>>(std::move(work));
    auto run = [state = std::move(state), held = std::move(held)] {
        std::exception_ptr failure;
        try {
            (*held)();
        } catch (...) {
            failure = std::current_exception();
        }
        *held = nullptr; // first frees what the work held, then `Finish` reports the end
        state->Finish(failure);
    };
    if (before)
        before->WhenDone(std::move(run));
    else
        RunInBackground(std::move(run));
}

void TaskState::WhenDone(std::function<void()> next) {
    {
        std::lock_guard guard(inner->lock);
        if (!inner->done) {
            inner->next.push_back(std::move(next));
            return;
        }
    }
    RunInBackground(std::move(next));
}

namespace {
struct FrameCalls {
    std::mutex lock;
    std::vector<std::function<void()>> calls;
};
FrameCalls& NextFrameCalls() {
    static auto* calls = new FrameCalls;
    return *calls;
}
} // namespace

void RunInNextFrame(std::function<void()> call) {
    std::lock_guard guard(NextFrameCalls().lock);
    NextFrameCalls().calls.push_back(std::move(call));
}

void RunCallsOfThisFrame() {
    std::vector<std::function<void()>> calls;
    {
        std::lock_guard guard(NextFrameCalls().lock);
        calls.swap(NextFrameCalls().calls);
    }
    for (auto& call : calls) {
        try {
            call();
        } catch (const std::exception& error) {
            LogErrorOnce(Format("A call queued for this frame failed: {}", error.what()));
        }
    }
}

} // namespace engine
