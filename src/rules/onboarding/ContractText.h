#pragma once
#include "Game.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

/// An employment contract in its parts. `Parse` reads it from plain text, line by line:
///
///     # Title                        then, before the first other line:
///     **Two words**                  the heading; *a remark* below it
///     **1. A clause**                its number and title
///     **A heading**                  from the last clause before it on, all stands on the page to be signed
///     - A point                      with **bold** and *italic* words; any other line is a paragraph
///     **[ An answer ]**              two of them: signing, declining
///     **Date:** …                    also **Division signature:**
///     **Employee signature:**        ends the text; *a last remark* may follow
///
/// The words before a colon are marks: they stay as they are in every language.
struct ContractText {
    struct Block {
        enum class Kind : uint8_t { Clause, Heading, Bullet, Paragraph } kind;
        std::string number; ///< of a clause
        std::string text;   ///< of bullets and paragraphs with tags
        bool operator==(const Block&) const = default;
    };
    std::string title = "LUNAR SURFACE DIVISION";
    std::string subtitle, note, date, division, footer;
    std::vector<Block> blocks;
    std::vector<std::string> buttons;

    /// Never fails: a line of no known form is a paragraph, and ignored outside of the text.
    static ContractText Parse(std::string_view text);
};
