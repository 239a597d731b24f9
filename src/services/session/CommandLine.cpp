#include "services/session/CommandLine.h"
#include "engine/core/Application.h"
#include "engine/core/Log.h"
#include "engine/core/Unicode.h"

#include <algorithm>

namespace {

struct Option {
    std::string_view usage, help;
    std::string_view Name() const { return usage.substr(0, usage.find(' ')); }
};

constexpr Option Options[] = {
    {"--help", "shows this text"},
    {"--name NAME", "sets the name that your friends see; the game remembers it"},
    {"--join CODE", "joins a friend's crew"},
    {R"(--service "ADDRESS:PORT KEY")",
     R"(plays with friends anywhere: crew-service prints this option. Without it, you can only play with
            friends on the same network)"},
    {"--free-mouse",
     R"(for virtual machines and remote desktops, if the view spins or doesn't turn: it then follows the
            pointer, and keeps turning near the window's edges. Always on in WSL)"},
    {"--notes", "prints notes for engineers in the terminal"},
    {"--mobile", "starts the edition for phones in a window: use a touch screen, or the mouse as one finger"},
    {"--house-adverts",
     R"(with --mobile: asks for consent, then shows adverts of our own and logs events in "events.log")"},
    {"--developer",
     R"(R returns to the nearest station, F4 flies, and the pause menu has a page of tools: money,
            hour of the day, clean sections, saving)"},
    {"-vaelbench FOLDER",
     R"(measures how fast the world saved there is drawn at each preset, and writes "vaelbench.txt"
            into that folder)"},

    // These aren't shown: docs/dev.md explains them.
    {"-vaelbench-seconds N"},
    {"-vaelbench-out FILE"},
    {"-vaelbench-profile FILE"},
    {"-vaelbench-distance METRES"},
    {"-vaelbench-at X,Y,Z"},
    {"-vaelbench-look X,Y,Z"},
    {"-vaelbench-overview"},
    {"-vaelbench-crewmega"},
    {"-vaelswitchbench SLOT"},
    {"-vaelswitchbench-out FILE"},
    {"-vaelswitchbench-cold"},
};

const Option* Find(std::string_view word) {
    auto found = std::ranges::find(Options, word, &Option::Name);
    return found == std::end(Options) ? nullptr : found;
}

} // namespace

std::string CommandLine::Help() {
    constexpr size_t Column = 10; // where explanations begin, after the margin
    std::string text = "Clean the dust off a whole moon, alone or with friends.\n\n";
    for (const Option& option : Options) {
        if (option.help.empty()) continue;
        std::string usage(option.usage);
        if (usage.size() >= Column) usage += Format("\n{:{}}", "", Column + 2);
        text += Format("  {:<{}}{}\n", usage, Column, option.help);
    }
    return text;
}

std::string CommandLine::Mistake() {
    const auto& words = Application::Facts().arguments;
    auto next = words.begin();
    auto value = [&] { return next == words.end() || Find(*next) ? std::string() : *next++; };
    while (next != words.end()) {
        const std::string& word = *next++;
        const Option* option = Find(word);
        if (!option)
            return Format("The game doesn't understand \"{}\": ./play --help lists its options.", word);
        if (option->usage == word) continue; // it needs no value
        std::string given = value();
        if (given.empty()) return Format("{} is incomplete: write {}.", word, option->usage);
        // Without quotation marks, the service's key is a word of its own.
        if (word == "--service" && Trim(given).find_first_of(" \n") == given.npos && value().empty())
            return Format("After {} {}, {} missing: use the whole line that crew-service prints.", word,
                          given, given.find(':') == given.npos ? "the port and the key are" : "the key is");
    }
    return {};
}
