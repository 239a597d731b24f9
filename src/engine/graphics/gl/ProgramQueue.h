#pragma once
#include <functional>
#include <memory>
#include <vector>

namespace engine {

class GlRehearsal;

/// Programs that are made before they are needed. A processor that has to draw takes up to half a second for
/// each, but its driver keeps them on disk: where they aren't there yet, threads with contexts of their own
/// make them first, and the game's context finds them.
class ProgramQueue {
public:
    /// Draws with one program or some. It may run on any thread, more than once.
    using Piece = std::function<void(GlRehearsal&)>;

    ProgramQueue();
    ~ProgramQueue(); ///< waits for the pieces that are at work

    /// Those that take longest should come last.
    void Begin(std::vector<Piece> pieces);
    /// Threads on all cores begin with them at once.
    void GetHelp();
    /// Whether the driver didn't have all of them on disk.
    bool WereNew() const { return wereNew; }
    bool Done() const { return made == pieces.size(); }
    /// Draws with the next ones for about this long, or waits for the threads. Returns how far it has got, 1
    /// when all are made.
    float Go(GlRehearsal& here, double milliseconds);

    /// While somebody plays, a few threads make them in their order and give way to all others. `Follow`
    /// draws with the next one once they have all.
    void GetQuietHelp();
    void Follow(GlRehearsal& here);
    /// The threads finish what they have begun, and end.
    void Rest();

private:
    class Helpers;
    void EndHelp(GlRehearsal& here);
    std::vector<Piece> pieces;
    size_t made = 0;                  // of them, in the game's own context
    std::unique_ptr<Helpers> helpers; // they work with the pieces, so they end first
    bool helped = false, wereNew = false;
};

} // namespace engine
