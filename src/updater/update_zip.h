// Reads a release archive in memory. Nothing in the archive is trusted: unknown structures, names outside the release's own folder, links, duplicate names and
// sizes beyond the limits refuse the whole archive.
#pragma once
#include "core/digest.h"
#include "updater/update_files.h"

struct UpdateArchiveEntry {
    std::string path;  // an update path
    std::vector<u8> bytes;
    std::string digest;
    bool isExecutable;
};
using UpdateArchiveEntries = std::vector<UpdateArchiveEntry>;

UpdateResult UpdateZip_ReadArchive(Bytes archive, ArchiveKind kind, std::string_view tag, UpdateArchiveEntries& entries);  // program first; all or none

// ---- functions for the readers of both formats
UpdateResult UpdateZip_ReadZip(Bytes archive, std::string_view topFolder, UpdateArchiveEntries& entries);
UpdateResult UpdateZip_ReadTarGz(Bytes archive, std::string_view topFolder, ArchiveKind kind, UpdateArchiveEntries& entries);
bool UpdateZip_MapEntryPath(std::string_view name, std::string_view topFolder, bool isFolder, std::string& path);  // empty path: the top folder itself

enum class InflateFormat { Raw = -15, Gzip = 31 };  // values as zlib expects them
bool UpdateZip_Inflate(Bytes packed, InflateFormat format, std::size_t limit, std::vector<u8>& data, std::size_t& consumed);
