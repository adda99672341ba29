// Functions for both archive formats.
#include "updater/update_zip.h"

#include <algorithm>
#include <limits>
#include <memory>
#include <zlib.h>

bool UpdateZip_MapEntryPath(std::string_view name, std::string_view topFolder, bool isFolder, std::string& path) {
    if (isFolder && name.ends_with('/')) name.remove_suffix(1);
    path.clear();
    if (!UpdateFiles_IsPlainPath(name) || !name.starts_with(topFolder)) return false;
    name.remove_prefix(topFolder.size());
    if (name.empty()) return isFolder;
    path = name.substr(1);
    return name[0] == '/';
}

bool UpdateZip_Inflate(Bytes packed, InflateFormat format, std::size_t limit, std::vector<u8>& data, std::size_t& consumed) {
    static constexpr std::size_t WindowSize = 64 << 10;
    z_stream stream = {};
    if (packed.size() > std::numeric_limits<uInt>::max() || inflateInit2(&stream, static_cast<int>(format)) != Z_OK) return false;
    stream.next_in = const_cast<u8*>(packed.data());
    stream.avail_in = static_cast<uInt>(packed.size());

    const auto window = std::make_unique<u8[]>(WindowSize);
    int status = Z_OK;
    while (status == Z_OK) {
        stream.next_out = window.get();
        stream.avail_out = WindowSize;
        status = inflate(&stream, Z_NO_FLUSH);
        const std::size_t count = WindowSize - stream.avail_out;
        const bool isStuck = status == Z_OK && !count && !stream.avail_in;
        if (isStuck || count > limit - data.size()) status = Z_DATA_ERROR;
        if (status == Z_OK || status == Z_STREAM_END) data.insert(data.end(), window.get(), window.get() + count);
    }
    consumed = packed.size() - stream.avail_in;
    inflateEnd(&stream);
    return status == Z_STREAM_END;
}

static UpdateResult checkContents(UpdateArchiveEntries& entries, ArchiveKind kind) {
    int programs = 0, markers = 0, runtimeFiles = 0;
    std::size_t total = 0;
    for (UpdateArchiveEntry& entry : entries) {
        const bool isProgram = entry.path == UpdateFiles_ProgramFileName(kind);
        programs += isProgram;
        markers += entry.path == RuntimeMarkerFile;
        runtimeFiles += UpdateFiles_IsRuntimeFile(entry.path);
        entry.isExecutable |= isProgram;
        total += entry.bytes.size();
        if (entry.bytes.size() > MostUpdateFile || total > MostUpdateFiles) return UpdateResult::TooLarge;
    }
    if (programs != 1 || (runtimeFiles && markers != 1)) return UpdateResult::ArchiveRefused;

    std::stable_partition(entries.begin(), entries.end(), [](const UpdateArchiveEntry& entry) { return UpdateFiles_IsProgramFile(entry.path); });
    if (entries.front().bytes.empty()) return UpdateResult::ArchiveRefused;
    for (UpdateArchiveEntry& entry : entries) entry.digest = Sha256_Hex(entry.bytes);
    return UpdateResult::Ok;
}

UpdateResult UpdateZip_ReadArchive(Bytes archive, ArchiveKind kind, std::string_view tag, UpdateArchiveEntries& entries) {
    entries.clear();
    if (!UpdateFiles_IsReleaseTag(tag)) return UpdateResult::ArchiveRefused;
    if (archive.size() > MostUpdateFile) return UpdateResult::TooLarge;

    const std::string topFolder = UpdateFiles_FolderName(tag);
    UpdateResult result = kind == ArchiveKind::Zip ? UpdateZip_ReadZip(archive, topFolder, entries) : UpdateZip_ReadTarGz(archive, topFolder, kind, entries);
    if (result == UpdateResult::Ok) result = checkContents(entries, kind);
    if (result != UpdateResult::Ok) entries.clear();
    return result;
}
