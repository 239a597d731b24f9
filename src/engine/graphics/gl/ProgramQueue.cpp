#include "engine/graphics/gl/ProgramQueue.h"
#include "engine/core/Time.h"
#include "engine/graphics/GlobalValues.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/gl/GlRehearsal.h"
#include "engine/platform/SideContexts.h"

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <cstdlib>
#include <mutex>
#include <span>
#include <string_view>
#include <sys/resource.h>
#include <thread>

namespace engine {

namespace {

/// Whether threads save time with this driver: AMD's would make many of their programs again. Call this on
/// the window's thread.
bool ThreadsMayHelp() {
    std::string_view maker = reinterpret_cast<const char*>(glGetString(GL_VENDOR));
    return Graphics::Software() || maker == "Intel";
}

} // namespace

class ProgramQueue::Helpers {
public:
    Helpers(std::span<const Piece> pieces, size_t threadCount, bool quietly)
        : pieces(pieces), quietly(quietly) {
        threadCount = std::min(threadCount, contexts.Places());
        working = threadCount;
        ended = threadCount == 0;
        for (size_t i = 0; i < threadCount; i++) threads.emplace_back([this, i] { Work(i); });
        // A process that ends without `Graphics::Stop` would destroy what the threads still use.
        static const int atExit = std::atexit([] {
            for (Helpers* each : Alive()) each->End();
        });
        (void)atExit;
        Alive().push_back(this);
    }
    ~Helpers() {
        End();
        std::erase(Alive(), this);
    }
    void Rest() { next = pieces.size(); }

    /// Waits until the threads are done, but no longer than this. Returns whether they are.
    bool Wait(double milliseconds) {
        std::unique_lock guard(lock);
        return finished.wait_for(guard, std::chrono::duration<double, std::milli>(milliseconds),
                                 [&] { return ended; });
    }
    size_t Begun() const { return std::min(size_t(next), pieces.size()); }

private:
    static std::vector<Helpers*>& Alive() {
        static auto* alive = new std::vector<Helpers*>;
        return *alive;
    }
    void End() {
        Rest();
        threads.clear();
    }
    void Work(size_t place) {
        // On Linux, this changes the priority of this thread alone.
        if (quietly) setpriority(PRIO_PROCESS, 0, 19);
        if (contexts.Enter(place, [this] { return next < pieces.size(); })) {
            Draw();
            contexts.Leave(place);
        }
        if (--working > 0) return;
        std::lock_guard guard(lock);
        ended = true;
        finished.notify_all();
    }
    void Draw() {
        GlTools tools(GlTools::Use::Programs, globals);
        GlRehearsal rehearsal(tools);
        // The programs that take longest come last in the list. Before play, they are begun first, so that
        // all threads finish at about the same time; during play, the list's order counts.
        for (size_t i; (i = next++) < pieces.size();) pieces[quietly ? i : pieces.size() - 1 - i](rehearsal);
    }

    std::span<const Piece> pieces;
    bool quietly;
    ShaderValues globals = GlobalValues();
    SideContexts contexts{Graphics::Software()};
    std::atomic<size_t> next = 0, working = 0;
    std::mutex lock;
    std::condition_variable finished;
    bool ended = false;
    std::vector<std::jthread> threads;
};

ProgramQueue::ProgramQueue() = default;
ProgramQueue::~ProgramQueue() = default;

void ProgramQueue::Begin(std::vector<Piece> all) {
    helpers.reset();
    asked = helped = wereNew = false;
    pieces = std::move(all);
    made = 0;
}

void ProgramQueue::GetHelp() {
    asked = true;
    std::span<const Piece> left = std::span(pieces).subspan(made);
    size_t threads = std::min(size_t(std::thread::hardware_concurrency()), left.size());
    if (threads > 1) helpers = std::make_unique<Helpers>(left, threads, false);
}

float ProgramQueue::Go(GlRehearsal& here, double milliseconds) {
    constexpr float HelpersShare = 0.8f; // the share of the whole time that the threads take
    Stopwatch watch;
    do {
        if (helpers) {
            if (!helpers->Wait(std::max(milliseconds - watch.Milliseconds(), 0.0)))
                return HelpersShare * float(helpers->Begun()) / float(pieces.size());
            helped = helpers->Begun() > 0; // not if there were no contexts for them
            EndHelp(here);
        }
        if (Done()) break;
        pieces[made++](here);
        if (!asked && here.WasNew() && ThreadsMayHelp()) {
            wereNew = true;
            GetHelp();
        }
    } while (watch.Milliseconds() < milliseconds);
    if (Done()) { // the pieces would keep the scene's textures in memory
        pieces.clear();
        made = 0;
        return 1;
    }
    float share = float(made) / float(pieces.size());
    return helped ? HelpersShare + (1 - HelpersShare) * share : share;
}

void ProgramQueue::GetQuietHelp() {
    size_t threads = std::max(std::thread::hardware_concurrency() / 4, 1u);
    if (Graphics::Software() && !pieces.empty()) helpers = std::make_unique<Helpers>(pieces, threads, true);
}

void ProgramQueue::Follow(GlRehearsal& here) {
    if (helpers) {
        if (!helpers->Wait(0)) return;
        EndHelp(here);
    }
    if (!Done()) pieces[made++](here);
    if (Done()) {
        pieces.clear();
        made = 0;
    }
}

// Ends the helpers, and forgets the programs for canvases, so that the driver looks on disk for them again:
// those of `GetQuietHelp` have put programs there for kinds of pictures that screens may show later.
void ProgramQueue::EndHelp(GlRehearsal& here) {
    helpers.reset();
    here.ForgetPrograms(Shader::Use::Canvas);
}

void ProgramQueue::Rest() {
    if (helpers) helpers->Rest();
}

} // namespace engine
