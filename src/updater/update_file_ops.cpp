#include "updater/update_file_ops.h"

#include "core/files.h"

bool UpdateFileOps::write(const std::string& path, Bytes data) { return File_WriteWhole(path, data) == FileError::None; }

bool UpdateFileOps::read(const std::string& path, std::size_t limit, std::vector<u8>& data) {
    auto whole = File_ReadWhole(path, limit);
    data = whole ? std::move(*whole) : std::vector<u8>();
    return whole.has_value();
}

bool UpdateFileOps::rename(const std::string& from, const std::string& to) { return Plat_MoveNew(from, to); }
bool UpdateFileOps::replace(const std::string& from, const std::string& to) { return Plat_Replace(from, to); }

bool UpdateFileOps::link(const std::string& from, const std::string& to) { return Plat_AddName(from, to); }
bool UpdateFileOps::copy(const std::string& from, const std::string& to) { return removeFile(to) && File_CopyNew(from, to); }
bool UpdateFileOps::removeFile(const std::string& path) { return File_Delete(path) || !exists(path); }
bool UpdateFileOps::removeTree(const std::string& path) { return Dir_DeleteTree(path) && !exists(path); }
bool UpdateFileOps::exists(const std::string& path) { return Plat_Stat(path).kind != PlatKind::Missing; }

bool UpdateFileOps::isLink(const std::string& path) {
    const PlatKind kind = Plat_Stat(path).kind;
    return kind == PlatKind::Link || kind == PlatKind::Unknown;
}

bool UpdateFileOps::makeFolder(const std::string& path) { return Plat_MakeDir(path) || exists(path); }

bool UpdateFileOps::makeExecutable(const std::string& path) { return Plat_AddMode(path, 0111); }

// ---- functions that use the operations above
std::string UpdateFileOps::digestOf(const std::string& path) {
    std::vector<u8> data;
    return read(path, MostInstalledFile, data) ? Sha256_Hex(data) : "";
}

bool UpdateFileOps::hasDigest(const std::string& path, std::string_view sha256) { return !sha256.empty() && digestOf(path) == sha256; }

std::vector<std::string> UpdateFileOps::readLines(const std::string& path) {
    std::vector<u8> data;
    read(path, MostUpdateList, data);
    return UpdateFiles_SplitLines({reinterpret_cast<const char*>(data.data()), data.size()});
}

bool UpdateFileOps::writeText(const std::string& path, std::string_view text) {
    const std::string part = path + ".part";
    if (write(part, Bytes_Of(text)) && replace(part, path)) return true;
    removeFile(part);
    return false;
}

std::vector<std::string> UpdateFiles_SplitLines(std::string_view text) {
    std::vector<std::string> lines;
    while (!text.empty()) {
        const std::size_t end = text.find('\n');
        std::string_view line = text.substr(0, end);
        if (line.ends_with('\r')) line.remove_suffix(1);
        lines.emplace_back(line);
        text = end == text.npos ? "" : text.substr(end + 1);
    }
    return lines;
}
