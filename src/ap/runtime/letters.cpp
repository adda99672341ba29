/*
 * Applies the seed's rules for the three letters on a track: whether one can be picked up, when
 * the challenge is complete, and what to tell the player. Nearly every question builds a new
 * `Challenge` from the pad of the current race and asks it which letters count and which are still
 * to be received. Two small memories outlast a question: refusals already logged in a race, and
 * pads whose full set was announced. They are cleared by separate hooks, when the race is left and
 * when the items are forgotten.
 */
#include "ap/runtime/letters.h"
#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/runtime/ap_feed.h"
#include "ap/runtime/check_codes.h"
#include "ap/runtime/checks.h"
#include "ap/runtime/features.h"
#include "ap/runtime/item_box_plan.h"
#include "ap/runtime/received_items.h"
#include "ap/session/ap_session.h"
#include "core/ids/game_mode.h"
#include "core/log.h"
#include "game/asks/checks.h"
#include "game/engine/game_globals.h"

#include <algorithm>
#include <set>

namespace {
// values of PlanTrackChecks::lettersanity; below 2: all letters can be collected
enum Lettersanity { LocationsNeedItems = 2, AllNeedItems = 3 };

// One pad's letters as they stand at the moment of the question. The defaults, used when the race
// has no pad, mean mode 0: nothing is held back and all three letters are asked for. `names` is a
// view, so a `Challenge` must not outlive the pad it was made from.
struct Challenge {
    i32 mode = 0;
    LetterState letters;
    bool isVortex = false, isCustom = false;
    std::string_view names = "VEK";

    // With LocationsNeedItems a letter without a location isn't part of the challenge. With
    // locations 5, 0 and 7, the second letter is neither asked for nor reported as to come.
    bool asksFor(std::size_t letter) const { return mode != LocationsNeedItems || letters.locations[letter] > 0; }
    bool isToCome(std::size_t letter) const { return mode >= LocationsNeedItems && asksFor(letter) && !letters.received[letter]; }
};
u32 s_refused;             // a bit for each letter whose refusal was logged in this race, so that none is logged twice
std::set<i32> s_complete;  // pads for which "Got VEK letters" was shown, so that the message isn't repeated

Challenge challengeOf(const PlanPad& pad) {
    Challenge challenge = {
        .mode = ContentPlan_Get().trackChecks.lettersanity, .letters = ApEntry_LetterState(&pad), .isVortex = pad.vortex, .isCustom = pad.packageIndex >= 0};
    // Accepted only with exactly three letters, because callers index `names` by letter number.
    if (pad.originLetters.size() == challenge.names.size()) challenge.names = pad.originLetters;
    return challenge;
}
Challenge challengeOfRace() {
    const PlanPad* const pad = BoxPlan_PadOfTrack(Game());
    return pad ? challengeOf(*pad) : Challenge();
}

// For example "LETTER V" or "LETTERS V, K"; empty: no letter.
template <class IsNamed> std::string namesOf(const Challenge& challenge, IsNamed isNamed) {
    std::string names;
    // Chooses both the separator and the plural.
    std::size_t count = 0;
    for (std::size_t letter = 0; letter < challenge.names.size(); ++letter)
        if (isNamed(letter)) names += (count++ ? ", " : "") + std::string(1, challenge.names[letter]);
    return names.empty() ? names : (count > 1 ? "LETTERS " : "LETTER ") + names;
}
std::string toCome(const Challenge& challenge) {
    const std::string letters = namesOf(challenge, [&](std::size_t letter) { return challenge.isToCome(letter); });
    return letters.empty() ? letters : letters + " NOT RECEIVED YET";
}

// At the start of a VEK Challenge, shows which letters the player hasn't received as items yet.
void tellBefore(GameState& game) {
    const bool isChallenge = (game.gameMode & ids::GameMode::Adventure) && (game.gameMode2 & ids::GameMode2::TokenRace);
    // Outside a VEK Challenge the text stays empty and the pad isn't looked up.
    if (const std::string letters = isChallenge ? toCome(challengeOfRace()) : ""; !letters.empty()) ApFeed_PushText(letters);
}

const char* venue(const Challenge& challenge) { return challenge.isVortex ? " (Malgrim Vortex)" : ""; }
void forget(GameState&) { s_refused = 0; }

void tellComplete(const ReceivedItem& item) {
    constexpr std::size_t LongestName = 78;
    if (!ContentPlan_IsBound()) return;
    for (const PlanPad& pad : ContentPlan_Get().pads) {
        const auto& letters = pad.letterItems;
        const auto isHeld = [](i64 letter) { return letter <= 0 || ApItems_Count(letter) > 0; };  // 0: the seed has no item for this letter
        // The received item must belong to the pad; otherwise any item would announce each pad
        // whose set is already full.
        const bool isComplete = std::ranges::count(letters, item.item) && std::ranges::all_of(letters, isHeld);
        // The pad is remembered only once its set is complete, since `insert` isn't reached before
        // that.
        if (isComplete && s_complete.insert(pad.physical).second) ApFeed_PushText(ApFeed_Filter(pad.checkName, LongestName) + ": Got VEK letters");
    }
}
}  // namespace

extern const ApFeature ApLetters{.raceStart = tellBefore, .raceLeft = forget, .itemsForgotten = [] { s_complete.clear(); }, .itemEffect = tellComplete};

bool ApLetter_IsCollectable(i32 number) {
    // The cast turns negative numbers into large ones, so everything except 0 to 2 is let through.
    if (u32(number) > 2) return true;
    const Challenge challenge = challengeOfRace();
    const std::size_t letter = std::size_t(number);
    // In the modes that need items, a letter that the challenge doesn't ask for can't be collected
    // either.
    return challenge.mode < LocationsNeedItems || (challenge.asksFor(letter) && !challenge.isToCome(letter));
}

// `number` must be 0 to 2, as it indexes the names and locations. `ApLetter_IsCollectable` refuses
// no other numbers.
void ApLetter_OnRefused(i32 number) {
    if (s_refused >> number & 1) return;
    s_refused |= 1u << number;
    const Challenge challenge = challengeOfRace();
    ApLog_Print("[AP LETTER] pickup refused: track=%d%s letter=%c location=%ld; Lettersanity item not received\n", Game().levelId, venue(challenge),
                challenge.names[std::size_t(number)], long(challenge.letters.locations[std::size_t(number)]));
}

void ApLetter_OnCollected(i32 number) {
    const Challenge challenge = challengeOfRace();
    if (u32(number) >= challenge.names.size()) return;
    const i64 location = challenge.letters.locations[std::size_t(number)];
    // Both branches report the same location; just the log line differs, with the letter itself
    // for a custom track and its number otherwise.
    if (challenge.isCustom)
        ApCheck_ReportLocation(location, "[AP LETTER] track=%d letter=%c\n", Game().levelId, challenge.names[std::size_t(number)]);
    else
        ApCheck_ReportLocation(location, "[AP LETTER] track=%d%s letter=%d\n", Game().levelId, venue(challenge), number);
}

// Bit 0 of `collected` is the first letter. If the third has no location under LocationsNeedItems,
// binary 011 is enough.
bool ApLetter_ChallengeComplete(u32 collected) {
    const Challenge challenge = challengeOfRace();
    for (std::size_t letter = 0; letter < 3; ++letter)
        if (challenge.asksFor(letter) && !(collected >> letter & 1)) return false;
    return true;
}

// Also true when the race has no pad, because mode 0 waits for no items.
bool ApLetter_AreReceived() { return toCome(challengeOfRace()).empty(); }

std::string ApLetter_WhatIsMissing(u32 collected) {
    const Challenge challenge = challengeOfRace();
    // Letters that haven't been received come first and hide the missed ones, since the player
    // couldn't have collected them. With all received and binary 001 collected, the answer is
    // "LETTERS E, K MISSED".
    if (const std::string letters = toCome(challenge); !letters.empty()) return letters;
    const std::string missed = namesOf(challenge, [&](std::size_t letter) { return challenge.asksFor(letter) && !(collected >> letter & 1); });
    return missed.empty() ? missed : missed + " MISSED";
}

std::string ApLetter_StillToCome(i64 location) {
    if (location <= 0 || !ContentPlan_IsBound() || ContentPlan_Get().trackChecks.lettersanity < LocationsNeedItems) return {};
    for (const PlanPad& pad : ContentPlan_Get().pads) {
        const auto letter = std::ranges::find(pad.letterLocations, location);
        // The location may be a letter's own or that of the pad's VEK Challenge. The first pad
        // that has it settles the answer.
        if (letter == pad.letterLocations.end() && pad.vekLocation != location) continue;
        const Challenge challenge = challengeOf(pad);
        // For the VEK Challenge all outstanding letters are named; for a letter's location, just
        // that letter.
        const std::string letters = namesOf(
            challenge, [&](std::size_t each) { return challenge.isToCome(each) && (pad.vekLocation == location || pad.letterLocations[each] == location); });
        return letters.empty() ? letters : "NEEDS " + letters;
    }
    return {};
}
