#include "play/crew/CrewHearing.h"
#include "engine/core/Time.h"

static constexpr double ShareMilliseconds = 0.25; // for one crewmate's messages, before the next one's turn
// Bytes that may wait from one crewmate, and what a message takes besides its own bytes
static constexpr size_t MostBytes = 64 << 20, WordBytes = 64;

bool CrewHearing::Add(Word word) {
    Waiting& waiting = said[word.from];
    waiting.bytes += word.bytes.size() + WordBytes;
    if (waiting.bytes > MostBytes) {
        said.erase(word.from);
        return false;
    }
    waiting.words.push_back(std::move(word));
    return true;
}

void CrewHearing::DropOlder(const Word& than) {
    Waiting& waiting = said[than.from];
    std::erase_if(waiting.words, [&](const Word& word) {
        if (word.bytes.empty() || than.bytes.empty() || word.bytes[0] != than.bytes[0]) return false;
        waiting.bytes -= word.bytes.size() + WordBytes;
        return true;
    });
}

void CrewHearing::Hear(double milliseconds, const std::function<void(const Word&)>& hears) {
    Stopwatch all;
    while (!said.empty() && all.Milliseconds() < milliseconds) {
        for (auto& [from, waiting] : said) {
            Stopwatch own;
            while (!waiting.words.empty() && own.Milliseconds() < ShareMilliseconds) {
                Word word = std::move(waiting.words.front());
                waiting.words.pop_front();
                waiting.bytes -= word.bytes.size() + WordBytes;
                hears(word);
            }
        }
        std::erase_if(said, [](auto& entry) { return entry.second.words.empty(); });
    }
}
