#include "screens/onboarding/contract/ContractWords.h"
#include "engine/core/Application.h"
#include "services/text/VaelLoc.h"

namespace {

constexpr const char* Slides[][2] = {
    {VaelLoc::N("The Vael is covered in dust."),
     VaelLoc::N("It has been for four billion years. Nobody complained.")},
    {VaelLoc::N("Then somebody in management bought a telescope."),
     VaelLoc::N("A meeting was called. It is still going on.")},
    {VaelLoc::N("The Lunar Surface Division was founded to deal with it."),
     VaelLoc::N("So far it has a logo, a field manual and a toothbrush.")},
    {VaelLoc::N("As of today, it also has you."),
     VaelLoc::N("Your training takes place on the job. So does everything else.")},
    {VaelLoc::N("There is just one formality."), VaelLoc::N("Please have a hand ready.")},
};

/// A line of the contract. The marks around its words are the same in all languages.
struct Line {
    const char *before, *words, *after = "";
};
constexpr Line Lines[] = {
    {"# ", VaelLoc::N("LUNAR SURFACE DIVISION")},
    {"**", VaelLoc::N("EMPLOYMENT CONTRACT"), "**"},
    {"*", VaelLoc::N("Please read carefully. Nobody else has."), "*"},

    {"", VaelLoc::N("This contract is made between the **Lunar Surface Division**, which has a pen, and the "
                    "employee named above, who will be lent one.")},
    {"**1. ", VaelLoc::N("Your duties"), "**"},
    {"- ", VaelLoc::N("You clean the Vael. **All of it.** Clean halves are not accepted.")},
    {"- ", VaelLoc::N("You begin with one toothbrush. It is new, or was at some point.")},
    {"- ", VaelLoc::N("Where to begin is up to you. Bare rock is already clean. That leaves the rest.")},
    {"**2. ", VaelLoc::N("Your pay"), "**"},
    {"- ", VaelLoc::N("The Division buys your dust by the kilogram. Please don't ask what for.")},
    {"- ", VaelLoc::N("Each sector that you finish earns a bonus. There are 163,842 of them, so do pace "
                      "yourself.")},
    {"- ", VaelLoc::N("A crew shares **one** balance. It also shares the blame.")},

    {"**3. ", VaelLoc::N("Your equipment"), "**"},
    {"",
     VaelLoc::N("Better tools, vehicles and whole factories are on sale at every station. You pay for them "
                "with the money that we paid you. We find this elegant.")},
    {"", nullptr}, // `WhereTheManualIs` supplies these words
    {"**4. ", VaelLoc::N("Health and safety"), "**"},
    {"- ", VaelLoc::N("Gravity is one sixth of what you are used to. So is our liability.")},
    {"- ", VaelLoc::N("Vehicles are driven over dust, not over colleagues. Colleagues recover. The paperwork "
                      "does not.")},
    {"- ", VaelLoc::N("Do *not* lick the dust. This clause was added later.")},
    {"- ", VaelLoc::N("If you are lost, keep walking. The Vael is round.")},
    {"**5. ", VaelLoc::N("Working hours and breaks"), "**"},
    {"- ", VaelLoc::N("Your shift ends when you leave. The dust will wait.")},
    {"- ", VaelLoc::N("Breaks are taken in the lounge. Coffee is free, and tastes like it.")},
    {"**6. ", VaelLoc::N("What you build"), "**"},
    {"- ", VaelLoc::N("Belts, machines and garages may be put up wherever it is clean. This is meant to "
                      "motivate you.")},
    {"- ", VaelLoc::N("Whatever you leave lying about is still there tomorrow. Nobody comes to tidy up. "
                      "*You* are who comes to tidy up.")},

    {"**7. ", VaelLoc::N("The end of your employment"), "**"},
    {"", VaelLoc::N("This contract ends when the last sector is clean. You will notice.")},
    {"**", VaelLoc::N("DECLARATION"), "**"},
    {"", VaelLoc::N("I have read all of the above, or mean to. I am free to decline: this will be noted, and "
                    "my shift begins all the same.")},
    {"**[ ", VaelLoc::N("SIGN & BEGIN SHIFT"), " ]**"},
    {"**[ ", VaelLoc::N("DECLINE & BEGIN SHIFT"), " ]**"},
    {"**Date:** ", VaelLoc::N("Day 1")},
    {"**Division signature:** ", VaelLoc::N("B. Broome, Personnel")},
    {"**Employee signature:**", ""},
    {"*", VaelLoc::N("Welcome aboard! Your toothbrush is already waiting."), "*"},
};

std::string_view WhereTheManualIs() {
    if (Application::Mobile())
        return VaelLoc::T("The Division provides air, light and a field manual. Open it at any time from "
                          "**Options** or the pause menu.");
    return VaelLoc::T(
        "The Division provides air, light and a field manual. Press **H** to read it at any time; "
        "on a controller, it is in the pause menu.");
}

} // namespace

std::vector<ContractWords::Slide> ContractWords::Slides() {
    std::vector<Slide> slides;
    for (auto& [headline, more] : ::Slides)
        slides.push_back({std::string(VaelLoc::T(headline)), std::string(VaelLoc::T(more))});
    return slides;
}

std::string ContractWords::Contract() {
    std::string text;
    for (const Line& line : Lines) {
        std::string_view words = line.words ? VaelLoc::T(line.words) : WhereTheManualIs();
        text.append(line.before).append(words).append(line.after) += '\n';
    }
    return text;
}
