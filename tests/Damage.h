#pragma once
#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <random>
#include <vector>

/// Returns the bytes with up to three errors, as broken disks, incomplete copies and people with an editor
/// make them: changed bytes and numbers, parts that are lost or doubled, a missing end.
inline std::vector<uint8_t> Damaged(std::vector<uint8_t> bytes, std::mt19937& random) {
    constexpr uint32_t Telling[] = {0,          1,          0xFFFFFFFF, 0x7FFFFFFF, 0x80000000,
                                    0x7FC00000, 0x7F800000, 0xFF800000, 0x7FF80000, 0x4E6E6B28};
    for (int spots = 1 + int(random() % 3); spots > 0 && !bytes.empty(); spots--) {
        size_t at = random() % bytes.size(), length = std::min<size_t>(1 + random() % 64, bytes.size() - at);
        auto from = bytes.begin() + ptrdiff_t(at), to = from + ptrdiff_t(length);
        switch (random() % 8) {
        case 0:
        case 1:
            bytes[at] = uint8_t(random());
            break;
        case 2:
            bytes[at] ^= uint8_t(1 << random() % 8);
            break;
        case 3:
        case 4: {
            uint32_t value = Telling[random() % std::size(Telling)];
            std::memcpy(&bytes[at], &value, std::min<size_t>(4, bytes.size() - at));
            break;
        }
        case 5:
            bytes.erase(from, to);
            break;
        case 6: {
            std::vector<uint8_t> part(from, to);
            bytes.insert(bytes.begin() + ptrdiff_t(random() % bytes.size()), part.begin(), part.end());
            break;
        }
        default:
            if (random() % 4 == 0) bytes.resize(at);
        }
    }
    return bytes;
}
