/*
 * Carries out the updater's disk operations with the file and platform functions and reduces their
 * outcomes to true or false, or to an empty value. Digests and lists are read through the virtual
 * `read`, so a class that overrides it also decides what the digest checks see.
 */
#include "updater/update_file_ops.h"

#include "core/files.h"
#include "core/text.h"

bool UpdateFileOps::write(const std::string& path, Bytes data) { return File_WriteWhole(path, data) == FileError::None; }
std::optional<std::vector<u8>> UpdateFileOps::read(const std::string& path, std::size_t limit) { return File_ReadWhole(path, limit); }
bool UpdateFileOps::rename(const std::string& from, const std::string& to) { return Plat_MoveNew(from, to); }
bool UpdateFileOps::replace(const std::string& from, const std::string& to) { return Plat_Replace(from, to); }
bool UpdateFileOps::link(const std::string& from, const std::string& to) { return Plat_AddName(from, to); }
bool UpdateFileOps::copy(const std::string& from, const std::string& to) { return removeFile(to) && File_CopyNew(from, to); }
bool UpdateFileOps::removeFile(const std::string& path) { return File_Delete(path) || File_KeepDamaged(path); }
// Even after a reported success the path is looked up again; if something is still there, it is
// renamed instead.
bool UpdateFileOps::removeTree(const std::string& path) { return (Dir_DeleteTree(path) && !exists(path)) || File_KeepDamaged(path); }
bool UpdateFileOps::exists(const std::string& path) { return Plat_Stat(path).kind != PlatKind::Missing; }
bool UpdateFileOps::isLink(const std::string& path) {
    const PlatKind kind = Plat_Stat(path).kind;
    // A path that can't be examined counts as a link, so a doubtful path isn't reported as an
    // ordinary one.
    return kind == PlatKind::Link || kind == PlatKind::Unknown;
}
bool UpdateFileOps::makeFoldersOf(const std::string& file) { return Dir_CreateParents(file); }
bool UpdateFileOps::makeExecutable(const std::string& path) { return Plat_AddMode(path, 0111); }

std::string UpdateFileOps::digestOf(const std::string& path) {
    const auto data = read(path, MostInstalledFile);
    return data ? Sha256_Hex(*data) : "";
}

// `digestOf` gives an empty text for an unreadable file, so without the first test an empty
// `sha256` would match a missing file.
bool UpdateFileOps::hasDigest(const std::string& path, std::string_view sha256) { return !sha256.empty() && digestOf(path) == sha256; }

std::vector<std::string> UpdateFileOps::readLines(const std::string& path) {
    const auto data = read(path, MostUpdateList);
    return data ? Str_Lines(Text_Of(*data)) : std::vector<std::string>();
}
