/*
 * Connects the racers installed on disk with the game's table of racers. `RacerPackages_Load`
 * scans the folder and appends the racers that aren't switched off. Their portraits are read at
 * once, while models and voices are passed on as paths. A successful removal ends in
 * `RacerPackages_Changed`, which outdates the game's list.
 */
#include "tracks/registry/racer_packages.h"

#include "core/log.h"
#include "game/asks/installed_racers.h"
#include "psx/disc/assets.h"
#include "tracks/store/mods_off.h"

#include <algorithm>
#include <cstring>

// Without a readable portrait the face stays empty, and the racer is still listed.
static RacerFace readFace(const InstalledRacer& racer) {
    RacerFace face;
    const auto portrait = RacerPortrait_ReadFile(racer.pathOf(racer.portrait));
    if (!portrait) return face;
    std::ranges::copy(portrait->colours, face.colours);
    face.pixels.assign(std::begin(portrait->pixels), std::end(portrait->pixels));
    return face;
}

static RacerEntry entryOf(const InstalledRacer& racer) {
    RacerEntry entry;
    entry.id = racer.id;
    entry.character = racer.character;
    entry.statsClass = racer.engine;
    entry.standardFactor = racer.hasWheels;
    entry.maskSide = racer.mask;
    entry.name = racer.name;
    entry.secondName = racer.shortName;
    entry.modelPath = racer.pathOf(racer.model);
    entry.face = readFace(racer);
    for (int i = 0; i < 2; ++i) {
        const RacerVoice& voice = racer.voices[i];
        // A racer without this voice gets the size 0, so that is what tells whether there is one.
        entry.voice[i] = {racer.pathOf(voice), voice.bytes, voice.flags, voice.volume, voice.pitch, voice.life};
    }
    return entry;
}

void RacerPackages_Load(std::vector<RacerEntry>& table) {
    const std::string folder = RacerStore_Folder(Assets_GetDir());
    std::size_t added = 0;
    for (const InstalledRacer& racer : RacerStore_Scan(folder, MostRacers)) {
        // The table may already hold other racers, so the limit applies to its whole size and not
        // to `added`.
        if (table.size() == MostRacers || ModsOff_Contains(ModKind::Racers, racer.id)) continue;
        table.push_back(entryOf(racer));
        ++added;
    }
    if (added) ApLog_Print("[Racers] %d custom racer(s) from %s\n", int(added), folder.c_str());
}

void RacerPackages_Changed() { Racers_Outdate(); }

std::string RacerPackages_Remove(const InstalledRacer& racer) {
    try {
        RacerStore_Delete(RacerStore_Folder(Assets_GetDir()), racer.folder);
    } catch (const std::exception& failure) { return failure.what(); }
    // Clears the switched-off mark, so that the racer isn't left out if it is installed again.
    // This comes after the deletion, so a failure keeps the player's choice.
    ModsOff_Set(ModKind::Racers, racer.id, false);
    RacerPackages_Changed();
    return "Removed.";
}
