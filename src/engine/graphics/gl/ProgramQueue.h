#pragma once
#include <functional>
#include <memory>
#include <vector>

namespace engine {

class GlRehearsal;

/// Makes shader programs before they are needed. A driver takes up to half a second for each, but most
/// keep them on disk. If they aren't there yet, threads with OpenGL contexts of their own make them first,
/// and the game's context then finds them on disk.
class ProgramQueue {
public:
    /// Makes one program, or several, by drawing with them. It may run on any thread, and more than once.
    using Piece = std::function<void(GlRehearsal&)>;

    ProgramQueue();
    ~ProgramQueue(); ///< waits for the pieces that threads have begun

    /// Replaces all pieces. Those that take longest should come last.
    void Begin(std::vector<Piece> pieces);
    /// Starts threads, which make the programs first.
    void GetHelp();
    /// Whether `Go` noticed that programs weren't on disk yet, and called `GetHelp`. It only does so with
    /// drivers that finish sooner with several threads.
    bool WereNew() const { return wereNew; }
    bool Done() const { return made == pieces.size(); }
    /// Makes the next programs for about this long, or waits for the threads. Returns the share that is done,
    /// 0 to 1.
    float Go(GlRehearsal& here, double milliseconds);

    /// For use during play: each call of `Follow` does one piece in the game's own context. With software
    /// rendering, a few threads of the lowest priority first make the programs, in their order; until they
    /// have finished, `Follow` does nothing.
    void GetQuietHelp();
    void Follow(GlRehearsal& here);
    /// Lets the threads finish what they have begun, and then end.
    void Rest();

private:
    class Helpers;
    void EndHelp(GlRehearsal& here);
    std::vector<Piece> pieces;
    size_t made = 0;                  // number of pieces done in the game's own context
    std::unique_ptr<Helpers> helpers; // declared after `pieces`, so that its threads end first
    bool asked = false;               ///< whether `GetHelp` was called
    bool helped = false;              ///< whether threads have then made programs
    bool wereNew = false;
};

} // namespace engine
