/*
 * Sends earned checks to the room, logs them and tells the player in the feed who gets the item.
 * Both report functions use one sender, which decides whether a check is new; one that isn't is
 * neither logged nor announced. A podium place first passes through a table of rules, and each
 * rung it reaches is reported as a check of its own. The list of recent checks, the pause flag and
 * the set of logged problems last between calls until a caller resets them. The last functions
 * describe the item behind a location, where a trap may be disguised.
 */
#include "ap/runtime/checks.h"

#include "ap/asks.h"
#include "ap/contract/seed.h"
#include "ap/contract/seed_progress.h"
#include "ap/contract/slot_options.h"
#include "ap/runtime/ap_feed.h"
#include "ap/runtime/item_names.h"
#include "ap/runtime/race_rules.h"
#include "ap/session/ap_session.h"
#include "ap/session/item_flags.h"
#include "core/ids/level.h"
#include "core/log.h"
#include "core/settings.h"
#include "core/split_mix.h"
#include "core/text.h"
#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <set>
#include <tuple>
#include <vector>

using namespace ids;

namespace {
constexpr std::size_t MostRecent = 8, LongestItem = 31, LongestPlayer = 23, LongestLine = 128;
constexpr const char* RungTexts[PodiumRungs] = {"IN 1ST", "IN 3RD", "IN 5TH", "FINISH ON PODIUM", "FINISH"};

std::vector<CheckNote> s_recent;
bool s_podiumPaused;
std::set<std::tuple<bool, bool, i32, int>> s_told;  // problems with podium checks that were logged during this connection, so that none is logged twice

bool send(i64 location, const char* format, std::va_list arguments) {
    if (location < 0 || !Race_AllowsChecks()) return false;
    // The session still hears of a win that was checked before, but the comma makes the result
    // false, so the check isn't treated as new.
    if (ApSession_IsLocationChecked(location)) return ApSession_NoteWin(location), false;
    if (!ApSession_SendCheck(location)) return false;  // the check already waits for the room's confirmation, or the room can't be played
    char line[LongestLine];
    // vsnprintf returns the length that the whole text would have. From 128 on the text was cut to
    // 127 characters: index 126 becomes the newline, and index 127 stays the terminator.
    if (std::vsnprintf(line, sizeof line, format, arguments) >= i32(sizeof line)) line[sizeof line - 2] = '\n';  // a line that was cut has lost its newline
    ApLog_WriteLine(line);
    return true;
}

void remember(const CheckNote& note) {
    // When the list is full, later checks are dropped, not the oldest ones.
    if (s_recent.size() < MostRecent && std::ranges::find(s_recent, note.location, &CheckNote::location) == s_recent.end()) s_recent.push_back(note);
}

// Prefix for an item that its player receives only after this program's next connection.
std::string_view waiting() { return ApSession_IsSlotConnected() ? "" : "WAITING: "; }

// Tries the program's own name for the item, then the name scouted from the room, then a fixed
// text. The test runs on the filtered name, because the filter may leave nothing usable of it.
std::string itemText(i64 location, i64 item) {
    std::string text = ApItem_FormatName(item);
    if (const auto names = ApSession_GetScoutedItemNames(location); text.empty() && names) text = names->item;
    if (Str_IsEmptyOrUnknown(ApFeed_Filter(text))) text = "AP ITEM";
    return ApFeed_Filter(text, LongestItem);
}

std::string playerText(i64 location) {
    const ScoutedItem* const item = ApSession_GetScoutedItem(location);
    // Save slots count from 0 but are shown from 1: save 0 is "SLOT 1".
    if (const i32 save = item ? Solo_SaveSlotOfPlayer(item->player) : -1; save >= 0) return "SLOT " + std::to_string(save + 1);
    const auto names = ApSession_GetScoutedItemNames(location);
    return names && !names->player.empty() ? ApFeed_Filter(names->player, LongestPlayer) : "PLAYER";
}

bool isHidden(const ScoutedItem& item) {
    constexpr i32 NoFiller = 2;  // value of `itemFeed` that hides filler items
    // A filler item is one without any of the bits in ItemFlag::Any.
    return g_settings.itemFeed == NoFiller && !(item.flags & ItemFlag::Any);
}

// Unlike `ApCheck_AnnounceSentItem`, this also shows the player's own items, since the message
// tells which rung was reached. An own item without a connection reads, for example, "WAITING:
// BLUE KEY (IN 1ST)".
void announcePodium(i64 location, int rung) {
    const ScoutedItem* const item = ContentPlan_IsSeedLoaded() ? ApSession_GetScoutedItem(location) : nullptr;
    if (!item || isHidden(*item)) return;
    std::string text = std::string(waiting()) + itemText(location, item->item);
    // Measured before the receiver and the rung are appended, so that it marks where the item's
    // name ends.
    const std::size_t tail = text.size();
    if (item->player == ApSession_GetSlotNumber() && ApSession_IsSlotConnected())
        ApFeed_ExpectEcho(item->item);
    else if (item->player != ApSession_GetSlotNumber())
        text += " TO " + playerText(location);
    ApFeed_Push({.text = text + " (" + RungTexts[rung] + ')', .colour = FeedColour::Progression, .tail = tail});
}

void tellOnce(bool isMismatch, const char* name, i32 track, i32 place, int rung, i64 location) {
    // The set's key holds the kind of problem, finish or held, the track and the rung, but not the
    // place: reaching the same rung again from another place logs nothing.
    if (!s_told.emplace(isMismatch, *name == 'f', track, rung).second) return;
    if (isMismatch)
        ApLog_Print("[AP CHECK DIAG] podium %s membership mismatch: track=%d pos=%d rung=%d slot_data_code=%ld server_exists=0 connected=%d; preserving send "
                    "attempt (repeats suppressed until reconnect)\n",
                    name, track, place, rung, long(location), ApSession_IsSlotConnected());
    else
        ApLog_Print("[AP CHECK DIAG] podium %s refused: track=%d pos=%d rung=%d slot_data_code=%ld (rung absent from seed config; repeats suppressed until "
                    "reconnect)\n",
                    name, track, place, rung, long(location));
}

void reportRung(const char* name, i32 track, const PodiumIds& ids, i32 place, int rung) {
    const i64 location = ids[std::size_t(rung)];
    const bool isOfPlan = track >= CheckTrack::PlanRecord0;  // true: a race of the seed's plan, which may lack rungs, so a missing one isn't logged
    // An id below 0 means that the seed lacks the rung; any other id is a problem if the slot
    // doesn't know the location. Neither case returns: `send` refuses the negative id, and the
    // unknown location is still tried.
    if (location < 0 ? !isOfPlan : !ApSession_IsSlotLocation(location)) tellOnce(location >= 0, name, track, place, rung, location);
    if (ApCheck_Report({location, -1, rung}, false, "[AP CHECK] podium %s: track=%d pos=%d rung=%d location %ld\n", name, track, place, rung, long(location)))
        announcePodium(location, rung);
}

struct RungRule {
    int rung;
    i32 worstPlace;
};
void reportPodium(const char* name, i32 track, const PodiumIds& ids, i32 place, std::span<const RungRule> rules) {
    const bool hasAny = std::ranges::any_of(ids, [](i64 id) { return id >= 0; });
    // Without this test for an id, a track that has no podium checks at all would log a refusal
    // for each rung.
    if (s_podiumPaused || !ContentPlan_IsBound() || place <= 0 || !hasAny) return;
    for (const RungRule& rule : rules)
        if (place <= rule.worstPlace) reportRung(name, track, ids, place, rule.rung);
}

u32 disguised(u32 flags, i64 location) {
    enum { AsTheyAre, AsProgression, Either };
    const SlotOptions& options = ContentPlan_Options();
    // Items that carry another of these bits besides Trap keep their flags.
    if ((flags & ItemFlag::Any) != ItemFlag::Trap || options.trapDisplay == AsTheyAre) return flags;
    // The low bit of the mix picks one of two looks, progression or filler. It depends on location
    // and salt alone, so a trap keeps its look however often it is asked for.
    const bool isProgression = options.trapDisplay == AsProgression || (ApCheck_Mix(location, options.trapDisplaySalt) & 1);
    return (flags & ~ItemFlag::Any) | (isProgression ? ItemFlag::Progression : 0);
}
}  // namespace

bool ApCheck_ReportLocation(i64 location, const char* format, ...) {
    std::va_list arguments;
    va_start(arguments, format);
    const bool isSent = send(location, format, arguments);
    va_end(arguments);
    if (isSent) ApCheck_AnnounceSentItem(location);
    return isSent;
}

bool ApCheck_Report(const CheckNote& note, bool announce, const char* format, ...) {
    std::va_list arguments;
    va_start(arguments, format);
    const bool isSent = send(note.location, format, arguments);
    va_end(arguments);
    if (!isSent) return false;
    remember(note);
    if (announce) ApCheck_AnnounceSentItem(note.location);
    return true;
}

std::span<const CheckNote> ApCheck_RecentChecks() { return s_recent; }
void ApCheck_ForgetRecentChecks() { s_recent.clear(); }
void ApCheck_ForgetToldRungs() { s_told.clear(); }

void ApCheck_AnnounceSentItem(i64 location) {
    const ScoutedItem* const item = ContentPlan_IsSeedLoaded() ? ApSession_GetScoutedItem(location) : nullptr;
    if (!item || item->player == ApSession_GetSlotNumber() || isHidden(*item)) return;
    const std::string text = std::string(waiting()) + itemText(location, item->item);
    ApFeed_Push({.text = text + " TO " + playerText(location), .colour = FeedColour::of(item->flags), .tail = text.size()});
}

void ApCheck_ReportPodiumFinish(i32 track, const PodiumIds& ids, i32 place) {
    // Pairs of rung and worst place. A place earns all rungs it satisfies, not just the best: 3rd
    // gives rungs 1, 3, 2 and 4, reported in this order.
    constexpr RungRule Rules[] = {{0, 1}, {1, 3}, {3, 3}, {2, 5}, {4, 8}};
    reportPodium("finish", track, ids, place, Rules);
}
void ApCheck_ReportPodiumHeld(i32 track, const PodiumIds& ids, i32 place) {
    // Rungs 3 and 4 are absent because they need a finished race.
    constexpr RungRule Rules[] = {{0, 1}, {1, 3}, {2, 5}};
    reportPodium("held", track, ids, place, Rules);
}
void ApCheck_PausePodium(bool isPaused) { s_podiumPaused = isPaused; }

// The shift binds tighter than ^, so the salt changes the upper 32 bits and leaves the lower half
// of the location as it is.
u64 ApCheck_Mix(i64 location, i32 salt) { return SplitMix(u64(location) ^ u64(u32(salt)) << 32); }

LocationItem ApCheck_LocationItemInfo(i64 location) {
    const ScoutedItem* const item = location > 0 ? ApSession_GetScoutedItem(location) : nullptr;
    if (!item) return {};
    LocationItem info{item->player == ApSession_GetSlotNumber() ? LocationItem::OwnSlot : LocationItem::OtherSlot, LocationItem{}.kind,
                      disguised(item->flags, location)};
    // Item ids have a meaning here just for players of this game; for others the kind stays 10.
    // The minimum turns kinds above 10 into 10 too.
    if (info.owner == LocationItem::OwnSlot || ApSession_IsPlayerOnThisGame(item->player)) info.kind = std::min(i32(ApItem_IdKind(item->item)), info.kind);
    return info;
}
