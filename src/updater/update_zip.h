// Reads a release archive, and trusts nothing in it.
#pragma once
#include "core/digest.h"
#include "updater/update_files.h"
#include <set>

struct UpdateArchiveEntry {
    std::string path;  // relative to the game's folder
    std::vector<u8> bytes;
    std::string digest;
    bool isExecutable;
};
using UpdateArchiveEntries = std::vector<UpdateArchiveEntry>;

// entries: the program first; empty on error
UpdateResult UpdateZip_ReadArchive(Bytes archive, ArchiveKind kind, std::string_view tag, UpdateArchiveEntries& entries);

class UpdateMembers {  // checks the names and sizes of an archive's members; needs every member, because no name may occur twice
public:
    UpdateMembers(ArchiveKind kind, std::string_view tag) : m_kind(kind), m_topFolder(UpdateFiles_FolderName(tag)) {}
    UpdateResult take(std::string_view name, bool isFolder, std::size_t size,
                      std::string& path);  // path: relative to the game's folder; empty if the updater doesn't need the member

private:
    ArchiveKind m_kind;
    std::string m_topFolder;
    std::set<std::string> m_names;  // in lower case: some systems take "A" and "a" for the same file
};
UpdateResult UpdateZip_ReadZip(Bytes archive, UpdateMembers& members, UpdateArchiveEntries& entries);
UpdateResult UpdateZip_ReadTarGz(Bytes archive, UpdateMembers& members, UpdateArchiveEntries& entries);

enum class InflateFormat { Raw = -15, Gzip = 31 };  // windowBits for zlib's inflateInit2
bool UpdateZip_Inflate(Bytes packed, InflateFormat format, std::size_t limit, std::vector<u8>& data, std::size_t& consumed);
