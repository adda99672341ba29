// Tables for untrusted numbers: a number outside of the table gives the first entry.
#pragma once
#include "core/types.h"
#include <array>
#include <iterator>
#include <utility>

// Cast to u64, a negative index becomes a huge number, so one comparison covers both ends: -1
// turns into 18446744073709551615 and picks entry 0. That entry must exist, so `entries` may not
// be empty.
template <class Entries> constexpr auto& Table_At(Entries& entries, i64 at) { return std::data(entries)[u64(at) < std::size(entries) ? at : 0]; }

template <class T, std::size_t N> struct Table {
    std::array<T, N> entries;

    constexpr const T& operator[](i64 at) const { return Table_At(entries, at); }
    constexpr const T* begin() const { return entries.data(); }
    constexpr const T* end() const { return begin() + N; }
    constexpr std::size_t size() const { return N; }
};
template <class T, std::size_t N> constexpr Table<T, N> Table_Of(T (&&entries)[N]) { return {std::to_array(std::move(entries))}; }
