#pragma once
#include "Game.h"

#include <string>

/// Which build of the game this is. Each build writes a stamp, "VaelBuildInfo.json", beside the programs; for
/// a release, another one is put among the assets.
class VaelBuildInfo {
public:
    struct Stamp {
        std::string commit, builtUtc, channel;
        bool modified = false; ///< built from changed files

        template <class V> void Visit(V& v) {
            v("commit", commit);
            v("builtUtc", builtUtc);
            v("channel", channel);
            v("modified", modified);
        }
    };
    /// Read once; empty if there is no readable stamp.
    static const Stamp& Load();
    static bool Production() { return Load().channel == "release"; }
    /// "v1.4.2", or for testers "BETA 1.4.2 · abc1234+". Games with different labels can't play together.
    static std::string Label();
};
