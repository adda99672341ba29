/*
 * Keeps the names of switched-off tracks and racers in two text files, one name per line. Each
 * list is read at its first use and then answered from memory, while each accepted change writes
 * the whole file again. A mod accused of ending the game goes through the same path.
 */
#include "tracks/store/mods_off.h"

#include "core/files.h"
#include "core/notice.h"
#include "core/suspect.h"
#include "core/text.h"
#include "psx/disc/assets.h"

#include <algorithm>

static constexpr std::size_t MostNames = 256, MostNameBytes = 64, MostFileBytes = 64 << 10;

static ModsOffList& listOf(ModKind kind) {
    // Built at the first call, so the assets folder isn't asked for before that.
    static ModsOffList s_tracks(Path_Join(Assets_GetDir(), "tracks/mods-off.txt")), s_racers(Path_Join(Assets_GetDir(), "racers/mods-off.txt"));
    return kind == ModKind::Tracks ? s_tracks : s_racers;
}

bool ModsOff_Contains(ModKind kind, std::string_view name) { return listOf(kind).contains(name); }
bool ModsOff_Set(ModKind kind, std::string_view name, bool off) { return listOf(kind).set(name, off); }

void ModsOff_SwitchOffAccused() {
    const auto accused = Suspect_TakeAccused();
    if (!accused) return;
    const bool isTrack = accused->kind == SuspectKind::Track;
    const bool isOff = ModsOff_Set(isTrack ? ModKind::Tracks : ModKind::Racers, accused->id, true);
    Notice_Print("[VEK] The %s %s is damaged and ended the game. %s\n", isTrack ? "track" : "racer", accused->name.c_str(),
                 isOff ? "It is switched off now: MODS has it." : "MODS can remove it.");
}

void ModsOffList::load() {
    if (m_isLoaded) return;
    // Set before reading, so a missing or unreadable file counts as an empty list and isn't tried
    // again.
    m_isLoaded = true;
    const auto file = File_ReadWhole(m_path, MostFileBytes);
    m_names = Str_Lines(file ? Text_Of(*file) : "");
    // Goes before the cut to 256, so that blank lines don't take the place of names.
    std::erase_if(m_names, [](const std::string& name) { return name.empty() || name.size() > MostNameBytes; });
    m_names.resize(std::min(m_names.size(), MostNames));
}

bool ModsOffList::contains(std::string_view name) {
    load();
    return !name.empty() && std::ranges::find(m_names, name) != m_names.end();
}

bool ModsOffList::set(std::string_view name, bool off) {
    if (name.empty()) return false;
    load();
    const auto found = std::ranges::find(m_names, name);
    if (off && found == m_names.end()) {
        // A longer name would be dropped at the next load, so it is refused here.
        if (m_names.size() == MostNames || name.size() > MostNameBytes) return false;
        m_names.emplace_back(name);
    }
    if (!off && found != m_names.end()) m_names.erase(found);

    // A file that can't be read whole is overwritten only if File_KeepDamaged succeeds.
    if (!File_ReadWhole(m_path, MostFileBytes) && !File_KeepDamaged(m_path)) return false;
    std::string text;
    for (const std::string& each : m_names) text += each + "\n";
    return File_WriteTextWhole(m_path, text) == FileError::None;
}
