/*
 * Computes and maintains what the player has achieved: completion totals, unlock bits, record
 * tables and saved adventures. Totals are derived from the reward bits whenever they are asked
 * for. SaveData_Reset builds a fresh save out of the profile and record defaults, while
 * SaveData_Mend brings the values of an existing save back into the ranges that the rest of the
 * game can index with. Unlocks and options live in the shared records that Progress_Records
 * returns.
 */
#include "game/engine/cards/progress.h"

#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/ids/progress.h"
#include "core/ids/text.h"
#include "game/engine/cards/token_colours.h"
#include "game/engine/game_globals.h"
#include "game/engine/race_time.h"
#include "game/engine/sound/sound.h"

#include <algorithm>
#include <cstdio>
#include <iterator>
#include <utility>

using namespace ids;

namespace {
constexpr i32 AlwaysOpen = -1, OpenForOnePlayer = -2;
constexpr int Tracks = 18, TrophyTracks = 16, DefaultRacers = 13;
constexpr i32 FirstTime = 130 * TicksPerSecond;  // for three laps; in a new player's `normal` tables, `time[i]` is `FirstTime` plus `Slower[i]`
constexpr i32 Slower[] = {14400, 43200, 72000, 100800, 129600};
constexpr i32 MostCompletion = 101;

i32 countBits(const u32* bits, int first, int count) {
    i32 sum = 0;
    for (int i = 0; i < count; ++i) sum += WordBits_Has(bits, first + i);
    return sum;
}

void setEntry(RecordEntry& entry, i32 time, int racer) {
    const Ptr<Ptr<const char>> texts = Globals().strings;
    const char* const name = texts ? texts[Text::CharacterName0 + racer].get() : nullptr;
    entry.time = time;
    entry.character = i16(racer);
    std::snprintf(entry.name, sizeof entry.name, "%s", name ? name : "");
}

// The lap record goes to `firstRacer` and the five times to the racers after it, wrapping at 13.
// For 17, the lap belongs to racer 4 and the times to racers 5 to 9.
void initTable(RecordTable& table, int firstRacer, i32 lap, const i32 (&times)[5]) {
    setEntry(table.bestLap, lap, firstRacer % DefaultRacers);
    for (int i = 0; i < 5; ++i) setEntry(table.time[i], times[i], (firstRacer + 1 + i) % DefaultRacers);
}
}  // namespace

Completion Progress_ComputeTotals(const AdventureProfile& profile) {
    const u32* const bits = profile.rewardBits;
    Completion total{};
    total.trophies = countBits(bits, RewardBit::Trophy0, TrophyTracks);
    total.relics = countBits(bits, RewardBit::Sapphire0, Tracks);
    total.keys = countBits(bits, RewardBit::HubBoss0, 4);
    total.crystals = countBits(bits, RewardBit::Crystal0, 4);
    total.gems = countBits(bits, RewardBit::GemCup0, 5);
    i32 tokens = 0;
    // Tokens are counted here and not by countBits, because each one also adds to the count of its
    // colour.
    for (int track = 0; track < TrophyTracks; ++track)
        if (WordBits_Has(bits, RewardBit::Token0 + track)) {
            ++tokens;
            ++total.colours[TokenColour[track]];
        }
    // The final challenge replaces the points of the final boss and doesn't add to them: 3 in all,
    // not 5.
    const i32 ending = WordBits_Has(bits, RewardBit::FinalChallenge) ? 3 : WordBits_Has(bits, RewardBit::FinalBoss) ? 2 : 0;
    const i32 allGold = countBits(bits, RewardBit::Gold0, Tracks) == Tracks;
    // With everything won this is 1 + 4 + 2 * (16 + 18) + 16 + 4 + 5 + 3 = 101, which is
    // MostCompletion.
    total.total = std::min(MostCompletion, allGold + total.keys + 2 * (total.trophies + total.relics) + tokens + total.crystals + total.gems + ending);
    return total;
}

// Each set bit is repeated 12 places higher. Copies are only ever set, so a copy stays even if its
// source bit is clear.
void Progress_CopyUnlockBits() {
    u32* const bits = Progress_Records().unlockBits;
    for (int bit = UnlockBit::ArcadeCups0; bit < UnlockBit::CupCopies0; ++bit)
        if (WordBits_Has(bits, bit)) WordBits_Set(bits, bit + 12);
}

void Progress_MergeRecords(RecordsBlock& a, RecordsBlock& b) {
    // The right side runs first: b takes in a's bits, then a receives the result. From 0101 and
    // 0011 both end with 0111. Only unlock bits and track flags are merged; the times in the
    // tables stay separate.
    for (const int word : {0, 1}) a.unlockBits[word] = b.unlockBits[word] |= a.unlockBits[word];
    for (int track = 0; track < Tracks; ++track) a.track[track].flags = b.track[track].flags |= a.track[track].flags;
}

void Progress_InitRecordTables(RecordsBlock& records) {
    i32 times[5];
    std::transform(std::begin(Slower), std::end(Slower), times, [](i32 slower) { return FirstTime + slower; });
    static constexpr i32 None[5] = {LongestRaceTime, LongestRaceTime, LongestRaceTime, LongestRaceTime, LongestRaceTime};
    for (int track = 0; track < Tracks; ++track) {
        // FirstTime covers three laps, hence the division by 3 for the best lap.
        initTable(records.track[track].normal, track, (FirstTime + 14496) / 3, times);
        // LongestRaceTime stands for no time yet. Starting one racer further on gives the two
        // tables of a track different names.
        initTable(records.track[track].relic, track + 1, LongestRaceTime, None);
    }
}

void SaveData_ResetProfile(AdventureProfile& profile) {
    constexpr i16 NoCharacter = -1, FirstHub = Level::DriftwoodShore;
    profile = {};
    profile.character = NoCharacter;
    profile.hubLevel = FirstHub;
}

void SaveData_Reset(SaveRecord& save) {
    // Clearing comes first, since it would wipe the magic number and the defaults set below.
    save = {};
    save.magic = SaveMagic;
    for (AdventureProfile& profile : save.profile) SaveData_ResetProfile(profile);
    Progress_InitRecordTables(save.records);
}

static void mendEntry(RecordEntry& entry) {
    // A name that fills the whole array would have no end, and reading it as text would run on
    // into the next field.
    entry.name[sizeof entry.name - 1] = 0;
    // The unsigned comparison also catches negative numbers.
    if (u32(entry.character) >= u32(CharacterCount)) entry.character = 0;
}

void SaveData_Mend(SaveRecord& save) {
    for (AdventureProfile& profile : save.profile) {
        profile.name[sizeof profile.name - 1] = 0;
        // Unlike in mendEntry, the comparison is signed, so the -1 of a profile without a
        // character survives.
        if (profile.character >= CharacterCount) profile.character = 0;
        if (profile.hubLevel < Level::PrismHollow || profile.hubLevel > Level::IronspireKeep) profile.hubLevel = Level::DriftwoodShore;
    }
    for (TrackRecords& track : save.records.track)
        for (RecordTable* const table : {&track.normal, &track.relic}) {
            mendEntry(table->bestLap);
            std::for_each(std::begin(table->time), std::end(table->time), mendEntry);
        }
}

// Call this once for a loaded save. A second call would take the moved first word for the old
// second one and set wrong bits in `unlockBits[1]`.
void SaveData_MoveUnlocks(RecordsBlock& records) {
    constexpr u32 Known = (2u << UnlockBit::Scrapbook % 32) - 1;  // bits that an older version may have set in its second word
    // In the older layout the words lie one place earlier: `spare0` holds the first and
    // `unlockBits[0]` the second. Both must be read before the first is overwritten.
    const u32 first = std::exchange(records.spare0, 0), second = records.unlockBits[0];
    // An older version also kept what a save of the console has in these words. So a bit may have either meaning, and counts as both.
    records.unlockBits[0] = first | second;
    records.unlockBits[1] |= second & Known;
}

bool Unlocks_TestCondition(i16 condition) {
    if (condition == AlwaysOpen) return true;
    // Negative conditions are codes, not bit numbers, and have to be dealt with before the bit
    // test. Those other than the two known ones are never met.
    if (condition < 0) return condition == OpenForOnePlayer && Game().playerCount2 == 1;
    const auto& bits = Progress_Records().unlockBits;
    return condition < i32(std::size(bits)) * 32 && WordBits_Has(bits, condition);
}

void Options_CaptureForSave() {
    GameGlobals& g = Globals();
    SaveOptions& options = Progress_Records().options;
    options.fxVolume = i16(Sound_ChosenVolume(EffectChannel));
    options.musicVolume = i16(Sound_ChosenVolume(MusicChannel));
    options.voiceVolume = i16(Sound_ChosenVolume(VoiceChannel));
    // Only the MutePads bits are kept: the rest of gameMode describes the running game, not an
    // option.
    options.modeBits = Game().gameMode & GameMode::MutePads;
    options.stereo = g.stereo != 0;
}
