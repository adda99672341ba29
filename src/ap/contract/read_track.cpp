// Reads a pad that leads to a single track with up to three kinds of races.
#include "ap/contract/admission.h"
#include "ap/contract/pad_reading.h"
#include "ap/contract/raced_tracks.h"
#include "ap/contract/reviewed_tracks.h"

namespace {

enum ModeCode { Trophy, Vek, Relic };
// The bit of a mode is 1 shifted by its position in TrackModeNames. readModes and namesOfModes
// depend on this, so the codes, the names and the bits must change together.
constexpr u32 TrophyBit = 1, VekBit = 2, RelicBit = 4, EveryMode = 7;

// Working state for one pad, handed from readModesOfTrack to readGates, readOrigin and
// readLocations. It only refers to the records and the pad, so it must not outlive the call of
// ReadTrackEntry.
struct TrackEntry {
    PadReading& at;
    const std::string& trackId;
    const Json& track;
    u32 own = 0;      // races that the pad offers, as bits (TrophyBit, VekBit, RelicBit)
    u32 modes = 0;    // `own`, and the Trophy Race if the VEK Challenge includes it
    u32 allowed = 0;  // races that the track allows; `modes` must have no others
};

// Stores the codes in the order of the list, which readGates needs to tell the first race from the
// later ones, and returns the same races as bits. A list with the names at positions 1 and 2
// stores the codes 1 and 2 and returns 2 | 4 = 6. The limit on the size keeps the writes within
// pad.modes.
u32 readModes(PlanPad& pad, const Json& modes) {
    ContentPlan_Require(modes.is_array() && !modes.empty() && modes.size() <= PlanPad::MostModes, "entry mode list bounds");
    u32 read = 0;
    for (const Json& mode : modes) {
        const auto name = std::find(TrackModeNames.begin(), TrackModeNames.end(), mode);
        const auto code = static_cast<i32>(name - TrackModeNames.begin());
        // An unknown name gives a code past the last mode, so the name is tested before the code
        // is used for the shift.
        ContentPlan_Require(name != TrackModeNames.end() && !(read & (1u << code)), "unknown or repeated entry mode");
        read |= 1u << code;
        pad.modes[static_cast<std::size_t>(pad.modeCount++)] = code;
    }
    return read;
}

// Always lists the names in the order of TrackModeNames. Comparing a record with this result
// therefore also refuses modes in another order.
Json namesOfModes(u32 modes) {
    Json names = Json::array();
    for (std::size_t code = 0; code < TrackModeNames.size(); ++code)
        if (modes & (1u << code)) names.push_back(TrackModeNames[code]);
    return names;
}

bool lists(const Json& array, const char* name) { return std::find(array.begin(), array.end(), name) != array.end(); }

// Normally the track must list exactly the modes of the entry. In a vek_first seed, a track with
// both a Trophy Race and a VEK Challenge lists one mode more than its entry: `own` is 2 or 6, and
// `modes` becomes 3 or 7.
void readModesOfTrack(TrackEntry& entry) {
    PlanPad& pad = entry.at.pad;
    const Json& modes = entry.track.at("modes");
    entry.modes = entry.own;
    if (entry.at.tables.plan.vekFirst && lists(modes, "trophy") && lists(modes, "vek")) {
        ContentPlan_Require(entry.at.entry.at("modes") == namesOfModes(VekBit | (lists(modes, "relic") ? RelicBit : 0)),
                            "a vek_first entry is not the VEK Challenge, then the Relic Race");
        entry.modes |= TrophyBit;
        pad.vekFirst = true;
    }
    const Json expected = namesOfModes(entry.modes);
    ContentPlan_Require(modes == expected && entry.track.at("capabilities") == expected && entry.track.at("field_size") == 8,
                        "unsupported track modes or capabilities");
}

// Works out the stage and requirement of each race and has RequireGates compare them with the
// record. Needs pad.modes from readModes.
void readGates(TrackEntry& entry) {
    PlanPad& pad = entry.at.pad;
    const ReaderTables& tables = entry.at.tables;
    const auto second = tables.stage2Requirements.find(pad.physical);
    // A pad with a single race stays at one stage even if a stage 2 requirement exists for it,
    // because the first race is always at stage 1.
    pad.twoStage = second != tables.stage2Requirements.end() && pad.modeCount > 1;
    std::vector<ModeGate> gates;
    for (std::size_t i = 0; i < static_cast<std::size_t>(pad.modeCount); ++i) {
        // With three races and two stages, the stages are 1, 2, 2. Stage 2 occurs only if twoStage
        // is set, so `second` is never read when the search found nothing.
        pad.modeStage[i] = i && pad.twoStage ? 2 : 1;
        gates.push_back({TrackModeNames[static_cast<std::size_t>(pad.modes[i])], pad.modeStage[i],
                         pad.modeStage[i] == 2 ? second->second : PadRequirement(tables, pad.physical)});
    }
    RequireGates(entry.at, gates);
}

void readRetail(TrackEntry& entry) {
    const Json& track = entry.track;
    ContentPlan_CheckRecordFields(track, {"id", "origin", "retail_id", "display_name", "laps", "modes", "capabilities", "field_size"});
    // The range also protects the access to LevelTable below, which is indexed by this id.
    const i32 id = ContentPlan_ReadExactInteger(track.at("retail_id"), 0, 17);
    // Inserting the id refuses a second pad with the same retail track. The id, title and number
    // of laps are all fixed by the game's table, so a seed cannot rename such a track or change
    // its 3 laps.
    ContentPlan_Require(entry.at.tables.races.retailIds.insert(id).second && entry.trackId == "retail:" + std::to_string(id) &&
                            track.at("display_name") == ids::LevelTable[static_cast<std::size_t>(id)].title && track.at("laps") == 3,
                        "retail metadata mismatch");
    entry.at.pad.retailId = id;
    entry.allowed = EveryMode;
}

void readVortex(TrackEntry& entry) {
    PlanPad& pad = entry.at.pad;
    // A copy, so that nothing ReadVortexLaps does to it reaches the plan's own record, which
    // readOrigin and ReadTrackEntry go on using.
    Json track = entry.track;
    i32 laps = -1, relicLaps = -1;
    ContentPlan_ReadVortexLaps(track, laps, relicLaps);
    ContentPlan_CheckRecordFields(track, {"id", "origin", "package_id", "display_name", "laps", "modes", "capabilities", "field_size"});
    ContentPlan_Require(entry.trackId == VortexId && track.at("display_name") == VortexName && track.at("laps") == VortexLaps,
                        "Malgrim Vortex metadata mismatch");
    pad.vortex = true;
    // Both numbers start at -1 for "not given". The usual laps then stand in for the first, and
    // the second becomes 0. The "laps" field of the record must be VortexLaps in either case.
    pad.laps = laps < 0 ? VortexLaps : laps;
    pad.relicLaps = std::max(relicLaps, 0);
    entry.allowed = EveryMode;
}

// Reads the three letters or digits that replace V, E and K on a track. Only tracks with a "named_block" may have them.
std::string readLetters(const Json& letters, bool isNamed) {
    const std::string& text = ContentPlan_CheckIdentityText(letters);
    const auto isLetter = [](char c) { return (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9'); };
    // The size is tested before the letters are compared by index. The three must differ from each
    // other: "QJM" passes and "QQM" does not.
    ContentPlan_Require(isNamed && text.size() == 3 && std::all_of(text.begin(), text.end(), isLetter) && text[0] != text[1] && text[0] != text[2] &&
                            text[1] != text[2],
                        "invalid origin letter code");
    return text;
}

// Decides whether a track may have placed letters. It needs a "named_block", a VEK Challenge on
// this pad and a package that offers arcade races. If the package brings its own letters, the
// track must not name any. Otherwise the track may name none or "QJM", and if there is a list of
// reviewed revisions, the package must match one in content, revision and level hash.
bool canPlaceLetters(const TrackEntry& entry, const PlanPackage& package) {
    const PlanPad& pad = entry.at.pad;
    if (!entry.track.contains("named_block") || !(entry.own & VekBit) || !(package.offers & PackageOffer::Arcade)) return false;
    if (!package.fill.letters.empty()) return pad.originLetters.empty();
    const auto isOfPackage = [&package](const TrackRevisionRow& row) {
        return row.contentId == package.contentId && row.revision == package.revision && row.levSha256 == package.files.levSha256;
    };
    const auto& reviewed = g_reviewedTracks.placedLetters;
    return (pad.originLetters.empty() || pad.originLetters == "QJM") && (reviewed.empty() || std::ranges::any_of(reviewed, isOfPackage));
}

// The races that the package's offers make possible. A VEK Challenge needs letters, either from
// the package or placed ones, and a Relic Race needs both time trial and relic offers as well as
// targets.
u32 modesOfPackage(const PlanPackage& package, bool hasPlacedLetters) {
    // Compares with the full set because a plain test for a common bit would accept a package that
    // has only one of two required offers.
    const auto offers = [&package](u32 all) { return (package.offers & all) == all; };
    u32 modes = 0;
    if (offers(PackageOffer::Arcade)) modes |= TrophyBit;
    if (offers(PackageOffer::Arcade) && (offers(PackageOffer::Letters) || hasPlacedLetters)) modes |= VekBit;
    if (offers(PackageOffer::TimeTrial | PackageOffer::Relic) && package.hasRelicTargets) modes |= RelicBit;
    return modes;
}

// The titles of tracks with a "named_block" are reserved. A custom track without a "named_block" must not use them.
void readTitle(TrackEntry& entry, const PlanPackage& package) {
    ReaderTables& tables = entry.at.tables;
    const Json* given = ContentPlan_Member(entry.track, "room_title");
    const std::string& title = given ? ContentPlan_CheckIdentityText(*given, PlanText::DisplayLabel) : package.displayName;
    if (given) ContentPlan_Require(ContentPlan_IsRoomTitle(title), "invalid room title");
    const Json* block = ContentPlan_Member(entry.track, "named_block");
    // Without a block, the title is claimed under the track's id and nothing else is left to read.
    // A track with a block never gets to this claim; its title has to agree with the registry
    // instead.
    if (!block) return ContentPlan_ClaimRoomTitle(tables.roomTitles, title, entry.trackId);

    const i32 number = ContentPlan_ReadExactInteger(*block, 0, ids::Loc::NamedBlocks - 1);
    // The title must be given explicitly here, since the name of the package is not accepted as a
    // replacement for a named block.
    ContentPlan_Require(given && NamedBlock_Agrees(package.contentId, number, title), "named block does not match this build's registry");
    ContentPlan_Require(tables.races.namedBlocks.insert(number).second, "duplicate named block");
    entry.at.pad.namedBlock = number;
}

// Reads in an order that later steps need: the letters before canPlaceLetters looks at them, the
// package before the metadata that must repeat it, and pad.placedLetters before modesOfPackage.
void readCustom(TrackEntry& entry) {
    ReaderTables& tables = entry.at.tables;
    PlanPad& pad = entry.at.pad;
    const Json& track = entry.track;
    const Json* placed = ContentPlan_Member(track, "placed_letters");
    // The flag may only be absent or true, so from here on its presence alone is enough.
    if (placed) ContentPlan_Require(*placed == true, "invalid placed letter flag");
    if (const Json* letters = ContentPlan_Member(track, "letters")) pad.originLetters = readLetters(*letters, track.contains("named_block"));

    std::vector<const char*> fields{"id", "origin", "package_id", "custom_slot", "display_name", "laps", "modes", "capabilities", "field_size"};
    // Optional fields join the list only if the track has them, so the check of the fields does
    // not ask for one that is absent.
    for (const char* optional : {"named_block", "room_title", "placed_letters", "letters"})
        if (track.contains(optional)) fields.push_back(optional);
    ContentPlan_CheckRecordFields(track, fields);
    const auto number = tables.packageNumbers.find(ContentPlan_CheckIdentityText(track.at("package_id")));
    ContentPlan_Require(track.at("origin") == "custom" && number != tables.packageNumbers.end(), "unsupported custom origin or package");
    const PlanPackage& package = tables.plan.packages[static_cast<std::size_t>(number->second)];

    pad.customSlot = ContentPlan_ReadExactInteger(track.at("custom_slot"), 1, ids::Loc::CustomSlots);
    // Inserting the slot refuses two pads with the same custom slot. The laps are read as an exact
    // number from 1 to 7 and must repeat those of the package.
    ContentPlan_Require(tables.races.customSlots.insert(pad.customSlot).second && entry.trackId == package.trackId() &&
                            track.at("display_name") == package.displayName && ContentPlan_ReadExactInteger(track.at("laps"), 1, 7) == package.laps,
                        "custom metadata mismatch");
    if (placed) ContentPlan_Require(canPlaceLetters(entry, package), "invalid placed letter revision");
    pad.placedLetters = placed != nullptr;
    pad.packageIndex = number->second;
    pad.laps = package.laps;
    entry.allowed = modesOfPackage(package, pad.placedLetters);
    readTitle(entry, package);
}

void readOrigin(TrackEntry& entry) {
    ContentPlan_CheckIdentityText(entry.track.at("display_name"), PlanText::DisplayLabel);
    // Retail tracks keep this value; the other two readers replace it with their own.
    entry.at.pad.laps = 3;
    const Json& origin = entry.track.at("origin");
    if (origin == "retail")
        readRetail(entry);
    else if (origin == VortexId)
        readVortex(entry);
    else
        readCustom(entry);
    // `allowed` is 0 until one of the readers above sets it. Modes 7 with 5 allowed leave bit 2,
    // so a VEK Challenge that the track cannot hold is refused.
    ContentPlan_Require(!(entry.modes & ~entry.allowed), "a track mode its capabilities do not allow");
    ContentPlan_Require(entry.at.pad.originLetters.empty() || (entry.modes & VekBit), "origin letters require a VEK Challenge");
}

// Stores the locations of the pad's trophy, VEK Token and relics. Refuses a seed with checks for relics in the Relic Race of `guardedRelicEntry`.
void readLocations(const TrackEntry& entry, const TrackLocations& places) {
    ReaderTables& tables = entry.at.tables;
    PlanPad& pad = entry.at.pad;
    // Uses `modes`, not `own`, so a pad with vekFirst still has a location for the trophy although
    // its entry lists no Trophy Race. Token and relics follow what the pad itself offers.
    if (entry.modes & TrophyBit) pad.winLocation = places.trophy;
    if (entry.own & VekBit) pad.vekLocation = places.token;
    if (!(entry.own & RelicBit)) return;
    for (std::size_t tier = 0; tier < places.relics.size(); ++tier) {
        // A tier that the seed does not list keeps its previous value in the pad and is not
        // counted in tierChecks.
        if (!tables.isListed(places.relics[tier])) continue;
        pad.relicTiers[tier] = places.relics[tier];
        ++tables.races.tierChecks[tier];
        ContentPlan_Require(pad.entryId != tables.guardedRelicEntry, "the Relic Race on the guarded five-Gem pad holds a tier check");
    }
}

}  // namespace

// Validates the entry, the track and the gates before it registers the track, then fills in the
// pad's texts, locations and checks.
void ReadTrackEntry(PadReading& at) {
    ReaderTables& tables = at.tables;
    PlanPad& pad = at.pad;
    ContentPlan_CheckRecordFields(at.entry, {"id", "kind", "track_id", "modes", "merged"});
    ContentPlan_Require(at.entry.at("kind") == "track" && at.entry.at("merged") == false, "unsupported entry kind or merged mode");
    const u32 own = readModes(pad, at.entry.at("modes"));
    const std::string& trackId = ContentPlan_CheckIdentityText(at.entry.at("track_id"));
    const Json* record = RecordIndex_Find(tables.tracks, trackId);
    const auto raced = tables.races.tracks.find(trackId);
    // A track may already be known without a pad, for example from a cup. Only a second pad of its
    // own is refused.
    ContentPlan_Require(record && (raced == tables.races.tracks.end() || !raced->second.pad), "missing or repeated standalone track");

    TrackEntry entry{.at = at, .trackId = trackId, .track = *record, .own = own};
    readModesOfTrack(entry);
    readGates(entry);
    readOrigin(entry);

    RacedTrack& track = AddRacedTrack(tables, trackId);
    // Stores a pointer to the pad, which SharedChecks later uses for podium, box and leg data. The
    // pads of the plan must therefore stay where they are in memory.
    track.pad = &pad;
    // Has to precede readLocations, which compares pad.entryId with the guarded entry.
    ContentPlan_CopyRuntimeText(pad.entryId, at.entryId());
    ContentPlan_CopyRuntimeText(pad.ownerId, trackId);
    ContentPlan_CopyRuntimeLongText(pad.displayName, record->at("display_name").get_ref<const std::string&>());
    ContentPlan_CopyRuntimeLongText(pad.checkName, track.title);
    readLocations(entry, track.at);
    ReadTrackChecks(at, track);
    ReadTrackBoxes(at, track);
}
