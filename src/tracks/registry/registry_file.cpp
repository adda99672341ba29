/*
 * Turns the registry's JSON text into a `TrackRegistry`. `TrackRegistry_Parse` refuses the whole
 * text only if its size, syntax, version or track list is wrong; below that level a faulty track,
 * revision or pair is skipped and the rest is kept. Values are read through `at`, `integerIn` and
 * `textOf`, which turn a missing or mistyped member into null, no value or an empty text, so the
 * readers need no checks of their own for that. The tracks have to be read before the key maps,
 * because a map may only point to keys that `readTrack` has put into `titles`.
 */
#include "tracks/registry/registry_file.h"

#include "core/json_bounded.h"
#include "core/refusal.h"
#include "core/text.h"

#include <algorithm>
#include <nlohmann/json.hpp>
#include <optional>

using Json = nlohmann::json;

namespace {
constexpr int MostDepth = 32;
constexpr std::size_t MostTracks = 20000, MostRevisions = 64, MostModePairs = 8, LongestKey = 64, LongestCredit = 80;
constexpr i32 MostId = 100'000'000, MostFileBytes = 8 << 20, MostLaps = 7, MostTicks = 3'456'000, MostArchiveIndex = 0x7FFFFFFF;
// `at` returns references, so its null needs an object that outlives the call.
const Json Nothing;
}  // namespace

// Null if `object` has no such member, or is no object.
static const Json& at(const Json& object, const char* name) {
    if (!object.is_object()) return Nothing;
    const auto found = object.find(name);
    return found == object.end() ? Nothing : *found;
}

// The range is checked on the JSON number, before it's narrowed: 4294967297 is refused here, while
// a plain conversion to i32 would make it 1. Fractions, texts and booleans give no value.
static std::optional<i32> integerIn(const Json& value, i32 least, i32 most) {
    if (!value.is_number_integer() || value < least || value > most) return std::nullopt;
    return value.get<i32>();
}

// A text longer than `longest` bytes is cut, not refused.
static std::string textOf(const Json& value, std::size_t longest = std::string::npos) {
    return value.is_string() ? value.get_ref<const std::string&>().substr(0, longest) : "";
}

// Digests are kept in lower case so that they can be compared with a plain ==. Anything that isn't
// a digest becomes empty.
static std::string sha256Of(const Json& value) {
    const std::string digest = Str_Lower(textOf(value));
    return Hex64_IsLowerDigest(digest) ? digest : "";
}

// Writes both results in any case, so they count only if it returns true. A size of 0 is accepted,
// but a missing one isn't.
static bool readFile(const Json& file, std::string& sha256, u32& bytes) {
    const auto size = integerIn(at(file, "size"), 0, MostFileBytes);
    sha256 = sha256Of(at(file, "sha256"));
    bytes = static_cast<u32>(size.value_or(0));
    return size && !sha256.empty();
}

static i32 downloadIdOf(const Json& downloads, std::string_view kind) {  // 0 unless exactly one valid download is of this kind
    i32 id = 0;
    if (!downloads.is_array()) return 0;
    for (const Json& download : downloads) {
        const auto found = integerIn(at(download, "download_id"), 1, MostId);
        if (!found || at(download, "kind") != kind) continue;
        // A second match ends the search, even if it repeats the same number.
        if (id) return 0;
        id = *found;
    }
    return id;
}

// The three times must fall strictly: 5000, 4000, 3000 is accepted, 5000, 4000, 4000 isn't. After
// a failure `race` may be partly filled, so callers pass a local object and drop it.
static bool readTargets(const Json& targets, TrackRaceData& race) {
    const std::pair<const char*, i32*> times[] = {{"sapphire", &race.sapphire}, {"gold", &race.gold}, {"platinum", &race.platinum}};
    for (const auto& [name, time] : times) {
        const auto ticks = integerIn(at(targets, name), 0, MostTicks);
        if (!ticks) return false;
        *time = *ticks;
    }
    return race.sapphire > race.gold && race.gold > race.platinum;
}

// Either everything about the relic race is taken or nothing: if one condition fails, the row
// keeps 0 laps, no patch and index -1. A missing patch alone doesn't discard the laps and times.
static void readRelicRace(const Json& revision, RegistryRevision& row) {
    const Json &relic = at(revision, "relic_race"), &modes = at(revision, "modes");
    const bool isForRelics = modes.is_array() && std::find(modes.begin(), modes.end(), "relic_race") != modes.end();
    const auto laps = integerIn(at(relic, "laps"), 0, MostLaps);
    TrackRaceData race;
    if (!isForRelics || at(revision, "hash_state") != "verified" || !laps || !readTargets(at(relic, "targets"), race)) return;
    race.laps = *laps;
    row.race = race;
    const Json& patch = at(relic, "xdelta");
    row.patchSha256 = sha256Of(at(patch, "patch_sha256"));
    row.archiveIndex = integerIn(at(patch, "bigfile_index"), 0, MostArchiveIndex).value_or(-1);
}

// Only the two files are required. False makes `readTrack` drop the row; a revision without
// downloads or a relic race stays in the list.
static bool readRevision(const Json& revision, RegistryRevision& row) {
    const Json& files = at(revision, "files");
    if (!readFile(at(files, "lev"), row.files.levSha256, row.files.levBytes) || !readFile(at(files, "vrm"), row.files.vrmSha256, row.files.vrmBytes))
        return false;
    row.revision = textOf(at(revision, "revision"), LongestKey);
    const Json& downloads = at(at(revision, "provenance"), "dedav_downloads");
    row.levMediaId = downloadIdOf(downloads, "lev");
    row.vrmMediaId = downloadIdOf(downloads, "vrm");
    // One number without the other is of no use, so the pair is kept whole or cleared.
    if (!row.levMediaId || !row.vrmMediaId) row.levMediaId = row.vrmMediaId = 0;
    readRelicRace(revision, row);
    return true;
}

// An emptied entry stays empty, because it differs from every later key too: the claims A, B, A
// end with no key, whatever their order.
template <class Map, class From> static void noteKey(Map& map, const From& from, const std::string& key) {
    const auto [entry, isNew] = map.try_emplace(from, key);
    if (!isNew && entry->second != key) entry->second.clear();  // several tracks claim `from`, so none gets it
}

static void readCredits(const Json& credits, const std::string& key, TrackRegistry& registry) {
    if (!credits.is_array()) return;
    std::vector<RegistryCredit> read;
    for (const Json& credit : credits) {
        const std::string name = textOf(at(credit, "name"));
        // One faulty name drops the track's whole list, so that nobody is credited while a
        // co-author is silently left out.
        if (name.empty() || name.size() > LongestCredit) return;
        read.push_back({name, textOf(at(credit, "role"))});
    }
    registry.credits.try_emplace(key, std::move(read));
}

// `revisions` holds the rows of this track only, so a pair can't name another track's revision.
// The pointers that `find` returns stay valid because nothing is added to the rows here.
static void readModePairs(const Json& pairs, std::span<const RegistryRevision> revisions, TrackRegistry& registry) {
    if (!pairs.is_array() || pairs.size() > MostModePairs) return;
    const auto find = [&](const std::string& name) -> const RegistryRevision* {
        const auto isNamed = [&](const RegistryRevision& row) { return !name.empty() && row.revision == name; };
        // A name that fits two rows is as useless as an unknown one, since it doesn't tell which
        // files are meant.
        return std::ranges::count_if(revisions, isNamed) == 1 ? &*std::ranges::find_if(revisions, isNamed) : nullptr;
    };
    for (const Json& pair : pairs) {
        const RegistryRevision* race = find(textOf(at(pair, "race"), LongestKey));
        const RegistryRevision* relic = find(textOf(at(pair, "relic"), LongestKey));
        TrackRaceData targets;
        if (!race || !relic || race == relic || !readTargets(at(pair, "relic_targets"), targets)) continue;
        // The pair carries no laps, hence the 0. `TrackRegistry_CopyPinnedRevisions` may fill them
        // in from the built-in list.
        registry.pinned.push_back({race->key, race->revision, relic->revision, race->files, relic->files, targets, true, 0});
    }
}

// Title and credits are stored before the revisions are looked at, so a track with unusable
// revisions still has a name and can be the target of a key map. If a key occurs twice, its first
// title and first valid credits stay.
static void readTrack(const Json& track, TrackRegistry& registry) {
    const std::string key = textOf(at(track, "track_key"), LongestKey);
    if (key.empty()) return;
    registry.titles.try_emplace(key, textOf(at(track, "display_title")));
    readCredits(at(track, "credits"), key, registry);

    const Json& revisions = at(track, "revisions");
    if (!revisions.is_array() || revisions.size() > MostRevisions) return;
    const i32 serviceId = integerIn(at(at(at(track, "provenance"), "dedav"), "track_id"), 0, MostId).value_or(0);
    if (serviceId) noteKey(registry.keyOfServiceTrack, serviceId, key);

    // An index, not a pointer, as adding rows may move the vector. For the same reason the span
    // for `readModePairs` is made after the loop.
    const std::size_t first = registry.revisions.size();
    for (const Json& revision : revisions) {
        RegistryRevision row;
        if (!readRevision(revision, row)) continue;
        row.key = key;
        row.trackId = serviceId;
        noteKey(registry.keyOfLevel, row.files.levSha256, key);
        registry.revisions.push_back(std::move(row));
    }
    readModePairs(at(track, "mode_pairs"), std::span(registry.revisions).subspan(first), registry);
}

// False: the map is damaged. A missing map counts as empty.
static bool readKeyMap(const Json& object, const TrackRegistry& registry, bool hasDigests, KeyMap& map) {
    if (object.is_null()) return true;
    if (!object.is_object()) return false;
    for (const auto& [from, to] : object.items()) {
        const std::string name = hasDigests ? sha256Of(from) : from, key = textOf(to);
        // The target must be a listed track. A former key must not also be a present one, or it
        // would lead away from a track that still exists.
        if (name.empty() || !registry.titles.contains(key) || (!hasDigests && registry.titles.contains(name))) return false;
        noteKey(map, name, key);
    }
    return true;
}

// The first damaged map ends the reading, so the later ones stay unread. `patch_lev_keys` adds to
// the digests that the revisions have already entered, and a digest claimed for two different keys
// ends up without one.
static void readKeyMaps(const Json& root, TrackRegistry& registry) {
    registry.areKeyMapsValid = readKeyMap(at(root, "road_sha256"), registry, true, registry.keyOfRoad) &&
                               readKeyMap(at(root, "track_key_aliases"), registry, false, registry.keyOfAlias) &&
                               readKeyMap(at(root, "patch_lev_keys"), registry, true, registry.keyOfLevel);
    // A damaged alias map may have been read halfway, so none of its entries is kept.
    if (!registry.areKeyMapsValid) registry.keyOfAlias.clear();
}

std::string_view KeyMap_Find(const KeyMap& map, std::string_view from) {
    const auto found = map.find(from);
    return found == map.end() ? std::string_view() : std::string_view(found->second);
}

std::shared_ptr<const TrackRegistry> TrackRegistry_Parse(Bytes text) {
    // Checked before parsing, so that an oversized text costs no work.
    Refuse_If(text.empty() || text.size() > MostRegistryBytes, "The track registry is empty or too large.");
    const auto root = Json_ParseBounded({reinterpret_cast<const char*>(text.data()), text.size()}, MostRegistryBytes, MostDepth);
    Refuse_If(!root, "The track registry is not valid JSON.");
    const Json& tracks = at(*root, "tracks");
    const bool isKnown = integerIn(at(*root, "schema_version"), 1, 1) && tracks.is_array() && tracks.size() <= MostTracks;
    Refuse_If(!isKnown, "The track registry is not a version 1 registry this client reads.");

    auto registry = std::make_shared<TrackRegistry>();
    for (const Json& track : tracks) readTrack(track, *registry);
    readKeyMaps(*root, *registry);
    return registry;
}
