/*
 * Reads and writes single files of a package folder and turns failures into exceptions. Reading
 * and writing both go through `pathIn`, which checks the relative path part by part before joining
 * it to the folder.
 */
#include "tracks/store/package_files.h"

#include "core/files.h"
#include "core/refusal.h"
#include "tracks/exact_read.h"

#include <cerrno>

// Judges by `errno`, so call it directly after the failed operation, before another call can
// change the value.
[[noreturn]] static void refuseOpening() {
    const bool isWrongKind = errno == ENOTDIR || errno == ELOOP || errno == EISDIR || errno == EINVAL;
    throw Refusal(isWrongKind ? "Package path is reparse-pointed or has wrong file type" : "Cannot open package path");
}

static std::string pathIn(const std::string& package, std::string_view path) {
    Refuse_If(path.empty(), "Package file path required");
    // "a/../b" is refused at its second part, and "/a" at its first, which is empty. For the last
    // part `find` returns npos, which `min` cuts down to the path's length.
    for (std::size_t start = 0, end; start < path.size(); start = end + 1) {
        end = std::min(path.find('/', start), path.size());
        const std::string_view name = path.substr(start, end - start);
        Refuse_If(name.empty() || name == "." || name == ".." || name.find('\\') != name.npos, "Ambiguous package directory component");
    }
    return Path_Join(package, path);
}

std::vector<u8> PackageFile_ReadBounded(const std::string& package, std::string_view path, u64 most) {
    std::FILE* file = Plat_OpenPlain(pathIn(package, path));
    if (!file) refuseOpening();
    return File_ReadExactly(file, most);
}

CustomPackageManifest PackageFile_ReadManifest(const std::string& package, std::string_view pin) {
    const std::vector<u8> text = PackageFile_ReadBounded(package, "manifest.json", MostManifestBytes);
    return CustomPackage_ParseManifest(Text_Of(text), pin);
}

void PackageFile_WriteNew(const std::string& package, std::string_view path, Bytes data) {
    const std::string target = pathIn(package, path);
    Refuse_If(!Dir_CreateParents(target), "Cannot create package payload directory");
    const FileError error = File_WriteNew(target, data);
    // Lack of space gets its own message; other errors, such as an existing file, are explained by
    // `errno`.
    Refuse_If(error == FileError::Full || error == FileError::TooLarge, "Package payload write/flush failed");
    if (error != FileError::None) refuseOpening();
}
