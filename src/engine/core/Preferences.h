#pragma once
#include <string>
#include <string_view>

namespace engine {

/// Small values that are kept when the program ends, by key: settings, the chosen save slot, achievements.
/// They are stored in one file in the folder that is set at the start; without a folder they are lost at the
/// end. Main thread only.
class Preferences {
public:
    /// Replaces all values by those stored in the folder. Throws FileError when the disk fails, because a
    /// start without values would soon overwrite the stored ones.
    static void SetFolder(const std::string& folder);

    /// The getters return the fallback if the key is missing or its value has another type.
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

    /// Waits until saved values are on the disk, then forgets the folder and all values.
    static void ResetState();
};

} // namespace engine
