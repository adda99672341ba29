/*
 * Keeps the table of custom racers and decides which of them drives each kart. The table is read
 * at the first request and again after Racers_Forget. Picks and seats are stored as marks made
 * from a racer's id, not as slots, so they still find their racer when the order of the table
 * changes. Kart_RacerSlotForDriver turns them back into a slot, on which the stats class, the mask
 * and the voices depend. RacerVoices_LoadIntoSoundRam must run once the drivers are settled;
 * RacerVoice_SampleFor then finds what it loaded.
 */
#include "game/world/kart/custom_racers.h"

#include "core/dev_race.h"
#include "core/digest.h"
#include "core/files.h"
#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/log.h"
#include "game/asks/installed_racers.h"
#include "game/engine/game_globals.h"
#include "game/engine/race_entry.h"
#include "psx/spu/audio.h"
#include "psx/spu/spu.h"

#include <algorithm>
#include <cstdio>
#include <iterator>
#include <utility>

using namespace ids;

namespace {
constexpr i32 NoRacer = -1;
constexpr u32 NoRacers = GameMode::Adventure | GameMode::MenuScene;
static_assert(NoRacers == 0x82000u);
constexpr i32 Players = 4, Seats = 8;
constexpr i32 VoiceSounds[2] = {28, 44};  // ids of character 0's two voice sounds; for another character, the character's number is added

std::vector<RacerEntry> s_table;
bool s_read, s_isOld;
u32 s_generation;

void readTable() {
    // Set before loading, so that a call to Racers_Table in the meantime returns the table instead
    // of starting another read.
    s_read = true;
    s_table.clear();
    // A number above 0 replaces the installed packages with that many made-up racers. Their
    // characters repeat after eight: the ninth has character 0 and the name RACER 9.
    const i32 fakes = std::clamp(DevEnv_Number("VEK_DEV_FAKE_RACERS", 0), 0, i32(MostRacers));
    for (i32 i = 0; i < fakes; ++i) {
        RacerEntry& racer = s_table.emplace_back();
        racer.character = i & 7;
        racer.id = racer.name = "RACER " + std::to_string(i + 1);
    }
    if (!fakes) RacerPackages_Load(s_table);
    // The shift clears the top bit, so a mark is never negative and can't be mistaken for NoRacer:
    // 0xFFFFFFFF becomes 0x7FFFFFFF.
    for (RacerEntry& racer : s_table) racer.mark = i32(Fnv1a32(Bytes_Of(racer.id)) >> 1);
    ++s_generation;
}

// The pointer holds only until the table is read again, which clears the vector.
const RacerEntry* entry(i32 slot) {
    const std::vector<RacerEntry>& table = Racers_Table();
    return slot >= 0 && u32(slot) < table.size() ? &table[std::size_t(slot)] : nullptr;
}

const char* textOf(const std::string& text) { return text.empty() ? nullptr : text.c_str(); }
const CharacterInfo& characterOf(i32 driver) { return CharacterTable[std::size_t(Globals().characterIds[driver & 7] & 15)]; }
}  // namespace

std::vector<RacerEntry>& Racers_Table() {
    if (!s_read) readTable();
    return s_table;
}
// The entries stay in place until the next Racers_Table call, and the generation rises only then.
void Racers_Forget() {
    Racer_ReleaseMenuModels();
    s_read = false;
}
// Only leaves a note. The table and the menu models stay usable until Racers_Renew, which acts
// once however often this was called.
void Racers_Outdate() { s_isOld = true; }
void Racers_Renew() {
    if (std::exchange(s_isOld, false)) Racers_Forget();
}
u32 Racers_Generation() { return s_generation; }

i32 Racers_Count() { return i32(Racers_Table().size()); }
i32 Racer_Mark(i32 slot) { return entry(slot) ? entry(slot)->mark : NoRacer; }
// NoRacer matches no entry and gives -1. If two racers had the same mark, the first would be
// found.
i32 Racer_OfMark(i32 mark) {
    const std::vector<RacerEntry>& table = Racers_Table();
    const auto racer = std::ranges::find(table, mark, &RacerEntry::mark);
    return racer == table.end() ? -1 : i32(racer - table.begin());
}
i32 Racer_BaseCharacter(i32 slot) { return entry(slot) ? entry(slot)->character : 0; }
i32 Racer_StatsClass(i32 slot) {
    const RacerEntry* const racer = entry(slot);
    // A negative class means that the racer sets none and gets that of its base character; without
    // a racer, character 0 decides.
    return racer && racer->statsClass >= 0 ? racer->statsClass : i32(CharacterTable[std::size_t(Racer_BaseCharacter(slot) & 15)].engine);
}
bool Racer_StandardFactor(i32 slot) { return !entry(slot) || entry(slot)->standardFactor; }
bool Racer_MaskSide(i32 slot, bool standard) { return entry(slot) && entry(slot)->maskSide >= 0 ? entry(slot)->maskSide != 0 : standard; }
const char* Racer_Name(i32 slot) { return entry(slot) ? textOf(entry(slot)->name) : nullptr; }
const char* Racer_SecondName(i32 slot) { return entry(slot) ? textOf(entry(slot)->secondName) : nullptr; }

void Racer_SetPlayerPick(i32 player, i32 slot) {
    // A slot without a racer stores NoRacer, which clears the pick.
    if (player >= 0 && player < Players) Globals().racerPicks[player] = Racer_Mark(slot);
}
i32 Racer_PlayerPick(i32 player) { return player >= 0 && player < Players ? Racer_OfMark(Globals().racerPicks[player]) : -1; }
void Racer_SetDriverSlot(i32 driver, i32 slot) {
    if (driver >= 0 && driver < Seats) Race_EntryState().racerSeat[driver] = Racer_Mark(slot);
}

i32 Kart_RacerSlotForDriver(i32 driver) {
    const GameGlobals& g = Globals();
    if (!g.gameState || driver < 0 || driver >= Seats || (Game().gameMode & NoRacers)) return -1;
    const bool player = driver < Game().playerCount && driver < Players;
    // Human players are looked up by their pick, the other drivers by the seat set for the race.
    const i32 slot = player ? Racer_PlayerPick(driver) : Racer_OfMark(Race_EntryState().racerSeat[driver]);
    // The racer counts only while the driver still has its base character, so a pick left over
    // from another character has no effect.
    return entry(slot) && entry(slot)->character == g.characterIds[driver] ? slot : -1;
}
i32 Kart_StatsClassForDriver(i32 driver, i32 standard) {
    const i32 slot = Kart_RacerSlotForDriver(driver);
    return slot >= 0 ? Racer_StatsClass(slot) : standard;
}
bool Driver_HasHelperMask(i32 driver) { return Racer_MaskSide(Kart_RacerSlotForDriver(driver), characterOf(driver).helperMask); }

namespace {
constexpr u32 VoiceStart = 0x100000, VoiceEnd = 0x200000, VoiceAlign = 16;

bool loadVoice(RacerEntry& racer, i32 which, u32 address) {
    const RacerVoiceFile& file = racer.voice[which];
    const auto data = File_ReadLinked(file.path, file.bytes);
    // A file whose size differs from the one in the table is refused, since the space was reckoned
    // with that size.
    if (!data || data->size() != file.bytes) return false;
    {
        const AudioLock lock;
        if (!Spu_SetTransferAddress(address) || Spu_WriteRam(data->data(), file.bytes) != file.bytes) return false;
    }
    // Filled in only after the transfer has succeeded; an address of 0 therefore means that no
    // sample is loaded.
    racer.sample[which] = {address, file.bytes, file.pitch, file.flags, file.volume, file.life};
    ApLog_Print("[Racers] Loaded sampled voice %d for %s at SPU 0x%x (%u bytes)\n", which, racer.name.c_str(), address, file.bytes);
    return true;
}
}  // namespace

void RacerVoices_LoadIntoSoundRam() {
    std::vector<RacerEntry>& table = Racers_Table();
    bool races[MostRacers] = {};
    // Forgets the addresses of the previous load, as the memory behind them is about to be reused.
    for (RacerEntry& racer : table) std::fill(std::begin(racer.sample), std::end(racer.sample), RacerVoiceSample{});
    // Marks by slot, so a racer that several drivers use is loaded once, and racers outside the
    // race take no space.
    for (i32 driver = 0; driver < Seats; ++driver)
        if (const i32 slot = Kart_RacerSlotForDriver(driver); slot >= 0) races[slot] = true;

    u32 next = VoiceStart;
    for (std::size_t slot = 0; slot < table.size(); ++slot) {
        for (i32 which = 0; races[slot] && which < 2; ++which) {
            const RacerVoiceFile& file = table[slot].voice[which];
            if (file.path.empty() || !file.bytes) continue;
            // Rounds up to a multiple of 16, so the next address stays aligned: 100 bytes take
            // 112.
            const u32 size = (file.bytes + VoiceAlign - 1) & ~(VoiceAlign - 1);
            // `next` never passes VoiceEnd, so the subtraction can't wrap. A voice that doesn't
            // fit is skipped, and a smaller one after it may still find room.
            if (size > VoiceEnd - next) {
                ApLog_Print("[Racers] Not enough SPU RAM for sampled voice %d of %s; using retail audio.\n", which, table[slot].name.c_str());
            } else if (loadVoice(table[slot], which, next)) {
                // Moves on only after success, so the space of a failed voice goes to the next
                // one.
                next += size;
            }
        }
    }
}

const RacerVoiceSample* RacerVoice_SampleFor(i32 slot, i32 soundId) {
    const RacerEntry* const racer = entry(slot);
    // For a racer with base character 3 the ids are 28 + 3 = 31 and 44 + 3 = 47. Other sounds, and
    // voices that weren't loaded, give null.
    for (i32 which = 0; racer && which < 2; ++which)
        if (soundId == VoiceSounds[which] + racer->character && racer->sample[which].address) return &racer->sample[which];
    return nullptr;
}
