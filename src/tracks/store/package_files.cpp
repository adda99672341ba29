#include "tracks/store/package_files.h"

#include "core/refusal.h"
#include "core/utf8.h"
#include "tracks/exact_read.h"

#include <algorithm>
#include <cerrno>

[[noreturn]] static void refuseOpening() {
    const bool isWrongKind = errno == ENOTDIR || errno == ELOOP || errno == EISDIR || errno == EINVAL;
    throw Refusal(isWrongKind ? "Package path is reparse-pointed or has wrong file type" : "Cannot open package path");
}

std::vector<std::string> PackagePath_SplitRelative(std::string_view path) {
    std::vector<std::string> names;
    while (!path.empty()) {
        const std::string_view name = path.substr(0, path.find('/'));
        Refuse_If(name.empty() || name == "." || name == ".." || name.find('\\') != name.npos, "Ambiguous package directory component");
        names.emplace_back(name);
        path.remove_prefix(std::min(name.size() + 1, path.size()));
    }
    return names;
}

HeldFolder PackageDir_Open(const HeldFolder& folder, const std::string& name) {
    HeldFolder inner = folder.openFolder(name);
    if (!inner) refuseOpening();
    return inner;
}

static std::string takeFileName(std::vector<std::string>& names) {
    Refuse_If(names.empty(), "Package file path required");
    std::string name = std::move(names.back());
    names.pop_back();
    return name;
}

HeldFolder PinnedDirectory_Open(const std::string& path) {
    Refuse_If(!Utf8_IsValid(path), "Package directory is not valid UTF-8");
    Refuse_If(!path.starts_with('/'), "Package directory needs an absolute Windows drive path");
    std::vector<std::string> names = PackagePath_SplitRelative(std::string_view(path).substr(1));
    const std::string name = takeFileName(names);
    const HeldFolder folder = HeldFolder::open(path.substr(0, path.size() - name.size()));
    if (!folder) refuseOpening();
    return PackageDir_Open(folder, name);
}

std::vector<u8> PackageFile_ReadBounded(const HeldFolder& root, std::string_view path, u64 most) {
    std::vector<std::string> folders = PackagePath_SplitRelative(path);
    const std::string name = takeFileName(folders);
    HeldFolder inner;
    for (const std::string& folder : folders) inner = PackageDir_Open(inner ? inner : root, folder);
    std::FILE* file = (inner ? inner : root).openFile(name);
    if (!file) refuseOpening();
    return File_ReadExactly(file, most);
}

CustomPackageManifest PackageFile_ReadManifest(const HeldFolder& package, std::string_view pin) {
    const std::vector<u8> text = PackageFile_ReadBounded(package, "manifest.json", MostManifestBytes);
    return CustomPackage_ParseManifest({reinterpret_cast<const char*>(text.data()), text.size()}, pin);
}

static HeldFolder makeFolder(const HeldFolder& folder, const std::string& name) {
    const bool isNew = folder.makeFolder(name);
    Refuse_If(!isNew && errno != EEXIST, "Cannot create package payload directory");
    Refuse_If(isNew && !folder.commit(), "Cannot create package payload directory");
    return PackageDir_Open(folder, name);
}

void PackageFile_WriteNew(const HeldFolder& root, std::string_view path, Bytes data) {
    std::vector<std::string> folders = PackagePath_SplitRelative(path);
    const std::string name = takeFileName(folders);
    HeldFolder inner;
    for (const std::string& folder : folders) inner = makeFolder(inner ? inner : root, folder);
    const HeldFolder& folder = inner ? inner : root;
    std::FILE* file = folder.createFile(name);
    if (!file) refuseOpening();
    const bool written = std::fwrite(data.data(), 1, data.size(), file) == data.size() && Plat_Commit(file) && folder.commit();
    const bool closed = std::fclose(file) == 0;
    Refuse_If(!written || !closed, "Package payload write/flush failed");
}
