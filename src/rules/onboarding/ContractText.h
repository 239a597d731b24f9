#pragma once
#include "Game.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

/// An employment contract in its parts. `Parse` reads it from plain text, line by line:
///
///     # Title                        the employer
///     **A name**                     the contract's name; only at the top
///     *A remark*                     stands below the name; only at the top
///     **1. A clause**                its number and title
///     **A heading**                  a title without a number
///     ---                            is ignored
///     - A point                      with **bold** and *italic* words; any other line is a paragraph
///     **[ An answer ]**              There are two: the first signs, the second declines.
///     **Date:** …                    also **Division signature:**
///     **Employee signature:**        ends the text; *a last remark* may follow
///
/// The three labels with a colon are never translated, since `Parse` looks for them.
struct ContractText {
    struct Block {
        enum class Kind : uint8_t { Clause, Heading, Bullet, Paragraph } kind;
        std::string number; ///< of a clause
        std::string text;   ///< with tags for bold and italic words in bullets and paragraphs
        bool operator==(const Block&) const = default;
    };
    std::string title = "LUNAR SURFACE DIVISION";
    std::string subtitle, note, date, division, footer;
    std::vector<Block> blocks;
    std::vector<std::string> buttons;

    /// Never fails: a line of no known form becomes a paragraph, or is ignored below the employee's
    /// signature.
    static ContractText Parse(std::string_view text);
};
