#include "tracks/import/original_files.h"

#include "core/files.h"
#include "core/refusal.h"
#include "platform/held_folder.h"

#include <algorithm>
#include <cerrno>

static HeldFolder openFolder(const HeldFolder& parent, const std::string& name) {
    parent.makeFolder(name);
    return parent.openFolder(name);  // none when it is a link
}

static HeldFolder openOriginals(const std::string& assets, const std::string& trackKey) {
    Dir_Create(Path_Join(assets, "tracks"));
    const HeldFolder root = HeldFolder::open(Path_Join(assets, "tracks"));
    const HeldFolder track = root ? openFolder(root, trackKey) : HeldFolder();
    HeldFolder originals = track ? openFolder(track, "original") : HeldFolder();
    if (!originals) throw Refusal("assets/tracks/" + trackKey + "/original is a link or could not be made");
    return originals;
}

static bool isThere(const HeldFolder& folder, const std::string& name, Bytes data) {  // throws when it is another file
    if (folder.kind(name) == PlatKind::Missing) return false;
    std::FILE* const opened = folder.openFile(name);
    bool isSame = opened;
    std::vector<u8> found(data.size() + 1);
    if (opened) isSame = std::fread(found.data(), 1, found.size(), opened) == data.size() && std::equal(data.begin(), data.end(), found.begin());
    if (opened) std::fclose(opened);
    if (!isSame) throw Refusal("Another file is in the way: " + name);
    return true;
}

static bool isWhole(const HeldFolder& folder, const std::string& name, Bytes data) {
    try {
        return isThere(folder, name, data);
    } catch (const Refusal&) { return false; }
}

static void writeNew(const HeldFolder& folder, const std::string& name, Bytes data, bool& isInPlace) {
    constexpr int Tries = 64;
    std::string part;
    std::FILE* file = nullptr;
    for (int i = 0; i < Tries && !file; ++i) {
        part = ".xdelta-" + std::to_string(Plat_ProcessId()) + "-" + std::to_string(i) + ".part";
        file = folder.createFile(part);
        if (!file && errno != EEXIST) break;
    }
    Refuse_If(!file, "Could not write in the track folder");
    const bool isWritten = std::fwrite(data.data(), 1, data.size(), file) == data.size() && Plat_Commit(file);
    const bool isClosed = std::fclose(file) == 0;
    isInPlace = isWritten && isClosed && folder.moveNew(part, name);
    if (isInPlace) return Refuse_If(!isWhole(folder, name, data), "A track file changed while it was installed");
    const bool isTaken = isWritten && isClosed && errno == EEXIST;
    folder.remove(part);
    throw Refusal(isTaken ? "Another file is in the way: " + name : "Could not write in the track folder");
}

void XdeltaImport_WriteOriginals(const std::string& assets, const std::string& trackKey, const std::string& name, Bytes lev, Bytes vrm) {
    const HeldFolder folder = openOriginals(assets, trackKey);
    const std::string levName = name + ".lev", vrmName = name + ".vrm";
    const bool hasLev = isThere(folder, levName, lev), hasVrm = isThere(folder, vrmName, vrm);
    bool isLevNew = false, isVrmNew = false;
    try {
        if (!hasLev) writeNew(folder, levName, lev, isLevNew);
        if (!hasVrm) writeNew(folder, vrmName, vrm, isVrmNew);
    } catch (const Refusal& refusal) {
        const char* const what = isVrmNew   ? ". Its new LEV and VRM stay in place; import again to check them"
                                 : isLevNew ? ". The new LEV stays in place; import again to add the VRM"
                                            : "";
        throw Refusal(refusal.what() + std::string(what));
    }
    folder.commit();
}
