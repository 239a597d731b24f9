#include "engine/graphics/gl/ProgramQueue.h"
#include "engine/core/Time.h"
#include "engine/graphics/GlobalValues.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/gl/GlRehearsal.h"
#include "engine/platform/SideContexts.h"

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <mutex>
#include <sys/resource.h>
#include <thread>

namespace engine {

class ProgramQueue::Helpers {
public:
    Helpers(std::span<const Piece> pieces, size_t threadCount, bool quietly)
        : pieces(pieces), quietly(quietly) {
        working = threadCount;
        for (size_t i = 0; i < threadCount; i++) threads.emplace_back([this] { Work(); });
    }
    ~Helpers() { Rest(); }
    void Rest() { next = pieces.size(); }

    /// Whether they are done, at the latest after so long.
    bool Wait(double milliseconds) {
        std::unique_lock guard(lock);
        return finished.wait_for(guard, std::chrono::duration<double, std::milli>(milliseconds),
                                 [&] { return working == 0; });
    }
    float Share() const { return float(std::min(size_t(next), pieces.size())) / float(pieces.size()); }

private:
    void Work() {
        // On Linux a thread has a priority of its own.
        if (quietly) setpriority(PRIO_PROCESS, 0, 19);
        if (contexts.Enter()) {
            Draw();
            contexts.Leave();
        }
        std::lock_guard guard(lock);
        if (--working == 0) finished.notify_all();
    }
    void Draw() {
        GlTools tools(GlTools::Use::Programs, globals);
        GlRehearsal rehearsal(tools);
        for (size_t i; (i = next++) < pieces.size();) pieces[i](rehearsal);
    }

    std::span<const Piece> pieces;
    bool quietly;
    ShaderValues globals = GlobalValues();
    SideContexts contexts;
    std::atomic<size_t> next = 0;
    std::mutex lock;
    std::condition_variable finished;
    size_t working;
    std::vector<std::jthread> threads; // the last member: they end first
};

ProgramQueue::ProgramQueue() = default;
ProgramQueue::~ProgramQueue() = default;

void ProgramQueue::Begin(std::vector<Piece> all) {
    helpers.reset();
    helped = wereNew = false;
    pieces = std::move(all);
    count = pieces.size();
}

void ProgramQueue::GetHelp(bool quietly) {
    helped = true;
    size_t threads = quietly ? 1 : std::thread::hardware_concurrency();
    threads = std::min(threads, pieces.size());
    if (quietly ? threads > 0 : threads > 1) helpers = std::make_unique<Helpers>(pieces, threads, quietly);
}

void ProgramQueue::Rest() {
    if (helpers) helpers->Rest();
}

float ProgramQueue::Go(GlRehearsal& here, double milliseconds) {
    constexpr float HelpersShare = 0.8f; // of the whole time
    Stopwatch watch;
    do {
        if (helpers) {
            if (!helpers->Wait(std::max(milliseconds - watch.Milliseconds(), 0.0)))
                return HelpersShare * helpers->Share();
            helpers.reset(); // only now all is on disk
        }
        if (pieces.empty()) break;
        pieces.back()(here);
        pieces.pop_back();
        if (!helped && here.WasNew() && Graphics::Software()) {
            wereNew = true;
            GetHelp(false);
        }
    } while (watch.Milliseconds() < milliseconds);
    float made = count == 0 ? 1 : 1 - float(pieces.size()) / float(count);
    return helped ? HelpersShare + (1 - HelpersShare) * made : made;
}

} // namespace engine
