#pragma once
#include <string>
#include <string_view>

namespace engine {

/// Small values that outlive the program, by key: settings, the last slot, achievements. Kept in one file of
/// the folder that is set at start; without a folder they are forgotten at the end. Main thread only.
class Preferences {
public:
    /// Reads what the folder holds, in place of all values so far. Throws FileError when the disk refuses: an
    /// empty start would soon overwrite the values that are there.
    static void SetFolder(const std::string& folder);

    /// The fallback is given when the key is missing or holds another kind of value.
    static int GetInt(std::string_view key, int fallback = 0);
    static float GetFloat(std::string_view key, float fallback = 0);
    static std::string GetText(std::string_view key, std::string_view fallback = "");
    static void SetInt(std::string_view key, int value);
    static void SetFloat(std::string_view key, float value);
    static void SetText(std::string_view key, std::string_view value);

    static bool Has(std::string_view key);
    static void Delete(std::string_view key);

    /// Writes the file in the background if anything changed. A failure is logged, and the next call tries
    /// again.
    static void Save();

    /// Forgets the folder and all values, once what was saved is on the disk.
    static void ResetState();
};

} // namespace engine
