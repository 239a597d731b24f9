#include "rules/onboarding/ContractText.h"

#include <algorithm>
#include <cctype>

namespace {

using Kind = ContractText::Block::Kind;

std::string_view Trim(std::string_view text, std::string_view what = " \t\r\v\f") {
    size_t from = text.find_first_not_of(what);
    return from == text.npos ? std::string_view() : text.substr(from, text.find_last_not_of(what) - from + 1);
}
/// The text without the asterisks round it.
std::string Bare(std::string_view text) { return std::string(Trim(Trim(Trim(text), "*"))); }

// Whether a byte belongs to a word: a letter, a digit, an underscore, or any byte beyond ASCII.
bool IsWord(char letter) { return std::isalnum(uint8_t(letter)) || letter == '_' || uint8_t(letter) > 127; }

/// The text between the `**` at a line's beginning and the `**` at its end; empty if either is missing.
std::string_view BoldWhole(std::string_view line) {
    bool bold = line.size() > 4 && line.starts_with("**") && line.ends_with("**");
    return bold ? line.substr(2, line.size() - 4) : std::string_view();
}

/// Turns `**words**` bold and `*words*` italic, by tags. An asterisk that stands alone stays.
std::string WithTags(std::string_view text) {
    std::string bold;
    for (size_t at = 0;;) {
        size_t from = text.find("**", at), to = from == text.npos ? from : text.find("**", from + 3);
        if (to == text.npos) {
            bold += text.substr(at);
            break;
        }
        bold.append(text.substr(at, from - at)).append("<b>");
        bold.append(text.substr(from + 2, to - from - 2)).append("</b>");
        at = to + 2;
    }
    std::string tagged;
    auto letter = [&](size_t at) { return at < bold.size() ? bold[at] : ' '; };
    auto opens = [&](size_t at) {
        char before = at ? letter(at - 1) : ' ';
        return letter(at) == '*' && before != '*' && !IsWord(before) && letter(at + 1) != ' ';
    };
    auto closes = [&](size_t at) {
        char after = letter(at + 1);
        return letter(at) == '*' && letter(at - 1) != ' ' && after != '*' && !IsWord(after);
    };
    for (size_t at = 0; at < bold.size(); at++) {
        size_t end = at + 2;
        if (opens(at))
            while (end < bold.size() && !closes(end)) end++;
        if (!opens(at) || end >= bold.size()) {
            tagged += bold[at];
            continue;
        }
        tagged.append("<i>").append(bold, at + 1, end - at - 1).append("</i>");
        at = end;
    }
    return tagged;
}

ContractText::Block Read(std::string_view line) {
    if (line.starts_with("- ")) return {Kind::Bullet, "", WithTags(Trim(line.substr(2)))};
    std::string_view bold = BoldWhole(line);
    if (bold.empty()) return {Kind::Paragraph, "", WithTags(line)};
    size_t digits = std::min(bold.find_first_not_of("0123456789"), bold.size());
    std::string_view title = digits && digits < bold.size() && bold[digits] == '.'
                                 ? Trim(bold.substr(digits + 1))
                                 : std::string_view();
    if (title.empty()) return {Kind::Heading, "", Bare(line)};
    return {Kind::Clause, std::string(bold.substr(0, digits)), std::string(title)};
}

} // namespace

ContractText ContractText::Parse(std::string_view text) {
    ContractText contract;
    // `head`: the contract's name and the remark below it may still come. `body`: the employee's signature
    // hasn't come yet.
    bool head = true, body = true;
    auto after = [](std::string_view line, std::string_view mark, std::string& value) {
        if (!line.starts_with(mark)) return false;
        value = Bare(line.substr(mark.size()));
        return true;
    };
    while (!text.empty()) {
        size_t end = std::min(text.find('\n'), text.size());
        std::string_view line = Trim(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));

        if (line.starts_with("# ")) {
            contract.title = Trim(line.substr(2));
            continue;
        }
        bool remark = line.starts_with("*") && !line.starts_with("**");
        if (head) {
            std::string* free = remark                   ? &contract.note
                                : line.starts_with("**") ? &contract.subtitle
                                                         : nullptr;
            if (line.empty()) continue;
            if (free && free->empty()) {
                *free = Bare(line);
                continue;
            }
        }
        head = false;
        if (line.starts_with("**Employee signature:**")) {
            body = false;
            continue;
        }
        if (after(line, "**Date:**", contract.date) ||
            after(line, "**Division signature:**", contract.division))
            continue;
        std::string_view bold = BoldWhole(line);
        if (bold.starts_with('[') && bold.ends_with(']') && !Trim(bold, "[] ").empty())
            contract.buttons.emplace_back(Trim(bold.substr(1, bold.size() - 2)));
        else if (body && !line.empty() && line != "---")
            contract.blocks.push_back(Read(line));
        else if (!body && remark)
            contract.footer = Bare(line);
    }
    return contract;
}
