#pragma once
#include "engine/core/Decimal.h"
#include "engine/core/InvalidData.h"
#include "engine/core/Name.h"

#include <array>
#include <concepts>
#include <cstdint>
#include <functional>
#include <limits>
#include <optional>
#include <string>
#include <tuple>
#include <type_traits>
#include <unordered_set>

namespace engine {

/// For data from a file or a peer: throws InvalidData, with the section's name, unless the rule holds.
inline void Require(bool holds, const char* section) {
    if (!holds) throw InvalidData(section);
}

/// The base class of `Writer`, `Reader` and `FieldHash`, which visit the fields of a record. A record lists
/// its fields once, in the order in which they are stored, together with its rules:
///
///     template <class V> void Visit(V& v) {
///         v(player, dollars);
///         v.Check(player && dollars >= 0, "Wallet record");
///     }
///
/// Then `writer(wallet)`, `reader(wallet)` and `hash(wallet)` work. Fields that change all the time, and
/// don't count when records are compared, stand in `VisitMoving`: the hash leaves them out. Only a reader
/// changes the record, and only there is `Reading` true.
template <class Self> class Fields {
public:
    static constexpr bool Reading = false, Hashing = false;

    /// The version of the save file that is being read. Otherwise above every real version.
    int version = std::numeric_limits<int>::max();
    bool Since(int first) const { return version >= first; }

    template <class... T> void operator()(T&&... fields) {
        (Field(const_cast<std::remove_cvref_t<T>&>(fields)), ...);
    }

    /// Throws InvalidData unless the rule holds. This applies to writing, too: what couldn't be read again
    /// must not be saved.
    void Check(bool holds, const char* section) const { Require(holds, section); }

    /// Visits the number of rows, and then each row. More than `most` throw InvalidData. `rows` is a vector,
    /// or a map, whose keys are visited as well. Pass `row`, which visits a single row, only if the row's own
    /// `Visit` isn't the right one.
    template <class Rows> void List(Rows& rows, int most, const char* section) {
        List(rows, most, section, [this](auto& row) { (*this)(row); });
    }
    template <class Rows, class F> void List(Rows& rows, int most, const char* section, F&& row) {
        Check(rows.size() <= size_t(most), section);
        int32_t count = int32_t(rows.size());
        (*this)(count);
        if constexpr (Self::Reading) {
            Check(count >= 0 && count <= most, section);
            rows.clear();
            for (int32_t i = 0; i < count; i++) { // the count may be false, so no memory is reserved for it
                if constexpr (requires { typename Rows::mapped_type; }) {
                    typename Rows::key_type key{};
                    (*this)(key);
                    auto [place, added] = rows.try_emplace(std::move(key));
                    Check(added, section);
                    row(place->second);
                } else {
                    row(rows.emplace_back());
                }
            }
        } else {
            for (auto& entry : rows) {
                if constexpr (requires { typename Rows::mapped_type; }) {
                    (*this)(entry.first);
                    row(entry.second);
                } else {
                    row(entry);
                }
            }
        }
    }

    /// The same as `List`, but two rows with the same id throw InvalidData. `id` is the row's field or method
    /// that gives its id.
    template <class List, class Id, class... F>
    void Rows(List& rows, int most, Id id, const char* section, F&&... row) {
        this->List(rows, most, section, std::forward<F>(row)...);
        Unique(rows, id, section);
    }

    /// Throws InvalidData if two rows have the same id.
    template <class Rows, class Id> void Unique(const Rows& rows, Id id, const char* section) const {
        using Key = std::remove_cvref_t<decltype(std::invoke(id, *rows.begin()))>;
        std::unordered_set<Key> seen;
        for (auto& row : rows) Check(seen.insert(std::invoke(id, row)).second, section);
    }

private:
    Self& Own() { return static_cast<Self&>(*this); }

    template <class T> void Field(T& value) {
        if constexpr (requires { value.Visit(Own()); }) {
            value.Visit(Own());
            if constexpr (!Self::Hashing && requires { value.VisitMoving(Own()); }) value.VisitMoving(Own());
        } else if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T> || std::same_as<T, Decimal> ||
                             std::same_as<T, std::string> || std::same_as<T, Name>) {
            Own().Value(value);
        } else if constexpr (requires { value.has_value(); }) {
            bool there = value.has_value();
            Own().Value(there);
            if (Self::Reading && there) value.emplace();
            if (Self::Reading && !there) value.reset();
            if (value) Field(*value);
        } else if constexpr (requires { value.w; }) { // a quaternion or a vector
            (*this)(value.x, value.y, value.z, value.w);
        } else if constexpr (requires { value.z; }) {
            (*this)(value.x, value.y, value.z);
        } else if constexpr (requires { value.y; }) {
            (*this)(value.x, value.y);
        } else {
            static_assert(
                requires { std::tuple_size<T>::value; }, "Give the record a Visit, or use List");
            for (auto& element : value) Field(element);
        }
    }
};

} // namespace engine
