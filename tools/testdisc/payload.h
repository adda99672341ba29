// Makes files whose records the game uses without converting them. Pointers hold offsets, and a list says where the pointers are.
#pragma once
#include "psx/console_space.h"
#include <algorithm>
#include <cstring>
#include <span>
#include <stdexcept>
#include <string_view>
#include <vector>

using Blob = std::vector<u8>;

inline void Blob_AddBytes(Blob& blob, const void* data, std::size_t size) {
    if (!size) return;
    const std::size_t at = blob.size();
    blob.resize(at + size);
    std::memcpy(blob.data() + at, data, size);
}
template <class T> void Blob_Add(Blob& blob, const T& record) {
    static_assert(std::is_trivially_copyable_v<T>);
    Blob_AddBytes(blob, &record, sizeof(T));
}
inline void Blob_Add(Blob& blob, const Blob& more) { Blob_AddBytes(blob, more.data(), more.size()); }
inline void Blob_Pad(Blob& blob, std::size_t multiple) { blob.resize((blob.size() + multiple - 1) / multiple * multiple); }

template <std::size_t N> void Name_Set(char (&field)[N], std::string_view name) {  // cuts a name that is too long, so that the field ends with a zero
    std::memset(field, 0, N);
    std::memcpy(field, name.data(), std::min(name.size(), N - 1));
}

template <class T> struct At {  // offset of a record in a payload; `payload[at]` is the record itself
    u32 offset = 0;
    At operator+(std::size_t n) const { return {u32(offset + n * sizeof(T))}; }
    template <class U> At<U> as() const { return {offset}; }
};

class Payload {
public:
    // Bytes. All of them are reserved in advance, so that references into the payload stay valid.
    static constexpr std::size_t Most = 1 << 20;
    Payload() { m_bytes.reserve(Most); }

    template <class T> At<T> reserve(std::size_t count = 1) {
        static_assert(std::is_trivially_copyable_v<T> && alignof(T) <= 4);
        Blob_Pad(m_bytes, 4);
        const At<T> at{u32(m_bytes.size())};
        if (at.offset + count * sizeof(T) > Most - 4) throw std::runtime_error("a file of the archive grows over its limit");
        m_bytes.resize(at.offset + count * sizeof(T));
        return at;
    }
    template <class T> At<T> add(const T& record) { return addAll(std::span<const T>(&record, 1)); }
    template <class T> At<T> addAll(std::span<const T> records) {
        const At<T> at = reserve<T>(records.size());
        if (!records.empty()) std::memcpy(m_bytes.data() + at.offset, records.data(), records.size_bytes());
        return at;
    }
    template <class T> At<T> addAll(const std::vector<T>& records) { return addAll(std::span<const T>(records)); }
    template <class T> At<ConsolePtr<T>> addList(const std::vector<At<T>>& targets, bool endsWithZero) {
        const At<ConsolePtr<T>> list = reserve<ConsolePtr<T>>(targets.size() + endsWithZero);
        for (std::size_t i = 0; i < targets.size(); ++i) link((*this)[list + i], targets[i]);
        return list;
    }

    template <class T> T& operator[](At<T> at) { return *reinterpret_cast<T*>(m_bytes.data() + at.offset); }
    template <class T, class U> void link(ConsolePtr<T>& field, At<U> target) {
        static_assert(std::is_convertible_v<U*, T*>);
        linkWord(field.raw, target.offset);
    }
    template <class U> void link(TaggedConsolePtr& field, At<U> target) { linkWord(field.raw, target.offset); }

    Blob data() const {  // the payload's length in bytes, then the payload
        Blob out;
        Blob_Add(out, u32((m_bytes.size() + 3) & ~std::size_t(3)));
        Blob_Add(out, m_bytes);
        Blob_Pad(out, 4);
        return out;
    }
    Blob pointerMap() {  // the list's length in bytes, then the offsets of all pointers, ascending
        std::sort(m_links.begin(), m_links.end());
        Blob out;
        Blob_Add(out, u32(m_links.size() * 4));
        for (u32 place : m_links) Blob_Add(out, place);
        return out;
    }
    Blob file() {
        Blob out = data();
        Blob_Add(out, pointerMap());
        return out;
    }

private:
    void linkWord(u32& word, u32 target) {
        if (!target) throw std::logic_error("a pointer to the start of a payload is a null pointer");
        word = target;
        m_links.push_back(u32(reinterpret_cast<u8*>(&word) - m_bytes.data()));
    }
    Blob m_bytes;
    std::vector<u32> m_links;
};
