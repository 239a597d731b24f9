#include "engine/core/Unicode.h"
#include "services/text/VaelLoc.h"

namespace {

/// Reads a translation file line by line, and collects its entries.
struct Entries {
    enum class Field { None, Context, English, Translation };

    VaelLoc::Table table;
    Field field = Field::None;
    bool hasContext = false;
    std::string context, english, value;

    void Begin(Field next, std::string_view quoted) {
        field = next;
        value = VaelLoc::Unquote(quoted);
    }
    void End() {
        if (field == Field::Translation && !english.empty() && !value.empty()) {
            std::string key = hasContext ? context + VaelLoc::Context + english : english;
            table.insert_or_assign(std::move(key), value);
        }
        field = Field::None;
        hasContext = false;
        english.clear();
        value.clear();
    }

    void Read(std::string_view line) {
        if (line.empty()) {
            End();
        } else if (line.starts_with("msgctxt ")) {
            End();
            Begin(Field::Context, line.substr(8));
        } else if (line.starts_with("msgid ")) {
            if (field == Field::Context) {
                context = value;
                hasContext = true;
            } else {
                End();
            }
            Begin(Field::English, line.substr(6));
        } else if (line.starts_with("msgstr ")) {
            english = value;
            Begin(Field::Translation, line.substr(7));
        } else if (line[0] == '"' && field != Field::None) {
            value += VaelLoc::Unquote(line);
        }
    }
};

} // namespace

VaelLoc::Table VaelLoc::Parse(std::string_view file) {
    Entries entries;
    while (!file.empty()) {
        size_t end = std::min(file.find('\n'), file.size());
        std::string_view line = Trim(file.substr(0, end));
        file.remove_prefix(std::min(end + 1, file.size()));
        if (!line.starts_with('#')) entries.Read(line);
    }
    entries.End();
    return std::move(entries.table);
}

std::string VaelLoc::Unquote(std::string_view quoted) {
    std::string text;
    quoted = Trim(quoted);
    if (quoted.size() < 2 || quoted.front() != '"' || quoted.back() != '"') return text;
    quoted = quoted.substr(1, quoted.size() - 2);
    for (size_t i = 0; i < quoted.size(); i++) {
        char c = quoted[i];
        if (c == '\\' && i + 1 < quoted.size()) {
            c = quoted[++i];
            c = c == 'n' ? '\n' : c == 'r' ? '\r' : c == 't' ? '\t' : c;
        }
        text += c;
    }
    return text;
}
