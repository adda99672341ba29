// Reads and changes the files within a finished game archive.
#pragma once
#include "core/ids/archive.h"
#include "core/ids/level.h"
#include "payload.h"
#include <set>

template <class T> T& Blob_At(Blob& data, std::size_t at) {
    if (at + sizeof(T) > data.size()) throw std::runtime_error("the archive is shorter than it says");
    return *reinterpret_cast<T*>(data.data() + at);
}

class ArchiveFiles {
public:
    static constexpr std::size_t Sector = 2048;
    struct Entry {
        i32 sector;
        u32 size;
    };

    explicit ArchiveFiles(Blob& archive) : m_archive(archive) {}
    std::size_t at(int number) { return std::size_t(entry(number).sector) * Sector; }
    Entry& entry(int number) { return Blob_At<Entry>(m_archive, 8 + std::size_t(number) * sizeof(Entry)); }
    template <class T> T& record(std::size_t at) { return Blob_At<T>(m_archive, at); }
    u32& word(std::size_t at) { return Blob_At<u32>(m_archive, at); }
    // false if an earlier call asked about the same file, or if `replace` wrote the file
    bool isNew(int number) { return m_seen.insert(entry(number).sector).second; }

    Blob read(int number) {
        const auto start = m_archive.begin() + std::ptrdiff_t(at(number));
        return {start, start + entry(number).size};
    }
    void replace(int number, const Blob& file) {  // appends the file to the archive, and lets all entries that shared the old file use the new one
        const i32 old = entry(number).sector, sector = i32(m_archive.size() / Sector);
        Blob_Add(m_archive, file);
        Blob_Pad(m_archive, Sector);
        for (int i = 0; i < int(word(4)); ++i)
            if (entry(i).sector == old) entry(i) = {sector, u32(file.size())};
        m_seen.insert(sector);
    }

private:
    Blob& m_archive;
    std::set<i32> m_seen;
};

// Levels can share a file: `change` gets the number of the first such level, and the position of the file's payload.
template <class Change> void ArchiveFiles_EachLevel(ArchiveFiles& files, Change&& change) {
    for (int level = 0; level < ids::LevelCount; ++level)
        if (const int file = ids::Archive::level(level) + 1; files.isNew(file)) change(level, files.at(file) + 4);
}
