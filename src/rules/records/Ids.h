#pragma once
#include "Game.h"
#include <compare>
#include <cstdint>
#include <functional>

/// The id of one thing of a kind, from 1 on; 0 means none. Each kind has a type of its own, so that ids can't
/// be mixed up. Positions in a list, such as regions and stations, stay `int`.
template <class Kind> struct NumberId {
    int32_t value = 0;

    constexpr NumberId() = default;
    constexpr explicit NumberId(int32_t value) : value(value) {}
    constexpr explicit operator bool() const { return value > 0; }
    constexpr auto operator<=>(const NumberId&) const = default;
    template <class V> void Visit(V& v) { v(value); }
};

template <class Kind> struct std::hash<NumberId<Kind>> {
    size_t operator()(NumberId<Kind> id) const { return std::hash<int32_t>()(id.value); }
};

using CapsuleId = NumberId<struct CapsuleKind>;
using StructureId = NumberId<struct StructureKind>; ///< anything that players build, except belts
using BeltId = NumberId<struct BeltKind>;
