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

/// Refuses data from a file or a peer that breaks a rule of the named section.
inline void Require(bool holds, const char* section) {
    if (!holds) throw InvalidData(section);
}

/// What visits a record's fields: `Writer`, `Reader` and `FieldHash` are such visitors. A record names its
/// fields once, in the order of their bytes, with its rules:
///
///     template <class V> void Visit(V& v) {
///         v(player, dollars);
///         v.Check(player && dollars >= 0, "Wallet record");
///     }
///
/// and then `writer(wallet)`, `reader(wallet)` and `hash(wallet)` work. Fields that change all the time
/// without making it another record stand in `VisitMoving`, which the hash leaves out. Only a reader changes
/// the record; only for it `Reading` is true.
template <class Self> class Fields {
public:
    static constexpr bool Reading = false, Hashing = false;

    /// Of the file that is being read. What is written is always of the newest version.
    int version = std::numeric_limits<int>::max();
    bool Since(int first) const { return version >= first; }

    template <class... T> void operator()(T&&... fields) {
        (Field(const_cast<std::remove_cvref_t<T>&>(fields)), ...);
    }

    /// Refuses the record, on writing as on reading: what can't be read again must not be saved.
    void Check(bool holds, const char* section) const { Require(holds, section); }

    /// A count and at most `most` rows, of a vector or of a map by id. `row` visits one when the record has
    /// more than one list of fields.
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
            for (int32_t i = 0; i < count; i++) { // grows with what arrives, not by what is claimed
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

    /// A list whose rows are known by `id`: two with the same one are refused.
    template <class List, class Id, class... F>
    void Rows(List& rows, int most, Id id, const char* section, F&&... row) {
        this->List(rows, most, section, std::forward<F>(row)...);
        Unique(rows, id, section);
    }

    /// Refuses a list in which two rows have the same id.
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
