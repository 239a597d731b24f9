#include "engine/core/Trash.h"
#include "engine/core/Application.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"

#include <cctype>
#include <cstring>
#include <ctime>
#include <sys/stat.h>
#include <unistd.h>

namespace engine {

/// The path as in a web address.
static std::string Escaped(const std::string& path) {
    std::string text;
    for (char c : path) {
        bool plain = uint8_t(c) < 128 && (std::isalnum(c) || std::strchr("/-_.~", c));
        text += plain ? std::string(1, c) : Format("%{:02X}", uint8_t(c));
    }
    return text;
}

// All desktops keep what was thrown away in "files", and in "info" a note that says where it was.
bool MoveToTrash(const std::string& path) {
    const std::string& trash = Application::Facts().trashFolder;
    if (trash.empty()) return false;
    std::string note;
    try {
        if (!files::Exists(trash)) {
            files::CreateFolder(trash);
            chmod(trash.c_str(), 0700); // other users of this computer mustn't look into it
        }
        files::CreateFolder(trash + "/files");
        files::CreateFolder(trash + "/info");
        std::string first = path.substr(path.rfind('/') + 1), name = first;
        for (int i = 2; files::Exists(trash + "/files/" + name); i++) name = Format("{}.{}", first, i);

        char date[32];
        time_t now = time(nullptr);
        tm parts = {};
        std::strftime(date, sizeof date, "%FT%T", localtime_r(&now, &parts));
        note = trash + "/info/" + name + ".trashinfo";
        files::WriteText(note, Format("[Trash Info]\nPath={}\nDeletionDate={}\n", Escaped(path), date));
        files::Move(path, trash + "/files/" + name);
        return true;
    } catch (const FileError& error) {
        LogWarning("{} can't be put into the wastebasket: {}", path, error.what());
        if (!note.empty()) unlink(note.c_str());
        return false;
    }
}

} // namespace engine
