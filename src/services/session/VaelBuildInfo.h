#pragma once
#include "Game.h"

#include <string>

/// Which build of the game this is. Whoever packs a release leaves the stamp "VaelBuildInfo.json" among the
/// assets; without one it is somebody's own build.
class VaelBuildInfo {
public:
    struct Stamp {
        std::string commit, builtUtc, channel;
        bool modified = false; ///< built from changed files

        template <class V> void Visit(V& v) {
            v("commit", commit), v("builtUtc", builtUtc), v("channel", channel), v("modified", modified);
        }
    };
    /// Read once; empty without a readable one.
    static const Stamp& Load();
    static bool Production() { return Load().channel == "release"; }
    /// "v1.4.2", or for testers "BETA 1.4.2 · abc1234+".
    static std::string Label();
};
