/*
 * Turns the JSON text of the permission list into lookup tables and answers from them whether a
 * track may be downloaded. `ConsentList_Parse` throws if the outer structure is wrong, but skips
 * an entry without a clear answer or usable identifier, so that one bad entry doesn't cost the
 * whole list. `ConsentList_Decide` looks for the track's key first, then combines the answers for
 * the author's number and the credited names with that of the track service. Whatever stays
 * unclear ends as `Undecided`, which does not permit a download.
 */
#include "tracks/registry/consent_list.h"

#include "core/json_bounded.h"
#include "core/refusal.h"
#include "core/text.h"
#include "tracks/store/manifest_fields.h"
#include "tracks/store/track_title.h"

using Json = nlohmann::json;

static constexpr int MostDepth = 16;
static constexpr std::size_t MostAuthors = 4096, MostTracks = 20000, LongestName = 80;
static constexpr i32 MostId = 100'000'000;

// Gives null for a missing member and for a parent that is no object, where `value` itself would
// throw. Lookups can therefore be nested, and comparing the null with a text or number is simply
// false.
static Json at(const Json& object, const char* name) { return object.is_object() ? object.value(name, Json()) : Json(); }

// A refusal counts whatever its scope. With `needsScope`, "granted" is a yes only together with
// the scope "all_dedav_tracks"; with another scope the author stays undecided.
static ConsentDecision readAnswer(const Json& entry, bool needsScope) {
    const Json listing = at(entry, "client_listing"), status = at(listing, "status");
    if (status == "declined" || status == "withdrawn") return ConsentDecision::Refused;
    const bool isWholeYes = status == "granted" && (!needsScope || at(listing, "scope") == "all_dedav_tracks");
    return isWholeYes ? ConsentDecision::Allowed : ConsentDecision::Undecided;
}

// `try_emplace` leaves an existing entry alone, and just a refusal may overwrite it. Allowed then
// refused, or refused then allowed, both end as refused, so the order of entries doesn't matter.
template <class Answers, class Key> static void note(Answers& answers, const Key& key, ConsentDecision answer) {
    const auto [entry, isNew] = answers.try_emplace(key, answer);
    if (!isNew && answer == ConsentDecision::Refused) entry->second = answer;
}

// The range is tested on the JSON value, before the conversion to `i32` could cut off a large
// number. 0 means that there is no usable number.
static i32 readId(const Json& value) {
    const bool isId = value.is_number_integer() && value >= 1 && value <= MostId;
    return isId ? value.get<i32>() : 0;
}

static void readAuthor(const Json& entry, ConsentList& list) {
    const ConsentDecision answer = readAnswer(entry, true);
    // Undecided answers aren't stored, since `answerOf` gives the same result for a missing entry.
    if (answer == ConsentDecision::Undecided) return;
    if (const i32 id = readId(at(entry, "dedav_author_id"))) note(list.authors, id, answer);
    // The answer is stored under the number and under the name, because a query may know just one
    // of them.
    const std::string name = Json_Text(entry, "name");
    if (!name.empty() && name.size() <= LongestName && Text_IsPrintable(name)) note(list.authorNames, name, answer);
}

static void readTrack(const Json& entry, ConsentList& list) {
    const ConsentDecision answer = readAnswer(entry, false);
    if (answer == ConsentDecision::Undecided) return;
    const Json key = at(entry, "track_key");
    if (key.is_string() && TrackKey_IsWellFormed(key.get<std::string>())) note(list.tracks, key.get<std::string>(), answer);
    const i32 id = readId(at(entry, "dedav_track_id"));
    // A number alone can refuse a track but not allow it: a permission is stored only under the
    // track's key.
    if (id && answer == ConsentDecision::Refused) list.refusedTracks.insert(id);
}

std::shared_ptr<const ConsentList> ConsentList_Parse(Bytes text) {
    Refuse_If(text.empty() || text.size() > MostConsentBytes, "The permission list is empty or too large.");
    const auto root = Json_ParseBounded({reinterpret_cast<const char*>(text.data()), text.size()}, MostConsentBytes, MostDepth);
    Refuse_If(!root, "The permission list is not valid JSON.");
    const Json format = at(*root, "format"), authors = at(*root, "authors");
    // A list without "tracks" is accepted as having none, but "tracks" with another type, even
    // null, is refused below. "authors" must be present.
    const Json tracks = root->is_object() && root->contains("tracks") ? (*root)["tracks"] : Json::array();
    const bool isKnown =
        format.is_number_integer() && format == 1 && authors.is_array() && authors.size() <= MostAuthors && tracks.is_array() && tracks.size() <= MostTracks;
    Refuse_If(!isKnown, "The permission list is not a format 1 list this client reads.");
    auto list = std::make_shared<ConsentList>();
    for (const Json& entry : authors) readAuthor(entry, *list);
    for (const Json& entry : tracks) readTrack(entry, *list);
    return list;
}

template <class Answers, class Key> static ConsentDecision answerOf(const Answers& answers, const Key& key) {
    const auto found = answers.find(key);
    return found == answers.end() ? ConsentDecision::Undecided : found->second;
}

ConsentDecision ConsentList_Decide(const ConsentList* list, const ConsentQuery& query, const std::vector<std::string>& creditNames) {
    const bool isRefusedByService = query.permission == DedavPermission::Refused, isAllowedByService = query.permission == DedavPermission::Allowed;
    const ConsentDecision byService = isRefusedByService   ? ConsentDecision::Refused
                                      : isAllowedByService ? ConsentDecision::Allowed
                                                           : ConsentDecision::Undecided;
    // Without a list, a permission from the track service isn't enough, since a refusal by the
    // author couldn't be seen.
    if (!list) return isRefusedByService ? ConsentDecision::Refused : ConsentDecision::Undecided;
    // The track's own entry settles the matter, even against its author or the track service.
    if (const ConsentDecision answer = answerOf(list->tracks, query.trackKey); answer != ConsentDecision::Undecided) return answer;

    // The track service's answer counts for an author without an answer, and if no author is known.
    std::vector<ConsentDecision> answers;
    if (query.authorId > 0) answers.push_back(answerOf(list->authors, query.authorId));
    for (const std::string& name : creditNames) answers.push_back(answerOf(list->authorNames, name));
    if (answers.empty()) return byService;
    bool areAllFor = true;
    for (const ConsentDecision own : answers) {
        // Example: the author allows, but a credited name has no entry. The result is then the
        // service's answer: allowed, refused, or undecided if it states nothing.
        const ConsentDecision answer = own == ConsentDecision::Undecided ? byService : own;
        if (answer == ConsentDecision::Refused) return answer;
        // An undecided answer doesn't end the loop, because a later refusal must still win.
        areAllFor &= answer == ConsentDecision::Allowed;
    }
    return areAllFor ? ConsentDecision::Allowed : ConsentDecision::Undecided;
}
