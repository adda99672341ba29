// What the readers of zip and tar.gz archives share.
#include "core/publisher_settings.h"
#include "core/text.h"
#include "updater/update_zip.h"

#include <algorithm>
#include <memory>
#include <zlib.h>

static const std::string s_bundlePrefix = std::string(Publisher::GameName) + ".app/Contents/Resources/game/";

// Checks one member of the archive and turns its name into the path to install. Ok with an empty
// `path` means that the member is valid but isn't installed, as with folders. In a zip with the
// top folder `game-1`, the file `game-1/data/a.bin` becomes `data/a.bin` if that path is allowed.
UpdateResult UpdateMembers::take(std::string_view name, bool isFolder, std::size_t size, std::string& path) {
    if (isFolder && name.ends_with('/')) name.remove_suffix(1);
    const bool isTopFolder = isFolder && name == m_topFolder, isBelow = name.starts_with(m_topFolder + '/');
    const bool isSound = UpdateFiles_IsPlainPath(name) && (isTopFolder || isBelow) && !(isFolder && size);
    // Names are compared in lower case, since `A.txt` and `a.txt` would overwrite each other where
    // the file system ignores case.
    if (!isSound || !m_names.insert(Str_Lower(name)).second) return UpdateResult::ArchiveRefused;

    path = isFolder ? "" : name.substr(m_topFolder.size() + 1);
    if (m_kind == ArchiveKind::Bundle) path = path.starts_with(s_bundlePrefix) ? path.substr(s_bundlePrefix.size()) : "";
    if (!UpdateFiles_IsAllowedPath(path, m_kind)) path.clear();
    return !path.empty() && size > MostUpdateFile ? UpdateResult::TooLarge : UpdateResult::Ok;
}

// Appends to `data`, whose size on entry counts towards `limit` and must not exceed it. Succeeds
// only if the stream reaches its own end; `consumed` then tells where the bytes after it begin.
bool UpdateZip_Inflate(Bytes packed, InflateFormat format, std::size_t limit, std::vector<u8>& data, std::size_t& consumed) {
    static constexpr std::size_t WindowSize = 64 << 10;
    z_stream stream = {};
    if (inflateInit2(&stream, static_cast<int>(format)) != Z_OK) return false;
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
        // Tested before the bytes are appended, so a small input that expands enormously can't
        // push `data` past `limit`.
        if (isStuck || count > limit - data.size()) status = Z_DATA_ERROR;
        if (status == Z_OK || status == Z_STREAM_END) data.insert(data.end(), window.get(), window.get() + count);
    }
    consumed = packed.size() - stream.avail_in;
    inflateEnd(&stream);
    return status == Z_STREAM_END;
}

static UpdateResult UpdateZip_CheckContents(UpdateArchiveEntries& entries) {
    if (!UpdateFiles_AreInstallable(entries)) return UpdateResult::ArchiveRefused;
    // Moves the program file to the front, where the next line marks it as executable, and keeps
    // the order of the rest.
    std::ranges::stable_partition(entries, UpdateFiles_IsProgramFile, &UpdateArchiveEntry::path);
    entries.front().isExecutable = true;
    if (entries.front().bytes.empty()) return UpdateResult::ArchiveRefused;
    for (UpdateArchiveEntry& entry : entries) entry.digest = Sha256_Hex(entry.bytes);
    return UpdateResult::Ok;
}

UpdateResult UpdateZip_ReadArchive(Bytes archive, ArchiveKind kind, std::string_view tag, UpdateArchiveEntries& entries) {
    entries.clear();
    if (!UpdateFiles_IsReleaseTag(tag)) return UpdateResult::ArchiveRefused;
    if (archive.size() > MostUpdateFile) return UpdateResult::TooLarge;
    UpdateMembers members(kind, tag);
    UpdateResult result = kind == ArchiveKind::Zip ? UpdateZip_ReadZip(archive, members, entries) : UpdateZip_ReadTarGz(archive, members, entries);
    if (result == UpdateResult::Ok) result = UpdateZip_CheckContents(entries);
    // A failure can come after some entries were read, and the caller must not get a partial list.
    if (result != UpdateResult::Ok) entries.clear();
    return result;
}
