/*
 * Builds the paths of the solo runtime below the game's folder, checks that its files are there
 * and can be used, and creates new files for it. `findProblem` looks for missing files and
 * `Solo_FindLink` for links; both return text for the player, and an empty string means that
 * nothing was found. The only state kept between calls is the last message of
 * `CheckSoloRuntimeFiles`.
 */
#include "solo/runtime_files.h"
#include "core/digest.h"
#include "core/files.h"
#include "core/log.h"
#include "psx/disc/assets.h"

#include <cstdlib>
#include <filesystem>

static constexpr const char* ReinstallClient = "Reinstall or update the client.";

std::string Solo_BasePath(std::string_view name) { return Path_Join(Assets_GetGameDir(), name); }
std::string Solo_SoloPath(std::string_view name) { return Solo_BasePath("solo/" + std::string(name)); }
std::string Solo_ScriptPath() { return Solo_BasePath("solo-runtime/vek_solo.py"); }

std::string Solo_PythonPath() {
    // An empty variable counts as unset. The named path isn't checked here, but
    // `Solo_IsRuntimeInstalled` refuses it unless it is a regular file.
    if (const char* const own = std::getenv("VEK_SOLO_PYTHON"); own && *own) return own;
    const std::string first = Solo_BasePath("solo-runtime/python/python.exe");
    return File_IsRegular(first) ? first : Solo_BasePath("solo-runtime/python/bin/python3");
}

bool Solo_IsRuntimeInstalled() { return File_IsRegular(Solo_PythonPath()) && File_IsRegular(Solo_ScriptPath()); }

static std::string findProblem() {
    if (!Dir_Exists(Solo_BasePath("solo-runtime"))) return std::string("The solo-runtime folder is missing from the game folder. ") + ReinstallClient;
    const bool hasPython = File_IsRegular(Solo_PythonPath()), hasScript = File_IsRegular(Solo_ScriptPath());
    if (!hasPython || !hasScript) {
        // If Python exists and the script doesn't, this gives "vek_solo.py is"; if both are
        // missing, "Python and vek_solo.py are".
        const char* const missing = hasScript ? "Python is" : hasPython ? "vek_solo.py is" : "Python and vek_solo.py are";
        return std::string(missing) + " missing from the solo-runtime folder. " + ReinstallClient;
    }
    if (File_IsRegular(Solo_BasePath("vek.apworld"))) return {};
    return std::string("vek.apworld is missing from the game folder. Put it back next to the game: copy it, do not move it. Lost it? ") + ReinstallClient;
}

std::string CheckSoloRuntimeFiles() {
    static std::string lastTold;
    const std::string problem = findProblem();
    // Repeated checks log a lasting problem once. A check without a problem empties `lastTold`, so
    // the same problem is logged again if it comes back.
    if (!problem.empty() && problem != lastTold) Solo_Log("runtime check: " + problem + " (looked in " + Assets_GetGameDir() + ")");
    return lastTold = problem;
}

NewFile Solo_CreateFileExclusive(const std::string& path, std::string_view text) {
    std::FILE* const file = Plat_CreateNew(path);
    if (!file) return NewFile::NotCreated;
    const bool isWritten = std::fwrite(text.data(), 1, text.size(), file) == text.size();
    // The file is closed even after a short write. Buffered text may reach the disk as late as
    // `fclose`, so its result counts too.
    return std::fclose(file) == 0 && isWritten ? NewFile::Written : NewFile::Broken;
}

bool SoloRoom_SoloFolderIsLink() { return Plat_Stat(Solo_BasePath("solo")).kind == PlatKind::Link; }

std::string Solo_FindLink() {
    const std::filesystem::path world = Solo_BasePath("vek.apworld");
    std::error_code error;
    std::string link = Plat_FindLink(Solo_BasePath("solo"));
    std::vector<PlatEntry> parts;  // all but "python" are checked for links, since the runtime may write to them
    Plat_ListDir(Solo_BasePath("solo-runtime"), parts);
    for (const PlatEntry& part : parts)
        if (link.empty() && part.name != "python") link = Plat_FindLink(Solo_BasePath("solo-runtime/" + part.name));
    // A link to another folder is accepted if its target is also called vek.apworld. A dangling
    // link is reported, since `canonical` then returns an empty path.
    if (link.empty() && std::filesystem::is_symlink(world, error) && canonical(world, error).filename() != world.filename()) link = world;
    if (link.empty()) return {};
    Solo_Log("the runtime does not start: " + link + " is a link or a pipe, or can't be read");
    if (SoloRoom_SoloFolderIsLink()) return "The solo folder is a link. Make it a normal folder inside the client folder.";
    return std::filesystem::path(link).lexically_proximate(std::filesystem::current_path(error)).string() + " is a link or can't be read. Remove it.";
}

bool Solo_IsRoomId(std::string_view text) { return Text_IsLowerHex(text, 16); }
void Solo_Log(const std::string& text) { ApLog_Print("[AP SOLO] %s\n", text.c_str()); }
