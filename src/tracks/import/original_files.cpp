/*
 * Puts the level and texture file of a track into its folder, in a way that can be repeated after
 * a partial failure. A file that is already there with the same contents counts as done, and one
 * with other contents ends the import. If a write fails, the message also says which new file
 * stays behind.
 */
#include "tracks/import/original_files.h"

#include "core/files.h"
#include "core/refusal.h"

#include <algorithm>
#include <cerrno>

// False: there is no file. Throws if the file has other contents or can't be read.
static bool isThere(const std::string& path, Bytes data) {
    if (Plat_Stat(path).kind == PlatKind::Missing) return false;
    const auto found = File_ReadWhole(path, data.size());
    if (!found || !std::ranges::equal(*found, data)) throw Refusal("Another file is in the way: " + path.substr(path.rfind('/') + 1));
    return true;
}

static void writeNew(const std::string& path, Bytes data, bool& isInPlace) {
    isInPlace = File_WriteNew(path, data) == FileError::None;
    // errno has to be read right after the failed write, before another call can change it. A file
    // that has appeared since the first check is accepted if its contents match; if they differ,
    // `isThere` throws its own reason.
    const bool isTaken = !isInPlace && errno == EEXIST;  // another copy of the program may have written the file first
    Refuse_If(!isInPlace && !(isTaken && isThere(path, data)), "Could not write in the track folder");
}

void XdeltaImport_WriteOriginals(const std::string& assets, const std::string& trackKey, const std::string& name, Bytes lev, Bytes vrm) {
    const std::string file = Path_Join(assets, "tracks/" + trackKey + "/original/" + name), levPath = file + ".lev", vrmPath = file + ".vrm";
    if (!Dir_CreateParents(levPath)) throw Refusal("assets/tracks/" + trackKey + "/original is a link or could not be made");
    // Both paths are checked before the first write, so a foreign VRM is found before a new LEV is
    // put beside it.
    const bool hasLev = isThere(levPath, lev), hasVrm = isThere(vrmPath, vrm);
    bool isLevNew = false, isVrmNew = false;
    try {
        if (!hasLev) writeNew(levPath, lev, isLevNew);
        if (!hasVrm) writeNew(vrmPath, vrm, isVrmNew);
    } catch (const Refusal& refusal) {
        const char* const what = isVrmNew   ? ". Its new LEV and VRM stay in place; import again to check them"
                                 : isLevNew ? ". The new LEV stays in place; import again to add the VRM"
                                            : "";
        throw Refusal(refusal.what() + std::string(what));
    }
}
