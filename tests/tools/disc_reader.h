// Reads files from the test disc without the game's own code, so that tests can check what the game will find.
#pragma once
#include "core/types.h"
#include <algorithm>
#include <cstring>
#include <filesystem>
#include <optional>
#include <set>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

using FileData = std::vector<u8>;
FileData Reader_File(const std::filesystem::path& path);

template <class T> T Reader_Get(std::span<const u8> data, std::size_t at) {
    static_assert(std::is_trivially_copyable_v<T>);
    if (at > data.size() || data.size() - at < sizeof(T)) throw std::out_of_range("a record at " + std::to_string(at) + " lies outside its file");
    T out;
    std::memcpy(&out, data.data() + at, sizeof(T));
    return out;
}
inline std::string Reader_Text(std::span<const u8> data, std::size_t at, std::size_t most = 4096) {
    const u8* first = data.subspan(at).data();
    return {reinterpret_cast<const char*>(first), strnlen(reinterpret_cast<const char*>(first), std::min(most, data.size() - at))};
}

class DiscReader {
public:
    explicit DiscReader(const std::filesystem::path& image) : m_image(Reader_File(image)) {}
    std::span<const u8> sector(u32 number) const;  // the sector's 2,048 bytes of data, without its header and checksums
    std::optional<FileData> file(std::string_view path) const;
    std::size_t sectors() const { return m_image.size() / RawBytes; }
    std::string bootId() const;
    static constexpr std::size_t RawBytes = 2352, UserAt = 24, UserBytes = 2048;

private:
    struct Record {
        u32 sector, size;
        std::string name;
    };
    static Record record(std::span<const u8> data, std::size_t at);
    FileData m_image;
};

class ArchiveReader {
public:
    explicit ArchiveReader(FileData data) : m_data(std::move(data)) {}
    u32 count() const { return Reader_Get<u32>(m_data, 4); }
    std::span<const u8> entry(int index) const;

private:
    FileData m_data;
};

class PayloadReader {  // a file whose pointers are stored as offsets; a list names the places of these pointers
public:
    explicit PayloadReader(std::span<const u8> file);
    PayloadReader(std::span<const u8> data, std::span<const u8> pointerMap);
    std::size_t size() const { return m_data.size(); }
    template <class T> T get(std::size_t at) const { return Reader_Get<T>(m_data, at); }
    // Throws if the file's list lacks the pointer, or if there is no space for `count` records.
    template <class T> u32 follow(std::size_t slot, std::size_t count = 1) const {
        if (!m_links.contains(u32(slot))) throw std::runtime_error("no pointer is listed at " + std::to_string(slot));
        const u32 target = get<u32>(slot);
        if (count) get<T>(target + (count - 1) * sizeof(T));
        return target;
    }
    std::string text(std::size_t at, std::size_t most = 16) const { return Reader_Text(m_data, at, most); }

private:
    void readLinks(std::span<const u8> map);
    std::span<const u8> m_data;
    std::set<u32> m_links;
};
