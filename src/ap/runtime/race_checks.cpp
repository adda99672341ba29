// Checks that the player earns during a race: a completed lap, and ten fruit in hand.
#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/runtime/checks.h"
#include "ap/runtime/race_entry.h"
#include "ap/runtime/race_rules.h"
#include "ap/session/ap_session.h"
#include "core/ids/game_mode.h"
#include "core/ids/item.h"
#include "core/ids/kart.h"
#include "core/ids/location.h"
#include "core/log.h"
#include "game/asks/checks.h"
#include "game/asks/fruit_bank.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"

using namespace ids;

namespace {
// Values of PlanTrackChecks::quennaMode: which checks ten fruit can earn.
enum QuennaMode { NoChecks, OneForAll, OneForEach };

struct ChecksOfRace {
    i64 lap = 0, quenna = 0;  // locations; 0: no such check
    bool countsFruit = false;
};

// `quennaModes` has one bit for each track mode, and the bit of the current mode decides. Relic
// races don't count, whatever the bits say.
bool countsFruit(const PlanPad& pad, const GameState& game) {
    const i32 mode = game.gameMode2 & GameMode2::TokenRace ? TrackMode::Token : TrackMode::Trophy;
    return !(game.gameMode & GameMode::Relic) && (pad.quennaModes >> mode & 1);
}

// The pad through which the race was entered comes first. Without one, the pad is looked up from
// the level, and the record is accepted only if it names this very level; otherwise the race has
// no pad and no checks.
const PlanPad* padOf(const GameState& game) {
    if (const PlanPad* const entered = RaceEntry_Pad()) return entered;
    const PlanPad* const pad = ContentPlan_GetTrackRecord(ContentPlan_UnmapPad(game.levelId));
    return pad && pad->retailId == game.levelId ? pad : nullptr;
}

// The most specific source wins: a cup leg, then a boss, then the pad. Legs and bosses count fruit
// if they have a location for it, while a pad goes by its track modes.
ChecksOfRace checksOfRace(const GameState& game) {
    if (!ContentPlan_IsBound()) return {};
    if (const PlanCupLeg* const leg = RaceEntry_Leg()) return {leg->lapLocation, leg->quennaLocation, leg->quennaLocation > 0};
    // The casts to unsigned reject a negative `bossId` in the same comparison as one that is too
    // large, before it is used as an index.
    if ((game.gameMode & GameMode::BossRace) && u32(game.bossId) < u32(PlanEncounter::Count)) {
        const PlanEncounter& boss = ContentPlan_Get().encounters[std::size_t(game.bossId)];
        return {boss.lapLocation, boss.quennaLocation, boss.quennaLocation > 0};
    }
    const PlanPad* const pad = padOf(game);
    return pad ? ChecksOfRace{pad->lapLocation, pad->quennaLocation, countsFruit(*pad, game)} : ChecksOfRace{};
}

// The flag is tested too, since the first kart can also be driven by the computer, and then it
// must earn nothing.
bool isPlayer(const Driver& kart) { return !kart.driverId && !(kart.kartFlags & KartFlag::ComputerDriven); }
}  // namespace

void ApCheck_LapCompleted(const Driver& kart) {
    const GameState& game = Game();
    if (!isPlayer(kart) || (game.gameMode & GameMode::Crystal)) return;
    // Without a bound seed or a matching race this is 0, and nothing is reported.
    const i64 location = checksOfRace(game).lap;
    if (location > 0 && ApSession_IsSlotLocation(location))
        ApCheck_ReportLocation(location, "[AP CHECK] lap level=%d lap=%d location=%ld\n", game.levelId, kart.lapIndex, long(location));
}

void ApQuenna_TenFruitCheck(const Driver& kart) {
    const GameState& game = Game();
    // `ContentPlan_Get` is read below even if the race has no check, so the seed must be known to
    // be bound first.
    if (!isPlayer(kart) || !Race_AllowsChecks() || !ContentPlan_IsBound()) return;
    const ChecksOfRace checks = checksOfRace(game);
    const bool isGlobal = ContentPlan_Get().trackChecks.quennaMode == OneForAll;
    // The shared check still needs a race that counts fruit. A boss with a `quennaLocation` of 0
    // therefore earns nothing in either mode, but a pad whose mode bit is set can earn the shared
    // check without a location of its own.
    const i64 location = !checks.countsFruit ? 0 : isGlobal ? Loc::QuennaGlobal : checks.quenna;
    if (location > 0 && ApSession_IsSlotLocation(location))
        ApCheck_ReportLocation(location, "[AP QUENNA] reached 10 fruit (location %ld)\n", long(location));
    else if (ContentPlan_Get().trackChecks.quennaMode != NoChecks)
        ApLog_Print("[AP QUENNA] reached 10 fruit, no check sent: no Quenna route for this content-plan race (level=%d)\n", game.levelId);
}
