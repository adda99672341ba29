// Adds tracks to a test's seed: tracks of the disc, Malgrim Vortex and imaginary custom tracks.
#include "core/digest.h"
#include "tests/ap/contract/seed_draft.h"

namespace seed {
using namespace ids;

// The made hashes are digests of made-up names: the same name gives the same hash on each run, and
// different names give different ones.
std::string Digest(const std::string& text) { return Sha256_Hex(Bytes_Of(text)); }

// Gives the track's index in m_tracks, or -1 if the seed doesn't have it yet.
int Draft::pick(const std::string& id) {
    const auto found = m_trackOf.find(id);
    return found == m_trackOf.end() ? -1 : found->second;
}

// Returns the track's index in m_tracks. A level that was added before keeps its index and is not
// added again.
int Draft::addRetail(int level) {
    const std::string id = "retail:" + std::to_string(level);
    if (const int known = pick(id); known >= 0) return known;
    const LevelInfo& info = LevelTable[std::size_t(level)];
    // Locations and letter items are numbered by apTrack from the table, not by the level, which
    // only selects the row and names the record. `level` must be a valid index of LevelTable.
    const int ap = info.apTrack;
    Track track{.id = id,
                .title = std::string(info.title),
                .record = {{"id", id}, {"origin", "retail"}, {"retail_id", level}, {"display_name", info.title}, {"laps", 3}}};
    track.level = level;
    track.trophy = Loc::trophy(ap), track.vek = Loc::token(ap), track.perfect = Loc::perfect(ap), track.quenna = Loc::quenna(ap);
    track.cupLeg = Loc::cupLeg(ap), track.lap = Loc::lap(ap);
    for (int k = 0; k < 3; ++k)
        track.relic[std::size_t(k)] = Loc::relic(k, ap), track.letters[std::size_t(k)] = Loc::letter(ap, k),
        track.letterItems[std::size_t(k)] = Items::letter(ap, k);
    for (int r = 0; r < 5; ++r) track.podium[std::size_t(r)] = Loc::podium(ap, r);
    m_tracks.push_back(track);
    return m_trackOf[id] = int(m_tracks.size()) - 1;
}

int Draft::addVortex() {
    const std::string id = "malgrim_vortex", title = "Malgrim Vortex";
    if (const int known = pick(id); known >= 0) return known;
    Track track{
        .id = id, .title = title, .record = {{"id", id}, {"origin", id}, {"package_id", "package/malgrim-vortex/1"}, {"display_name", title}, {"laps", 3}}};
    using namespace Loc::Vortex;
    // Trophy is written out in full because the plain name serves as a mode bit in this file.
    // Unlike retail tracks, this one takes its numbers from fixed constants, with relics, letters
    // and podium places in consecutive runs.
    track.trophy = Loc::Vortex::Trophy, track.vek = Token, track.perfect = Perfect, track.quenna = Quenna, track.cupLeg = CupLeg, track.lap = Lap;
    for (int k = 0; k < 3; ++k)
        track.relic[std::size_t(k)] = Relic0 + k, track.letters[std::size_t(k)] = Letter0 + k,
        track.letterItems[std::size_t(k)] = Items::id(Items::VortexLetter0) + k;
    for (int r = 0; r < 5; ++r) track.podium[std::size_t(r)] = Podium0 + r;
    m_tracks.push_back(track);
    return m_trackOf[id] = int(m_tracks.size()) - 1;
}

namespace {
constexpr int MadeCrates = 24;  // largest number of weapon crates in a package's level

// Only the first two custom packages can have a fill.
bool hasFill(const Switches& s, int number) { return s.fills && number < 2; }
// Only package 0 can get its letters from a fill, and only if it has a named block and the seed
// plays the Vek mode. The package, its fill and the track record all ask this function, so they
// agree on where the letters come from.
bool hasFilledLetters(const Switches& s, int number) { return hasFill(s, number) && number == 0 && !s.namedBlocks.empty() && (s.modes & Vek); }

// The order is fixed: addFill takes the first entry as the lev file and the second as the vrm
// file.
json filePair(const std::string& name) {
    return {{{"role", "lev"}, {"sha256", Digest(name + ".lev")}, {"bytes", 700000}, {"format", "vek-lev"}, {"format_version", 1}},
            {{"role", "vrm"}, {"sha256", Digest(name + ".vrm")}, {"bytes", 500000}, {"format", "vek-vrm"}, {"format_version", 1}}};
}

void setLocations(Track& track, int slot) {
    track.trophy = Loc::customWin(slot), track.vek = Loc::customToken(slot), track.perfect = Loc::customPerfect(slot), track.quenna = Loc::customQuenna(slot);
    track.cupLeg = Loc::customCupLeg(slot), track.lap = Loc::customLap(slot);
    for (int k = 0; k < 3; ++k)
        track.relic[std::size_t(k)] = Loc::customRelic(slot, k), track.letters[std::size_t(k)] = Loc::customLetter(slot, k),
        track.letterItems[std::size_t(k)] = Items::customLetter(slot, k);
    for (int r = 0; r < 5; ++r) track.podium[std::size_t(r)] = Loc::customPodium(slot, r);
}

// Replaces the numbers that setLocations gave by slot with numbers inside the track's named block.
// The block and its three letter names must be set before, and a name must be a digit or a capital
// letter.
void setNamedLocations(Track& track) {
    using namespace Loc::Named;
    const i64 first = base(track.block);
    track.trophy = first + Loc::Named::Trophy, track.vek = first + Token, track.perfect = first + Perfect, track.quenna = first + Quenna;
    track.cupLeg = first + CupLeg, track.lap = first + Lap;
    for (int r = 0; r < 5; ++r) track.podium[std::size_t(r)] = first + Podium0 + r;
    for (std::size_t k = 0; k < 3; ++k) {
        track.relic[k] = first + Relic0 + i64(k);
        const char letter = track.letterNames[k];
        // For a symbol outside VEK the search gives npos, which is far above 2. With the names
        // A7K, A becomes symbol 0, 7 becomes symbol 33 (26 + 7), and K is the block's own letter
        // 2.
        const std::size_t own = std::string("VEK").find(letter);
        const bool digit = letter >= '0' && letter <= '9';
        track.letters[k] = first + (own < 3 ? LetterV + i64(own) : digit ? Digit0 + letter - '0' : Alphabet0 + letter - 'A');
        track.letterItems[k] = own < 3 ? Items::namedLetter(track.block, int(own)) : Items::namedSymbol(track.block, digit ? 26 + letter - '0' : letter - 'A');
    }
}
}  // namespace

// Gives the package a fill: crates, and for some packages letters and start places, which the seed adds to the level. The second package's fill is marked as
// written by a person.
void Draft::addFill(json& package, int number) {
    // Reads the capabilities, files, laps and relic targets of the package, so these must be in
    // place before the call.
    const bool authored = number == 1, relic = package["capabilities"]["relic"], letters = hasFilledLetters(s, number);
    const json turn = {0, 1024, 0};
    // Each family starts at another place number (0, 20, 30, 40, 50), so no two objects share a
    // position. Place 3 lies at 300, -3, 50.
    const auto at = [](int place) { return json{100 * place, -place, 50}; };
    json families = {{"time_crates", json::array()}, {"letters", json::object()},      {"fruit_crates", json::array()},
                     {"loose_fruit", json::array()}, {"weapon_crates", json::array()}, {"grid", nullptr}};
    for (int i = 0; i < 12; ++i)
        families["weapon_crates"].push_back({{"pos", at(i)}, {"rot", turn}, {"rank", i % 2 * 2}, {"rank_source", i % 2 ? "default_usf" : "start_ground"}});
    for (int i = 0; i < 4; ++i) families["fruit_crates"].push_back({{"pos", at(20 + i)}, {"rot", turn}});
    if (!authored) {
        // Nine crates run through types 1, 2 and 3, three of each, and only if the package offers
        // relic races.
        for (int i = 0; relic && i < 9; ++i) families["time_crates"].push_back({{"pos", at(30 + i)}, {"type", 1 + i % 3}});
        for (int i = 0; letters && i < 3; ++i) families["letters"][std::string(1, "VEK"[i])] = {{"pos", at(40 + i)}, {"rot_y", 512}};
        families["grid"] = json::array();
        for (int i = 0; i < 8; ++i) families["grid"].push_back({{"pos", at(50 + i)}, {"rot_y", 0}});
    }
    // The size of a null value is 0, so the missing grid of an authored fill counts as 0.
    json counts = json::object();
    for (const auto& [family, objects] : families.items()) counts[family] = objects.size();
    json fill = {{"schema", 1},
                 {"lev_sha256", package["files"][0]["sha256"]},
                 {"vrm_sha256", package["files"][1]["sha256"]},
                 {"generator", {{"name", "vek-track-fill"}, {"version", 1}}},
                 {"donors", json::array()},
                 {"families", families},
                 {"counts", counts},
                 {"relic_targets", nullptr}};
    if (authored)
        fill["source"] = {{"kind", "authored"}, {"provenance", "made-by-hand"}};
    else
        fill["donors"].push_back({{"lev_sha256", Digest("donor")}, {"road_sha256", Digest("road")}, {"kind", "similar>=0.95"}, {"overlap", 97000}});
    // Targets belong to time crates: a fill without them keeps null here. Otherwise the package's
    // own times are copied.
    if (counts["time_crates"] != 0) {
        fill["relic_targets"] = package["relic_targets"];
        fill["relic_targets"]["source"] = "author";
        fill["relic_targets"]["laps"] = package["laps"];
    }
    // The digest is taken before its own field exists, so it covers the rest of the fill but not
    // itself.
    fill["fill_sha256"] = Digest(fill.dump());
    package["fill"] = fill;
}

json Draft::package(int number, const std::string& key, u32 modes) {
    const std::string revision = "1.0." + std::to_string(number), name = key + revision;
    // Cuts the digest to 36 characters and overwrites four of them with hyphens, which gives the
    // usual 8-4-4-4-12 groups of a UUID.
    std::string uuid = Digest(name + "uuid").substr(0, 36);
    for (const std::size_t hyphen : {8, 13, 18, 23}) uuid[hyphen] = '-';
    const bool filled = hasFill(s, number);
    json record = {{"id", "package/" + key + "/" + revision},
                   {"content_id", key},
                   {"uuid", uuid},
                   {"revision", revision},
                   {"display_name", "Made Track " + std::to_string(number)},
                   {"author", "Somebody"},
                   {"laps", std::array{3, 5, 3, 7}[std::size_t(number % 4)]},
                   {"files", filePair(name)}};
    // A filled package declares no weapon or fruit crates of its own, and no vek_tokens if the
    // fill brings the letters. Without a fill the weapon crates shrink by two per number and start
    // again after ten: number 3 has 24 - 6 = 18.
    record["capabilities"] = {{"time_trial", true},
                              {"arcade", true},
                              {"relic", (modes & Relic) != 0},
                              {"vek_tokens", (modes & Vek) && !hasFilledLetters(s, number)},
                              {"quenna", number % 3 != 2},
                              {"super_turbo_pads", number % 2 == 0},
                              {"weapon_crates", filled ? 0 : MadeCrates - 2 * (number % 10)},
                              {"fruit_crates", filled ? 0 : 3},
                              {"loose_fruit", 2},
                              {"checkpoints", 100 + number},
                              {"ai_nav", true}};
    record["evidence"] = {
        {{"capability", "arcade"}, {"verifier", "verifier/1"}, {"revision", 1}, {"level", "structural"}, {"file_hashes", {record["files"][0]["sha256"]}}}};
    if (modes & Relic) record["relic_targets"] = {{"sapphire", 182400}, {"gold", 139200}, {"platinum", 100800}};
    // Separate files for relic races come with numbers such as 3, 7 and 11, provided the package
    // has relic races and no fill.
    if ((modes & Relic) && !filled && number % 4 == 3) record["relic_files"] = filePair(name + "relic"), record["relic_revision"] = revision + "r";
    if (number % 2)
        record["locator"] = {{"kind", "xdelta"},
                             {"patch_sha256", Digest(name + "patch")},
                             {"bigfile_index", 10 + number},
                             {"patch_name", "made track.xdelta"},
                             {"source_url", "https://example.org/t"}};
    // Comes last because the fill copies values from the finished record.
    if (filled) addFill(record, number);
    return record;
}

// Unlike addRetail, this doesn't look for a known track, so it must run only once for each number.
int Draft::addCustom(int number) {
    const bool named = std::size_t(number) < s.namedBlocks.size();
    const std::string key = named ? s.namedBlocks[std::size_t(number)].key : "made-track-" + std::to_string(number);
    // Of five packages in a row, the fourth lacks the Vek mode and the fifth the Relic mode: 3 and
    // 8, then 4 and 9.
    const u32 lacks = number % 5 == 3 ? u32(Vek) : number % 5 == 4 ? u32(Relic) : 0;
    // The remainder is taken before 1 is added, so slots run from 1 to CustomSlots. With more than
    // 74 slots, number 2 gets 75.
    const int slot = 1 + number * 37 % Loc::CustomSlots;
    const json package = this->package(number, key, s.modes & ~lacks);
    const std::string id = "custom/" + key + "/" + std::string(package["revision"]);

    Track track{.id = id,
                .title = package["display_name"],
                .record = {{"id", id},
                           {"origin", "custom"},
                           {"package_id", package["id"]},
                           {"custom_slot", slot},
                           {"display_name", package["display_name"]},
                           {"laps", package["laps"]}}};
    // Holds what the track could offer, whatever modes the seed plays; the package itself was
    // limited to s.modes above.
    track.offers = EveryMode & ~lacks;
    track.fruit = package["capabilities"]["quenna"];
    // Taken before the package is appended, so it is the index that the package is about to get.
    track.package = int(m_packages.size());
    if (number % 2) track.record["room_title"] = track.title = "Room of " + track.title;
    setLocations(track, slot);
    if (named) {
        track.block = s.namedBlocks[std::size_t(number)].block;
        track.record["named_block"] = track.block;
        track.record["room_title"] = track.title = s.namedBlocks[std::size_t(number)].title;
        // Odd named tracks with a letter challenge spell A7K, which covers a symbol, a digit and a
        // letter of VEK in one test.
        const bool challenge = s.modes & track.offers & Vek;
        if (hasFilledLetters(s, number))
            track.record["placed_letters"] = true;
        else if (challenge && number % 2)
            track.record["letters"] = track.letterNames = "A7K";
        // Must follow the choice of block and letter names, since the numbers come from both.
        setNamedLocations(track);
    }
    m_packages.push_back(package);
    m_tracks.push_back(track);
    return m_trackOf[id] = int(m_tracks.size()) - 1;
}

// Works on a copy and reads track.modes as it is now, so the modes must be settled before the
// call.
json Draft::trackRecord(const Track& track) const {
    json record = track.record, modes = json::array();
    for (const auto& [bit, name] : {std::pair{Trophy, "trophy"}, {Vek, "vek"}, {Relic, "relic"}})
        if (track.modes & bit) modes.push_back(name);
    record["modes"] = record["capabilities"] = modes;
    record["field_size"] = 8;
    return record;
}
}  // namespace seed
