#include "tracks/import/original_files.h"

#include "core/files.h"
#include "core/refusal.h"
#include "platform/held_folder.h"

#include <algorithm>
#include <cerrno>
#include <filesystem>

static HeldFolder openFolder(const HeldFolder& parent, const std::string& name) {
    parent.makeFolder(name);
    return parent.openFolder(name);  // none when it is a link
}

static HeldFolder openOriginals(const std::string& assets, const std::string& trackKey) {
    Dir_Create(Path_Join(assets, "tracks"));
    std::error_code error;
    const std::filesystem::path tracks = std::filesystem::canonical(Path_Join(assets, "tracks"), error);  // this one may be a link
    const HeldFolder root = error ? HeldFolder() : HeldFolder::open(tracks.string());
    const HeldFolder track = root ? openFolder(root, trackKey) : HeldFolder();
    HeldFolder originals = track ? openFolder(track, "original") : HeldFolder();
    if (!originals) throw Refusal("tracks/" + trackKey + "/original is a link or could not be made");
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

static void writeNew(const HeldFolder& folder, const std::string& name, Bytes data) {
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
    if (isWritten && isClosed && folder.moveNew(part, name)) return;
    const bool isTaken = isWritten && isClosed && errno == EEXIST;
    folder.remove(part);
    throw Refusal(isTaken ? "Another file is in the way: " + name : "Could not write in the track folder");
}

void XdeltaImport_WriteOriginals(const std::string& assets, const std::string& trackKey, const std::string& name, Bytes lev, Bytes vrm) {
    const HeldFolder folder = openOriginals(assets, trackKey);
    const std::string levName = name + ".lev", vrmName = name + ".vrm";
    const bool hasLev = isThere(folder, levName, lev), hasVrm = isThere(folder, vrmName, vrm);
    if (!hasLev) writeNew(folder, levName, lev);
    try {
        if (!hasVrm) writeNew(folder, vrmName, vrm);
    } catch (const Refusal& refusal) {
        if (hasLev) throw;
        throw Refusal(std::string(refusal.what()) + ". The new LEV stays in place; import again to add the VRM");
    }
    folder.commit();
}
