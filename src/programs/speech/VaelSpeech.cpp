// The game's voices: a library that the game opens by name. It runs espeak-ng as a separate program, so that
// a crash there costs one spoken line, and not the game.
#include <algorithm>
#include <cerrno>
#include <chrono>
#include <csignal>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <string>
#include <string_view>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>
#include <utility>
#include <vector>

extern char** environ;

namespace {

using Clock = std::chrono::steady_clock;

struct Variant {
    const char* name;
    const char* amplitude = "100"; ///< 0 to 200; 100 is usual
};
// "m8" is so soft that nobody would understand it over the radio, even standing beside the speaker.
constexpr Variant Variants[] = {{"m1"},        {"m2"}, {"m3"}, {"m4"}, {"m5"}, {"m6"}, {"m7"},
                                {"m8", "200"}, {"f1"}, {"f2"}, {"f3"}, {"f4"}, {"f5"}};
constexpr auto Patience = std::chrono::seconds(2);
constexpr size_t HeaderBytes = 44, RateAt = 24; // a .wav header's size, and where it holds the sample rate
constexpr size_t LongestSeconds = 12; // longer speech is cut off; a chat line of nines would take twice that

std::string language = "en";

/// Closes a file when it goes out of scope.
struct File {
    int number = -1;
    ~File() { Close(); }
    void Close() {
        if (number >= 0) close(std::exchange(number, -1));
    }
};

/// Reads espeak-ng's output until it ends or `LongestSeconds` of sound are there. Returns false if reading
/// fails or takes too long.
bool ReadAll(int from, std::vector<char>& into) {
    auto end = Clock::now() + Patience;
    size_t most = ~size_t(0);
    while (into.size() < most) {
        auto left = std::chrono::duration_cast<std::chrono::milliseconds>(end - Clock::now()).count();
        pollfd ready{from, POLLIN, 0};
        if (left <= 0 || poll(&ready, 1, int(left)) == 0) return false;
        char part[1 << 16];
        ssize_t count = read(from, part, sizeof part);
        if (count < 0 && errno == EINTR) continue;
        if (count <= 0) return count == 0;
        into.insert(into.end(), part, part + count);
        if (into.size() < HeaderBytes) continue;
        uint32_t rate;
        std::memcpy(&rate, &into[RateAt], sizeof rate);
        most = HeaderBytes + LongestSeconds * sizeof(int16_t) * rate;
    }
    into.resize(most);
    return true;
}

/// Runs espeak-ng with this text as input and reads its output. Returns 0, or an error's number.
int Run(std::string_view text, std::vector<const char*> arguments, std::vector<char>& output) {
    // The input is a file in memory, because writing to the pipe of a program that has ended would end the
    // game.
    File input{memfd_create("line", MFD_CLOEXEC)}, pipeOut, pipeIn;
    int ends[2];
    if (input.number < 0 || pipe2(ends, O_CLOEXEC) != 0) return errno;
    pipeOut.number = ends[0];
    pipeIn.number = ends[1];
    if (write(input.number, text.data(), text.size()) != ssize_t(text.size())) return EIO;
    lseek(input.number, 0, SEEK_SET);

    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_adddup2(&files, input.number, STDIN_FILENO);
    posix_spawn_file_actions_adddup2(&files, pipeIn.number, STDOUT_FILENO);
    posix_spawn_file_actions_addopen(&files, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
    posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);
    arguments.insert(arguments.begin(), "espeak-ng");
    arguments.push_back(nullptr);
    pid_t program = 0;
    int failed =
        posix_spawnp(&program, arguments[0], &files, nullptr, const_cast<char**>(arguments.data()), environ);
    posix_spawn_file_actions_destroy(&files);
    if (failed) return failed;

    pipeIn.Close();
    bool whole = ReadAll(pipeOut.number, output);
    kill(program, SIGKILL); // it has ended, or isn't needed any more
    int status = 0;
    while (waitpid(program, &status, 0) < 0 && errno == EINTR) {
    }
    return whole ? 0 : ETIMEDOUT;
}

struct Letters {
    bool kana = false, chinese = false, hangul = false, cyrillic = false;
    /// Numbers of letters. `unread` ones are in scripts that the voices can't read: they would only say the
    /// letters' names.
    int latin = 0, unread = 0;
};

Letters LettersOf(const char16_t* text) {
    Letters found;
    for (; *text; text++) {
        auto in = [letter = *text](char16_t first, char16_t last) {
            return letter >= first && letter <= last;
        };
        found.kana |= in(0x3040, 0x30ff);
        found.chinese |= in(0x3400, 0x9fff);
        found.hangul |= in(0x1100, 0x11ff) || in(0xac00, 0xd7a3);
        found.cyrillic |= in(0x0400, 0x04ff);
        found.latin += in('A', 'Z') || in('a', 'z') || in(0xc0, 0x24f);
        // Greek, Hebrew, Arabic, the alphabets of India and Thailand, and others up to the Mongolian one
        found.unread += in(0x0370, 0x03ff) || in(0x0530, 0x10ff) || in(0x1200, 0x18af);
    }
    return found;
}

/// Returns the voice that can read a line; null if there is none.
const char* VoiceFor(const Letters& letters) {
    // The Japanese voice can't read Chinese characters.
    if (letters.kana) return letters.chinese ? nullptr : "ja";
    if (letters.hangul) return "ko";
    if (letters.chinese) return "cmn-latn-pinyin"; // plain "cmn" reads the tones as English numbers
    if (letters.cyrillic) return "ru";
    if (letters.unread > letters.latin) return nullptr;
    for (const char* east : {"ja", "ko", "zh"}) {
        if (language.starts_with(east)) return "en";
    }
    return language.c_str();
}

std::string ToUtf8(const char16_t* text) {
    std::string result;
    for (; *text; text++) {
        uint32_t letter = *text;
        if (letter >= 0xd800 && letter < 0xdc00 && text[1] >= 0xdc00 && text[1] < 0xe000)
            letter = 0x10000 + ((letter - 0xd800) << 10) + (*++text - 0xdc00u);
        int more = letter < 0x80 ? 0 : letter < 0x800 ? 1 : letter < 0x10000 ? 2 : 3;
        constexpr uint8_t First[] = {0, 0xc0, 0xe0, 0xf0};
        result += char(First[more] | letter >> (6 * more));
        while (more-- > 0) result += char(0x80 | ((letter >> (6 * more)) & 0x3f));
    }
    return result;
}

int16_t* Copy(const char* samples, size_t count) {
    auto* copy = static_cast<int16_t*>(std::calloc(count, sizeof(int16_t)));
    if (copy && samples) std::memcpy(copy, samples, count * sizeof(int16_t));
    return copy;
}

} // namespace

#define ENTRY extern "C" __attribute__((visibility("default")))

ENTRY int32_t VaelSpeech_VoiceCount() {
    std::vector<char> version;
    return Run("", {"--version"}, version) == 0 && !version.empty() ? int32_t(std::size(Variants)) : 0;
}

/// Sets the listener's language, such as "de-DE", for all following lines. Most names are shortened, this one
/// to "de", because espeak-ng has no voice of that exact name. It would take a similar one, but ignore
/// variants such as "+f2": all speakers would sound alike.
ENTRY void VaelSpeech_SetLanguage(const char* culture) {
    language = culture;
    if (language == "es-MX")
        language = "es-419";
    else if (language != "pt-BR")
        language = language.substr(0, language.find('-'));
}

/// `rate` is added to the usual speed, in words per minute.
ENTRY int32_t VaelSpeech_Speak(const char16_t* text, int32_t voice, int32_t rate, int16_t** samples,
                               int32_t* count, int32_t* hertz) {
    *samples = nullptr;
    *count = 0;
    *hertz = 22050;
    if (voice < 0 || voice >= int32_t(std::size(Variants))) return EINVAL;
    const char* reader = VoiceFor(LettersOf(text));
    if (!reader) { // silence, rather than the names of its characters
        *samples = Copy(nullptr, 1);
        *count = 1;
        return *samples ? 0 : ENOMEM;
    }
    const Variant& variant = Variants[voice];
    std::string name = std::string(reader) + "+" + variant.name, speed = std::to_string(175 + rate);
    std::vector<char> sound;
    int failed =
        Run(ToUtf8(text),
            {"--stdin", "--stdout", "-v", name.c_str(), "-s", speed.c_str(), "-a", variant.amplitude}, sound);
    if (failed) return failed;
    if (sound.size() < HeaderBytes + sizeof(int16_t)) return EPIPE;
    std::memcpy(hertz, &sound[RateAt], sizeof *hertz);
    size_t all = (sound.size() - HeaderBytes) / sizeof(int16_t);
    *samples = Copy(sound.data() + HeaderBytes, all);
    *count = int32_t(all);
    return *samples ? 0 : ENOMEM;
}

ENTRY void VaelSpeech_Free(int16_t* samples) { std::free(samples); }
