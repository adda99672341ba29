// Upgrades: received items that make a kart drive better.
#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/contract/seed_progress.h"
#include "ap/contract/slot_options.h"
#include "ap/runtime/client_config.h"
#include "ap/runtime/features.h"
#include "ap/runtime/race_rules.h"
#include "ap/runtime/received_items.h"
#include "ap/session/ap_session.h"
#include "core/ids/character.h"
#include "core/ids/item.h"
#include "core/ids/kart.h"
#include "core/log.h"
#include "game/asks/kart_limits.h"
#include "game/asks/traps.h"
#include "game/engine/game_globals.h"
#include "game/world/kart/apply_stats.h"
#include "game/world/kart/kart_turbo.h"
#include "psx/pad/controls.h"

#include <algorithm>
#include <cstring>
#include <utility>

using namespace ids;

namespace {
// `Chains` is also the row width wherever a character's four ranks are flattened into one index.
constexpr i32 BoostChain = i32(CapabilityChain::Boost), Chains = 4, HighestStat = KartRanks - 1;
constexpr i32 FollowsUpgrades = -1;
// A zero would count as a chosen rank 0 and hold the kart at its lowest values, so each entry has
// to start at -1.
constexpr SlotValues NothingChosen = [] {
    SlotValues values;
    values.fill(FollowsUpgrades);
    return values;
}();

// `place` is a byte offset into `Driver`, which `KartStat_RowAt` turns into the table row for that
// field.
struct GrowingStat {
    CapabilityChain chain;
    i32 place;
};
// One chain can raise several fields: Turning feeds three, TopSpeed two. Boost has no entry
// because `ApCap_ApplyBoost` handles it when a boost starts, not as a stored value.
constexpr GrowingStat GrowingStats[] = {
    {CapabilityChain::TopSpeed, offsetof(Driver, stats.speedLow)},         {CapabilityChain::TopSpeed, offsetof(Driver, stats.speedHigh)},
    {CapabilityChain::Acceleration, offsetof(Driver, stats.acceleration)}, {CapabilityChain::Turning, offsetof(Driver, stats.turn)},
    {CapabilityChain::Turning, offsetof(Driver, stats.approachRate)},      {CapabilityChain::Turning, offsetof(Driver, stats.driftSteer)},
};

// An entry counts only while it is below the current ceiling; see `ApCap_SelectedRank`.
SlotValues s_chosen = NothingChosen;  // ranks that the player has lowered; index: `ApCharacter_OrderSlotValue`

// Without a seed, developers can try other driving values with two keys: one key changes `editing`, the other `rank`.
struct {
    StatEditing editing = StatEditing::Off;
    i32 rank = -1;  // for all stats; -1: not set
    bool isEditingHeld = false, isRankHeld = false;
} s_alone;

i32 driven() { return Globals().characterIds[0]; }
i32 highestRank(i32 chain) { return chain != BoostChain ? HighestStat : ContentPlan_Get().capability.boostBlueFire ? 3 : 2; }

bool isWeakened() { return ApTrap_Runs(Trap::WeakenedKart) && Race_AllowsChecks(); }
// The trap costs one rank and stops at 0: 3 becomes 2, 0 stays 0.
i32 weakened(i32 rank) { return isWeakened() ? std::max(rank - 1, 0) : rank; }

// With rank 3 and the trap running this gives 2, so blue fire is lost for that time. If no chain
// governs the boost, the trap alone makes it 1.
i32 boostRank() {  // 0 (only turbo pads boost) to 3 (strongest); -1: boosts work as in the original game
    constexpr i32 WithoutItems = 1;
    const i32 rank = Race_AllowsChecks() ? ApCap_SelectedRank(BoostChain, driven()) : -1;
    return rank >= 0 ? weakened(rank) : isWeakened() ? WithoutItems : -1;
}

// What the kart's values were last computed from. The defaulted comparison covers each field, so a
// new field takes part in the check in `follow` without further work.
struct Seen {
    u64 items = 0;
    u32 ranks = 0, edited = 0;
    i32 character = -1;
    bool isWeakened = false;
    bool operator==(const Seen&) const = default;
} s_seen;

// Compares with the revision in `s_seen`, so it must run before `follow` overwrites `s_seen`;
// afterwards the revisions would match and the stored ranks would never be copied.
void restoreChoice() {
    const SlotValues* const stored = ApSession_GetRankSelection();
    if (!stored || s_seen.ranks == ApSession_GetRankSelectionRevision()) return;
    s_chosen = *stored;
    ApLog_WriteLine("[AP CAP] rank selection restored from AP data storage\n");
}

// Copies raw bytes, so the layout of `EditableStats` is also the storage format: reordering its
// fields would change the meaning of packages already stored. Like `restoreChoice`, it depends on
// the old revision in `s_seen`.
void EditableStats_RestoreFromStorage() {
    const SlotValues* const stored = ApSession_GetEditStats();
    if (!stored || !ContentPlan_IsSeedLoaded() || s_seen.edited == ApSession_GetEditStatsRevision()) return;
    std::memcpy(&EditableStats_Package(), stored->data(), sizeof(EditableStats));
    ApLog_WriteLine("[AP CHARSWAP] editable stat package restored from AP data storage\n");
}

void pollKeys() {
    constexpr i32 Kinds = 3;
    // True only in the frame where the key goes down: `exchange` stores the new state and returns
    // the old one. Both keys are polled every time, so neither held state goes stale.
    const auto isTapped = [](i32 shortcut, bool& wasHeld) {
        const bool isHeld = ClientConfig_Get().devKeys && Controls_ShortcutPressed(shortcut);
        return !std::exchange(wasHeld, isHeld) && isHeld;
    };
    const bool isEditing = isTapped(Shortcut::EditableMode, s_alone.isEditingHeld), isRank = isTapped(Shortcut::ProgressiveMode, s_alone.isRankHeld);
    if (isEditing) s_alone.editing = StatEditing((i32(s_alone.editing) + 1) % Kinds);
    // Runs through -1, 0, 1 and so on up to `HighestStat`, then back to -1, which hands the stats
    // back to their normal values.
    if (isRank) s_alone.rank = s_alone.rank < HighestStat ? s_alone.rank + 1 : -1;
    if (isEditing || isRank) Stats_ReapplyPlayerOne();
}

// Gives the player's kart new driving values as soon as something has changed them, for example a received item or a trap.
void follow(GameState&) {
    pollKeys();
    if (ApSession_IsSlotConnected() && !ApItems_AreComplete()) return;  // after a new connection the room sends all items again, which isn't finished yet
    restoreChoice();
    EditableStats_RestoreFromStorage();
    // Two counters share `items`: the apply generation in the upper 32 bits, the item generation
    // below. Generations 2 and 5 give 0x200000005, so a change in either one is noticed.
    const Seen now = {.items = ApItems_GetGeneration() + (u64(ContentPlan_GetApplyGeneration()) << 32),
                      .ranks = ApSession_GetRankSelectionRevision(),
                      .edited = ApSession_GetEditStatsRevision(),
                      .character = driven(),
                      .isWeakened = isWeakened()};
    if (now == s_seen) return;
    s_seen = now;
    Stats_ReapplyPlayerOne();
}

// Choices belong to one room. Clearing `s_seen` as well lets the next room's stored ranks and
// stats be taken over instead of looking already seen.
void forget() {
    s_chosen = NothingChosen;
    s_seen = {};
    EditableStats_Reset();
}

// Logs once per program run, since `isTold` isn't reset for another room. The ids run by
// character, four chains each: place 9 is slot 2, chain 1.
void tellFirst(const ReceivedItem& item) {
    constexpr i64 First = Items::id(Items::RacerCapability0), Count = i64(CharacterCount) * Chains;
    static bool isTold;
    const i64 place = item.item - First;
    if (isTold || place < 0 || place >= Count) return;
    isTold = true;
    ApLog_Print(
        "[AP CAP] per-character capability items are arriving (first: roster slot %d, chain %d); the applied chain follows the character being driven\n",
        i32(place / Chains), i32(place % Chains));
}
}  // namespace

// The restored state may hold older kart values although nothing in `s_seen` has changed, so this
// reapplies them without that comparison.
extern const ApFeature ApCapabilities{
    .frame = follow, .stateRestored = [](GameState&) { Stats_ReapplyPlayerOne(); }, .otherRoom = forget, .itemEffect = tellFirst};

// The option counts classes from 1 and uses 0 for none, while `statsClass` counts from 0 and uses
// -1 for none.
SeedStats ApStats_OfSeed(i32 character) {
    if (!ContentPlan_IsSeedLoaded() || !Race_AllowsChecks()) return {};
    const SlotOptions& options = ContentPlan_Options();
    const bool hasClass = options.startingStatClass && character == options.startingCharacter;
    return {.statsClass = hasClass ? options.startingStatClass - 1 : -1, .isBest = options.pipStats && character == num(CharacterId::PipFlipper)};
}

// The highest rank the player may use now; -1 means that upgrades don't govern this chain. Surplus
// copies are cut off: three boost items without blue fire still give 2.
i32 ApCap_ChainCeiling(i32 chain, i32 character) {
    if (!ContentPlan_IsSeedLoaded()) return chain == BoostChain ? -1 : s_alone.rank;
    const i32 position = ApCharacter_OrderSlotValue(character, chain);
    return position < 0 ? -1 : std::min(ApItems_Count(Items::id(Items::SharedCapability0 + position)), highestRank(chain));
}

// The ceiling test must come before the lookup: a negative ceiling can mean that the character has
// no position, which would be a bad index.
i32 ApCap_SelectedRank(i32 chain, i32 character) {
    const i32 ceiling = ApCap_ChainCeiling(chain, character);
    if (ceiling < 0 || !ContentPlan_IsSeedLoaded()) return ceiling;
    const i32 chosen = s_chosen[std::size_t(ApCharacter_OrderSlotValue(character, chain))];
    return chosen >= 0 && chosen < ceiling ? chosen : ceiling;
}

// Bit n stands for chain n. Ceilings of 2, 0, 1 and 0 give 5. A ceiling of 0 leaves the bit clear
// because there is no rank to lower.
u32 ApCap_UnlockedChainMask(i32 character) {
    u32 mask = 0;
    for (i32 chain = 0; chain < Chains; ++chain) {
        const i32 ceiling = ApCap_ChainCeiling(chain, character);
        const bool isEdited = chain != BoostChain && ceiling < 0 && ApStats_EditMode() != StatEditing::Off;
        mask |= u32((ceiling > 0 && ContentPlan_IsSeedLoaded()) || isEdited) << chain;
    }
    return mask;
}

bool ApCap_StepSelection(i32 chain, i32 character, i32 direction) {
    const i32 ceiling = ApCap_ChainCeiling(chain, character), now = ApCap_SelectedRank(chain, character);
    // The upper bound is raised to 0 because `clamp` needs its bounds in order, and the ceiling
    // can be -1 here.
    const i32 next = std::clamp(now + direction, 0, std::max(ceiling, 0));
    if (ceiling < 0 || next == now || !ContentPlan_IsSeedLoaded()) return false;
    const i32 position = ApCharacter_OrderSlotValue(character, chain);
    // Reaching the ceiling stores "follows upgrades" instead of the number. With ceiling 3,
    // stepping from 2 to 3 stores -1, so a later fourth rank applies at once.
    s_chosen[std::size_t(position)] = next < ceiling ? next : FollowsUpgrades;
    ApLog_Print("[AP CAP] selection: chain %d row %d -> %d of ceiling %d (%s)\n", chain, position / Chains, next, ceiling,
                next < ceiling ? "lowered" : "follows upgrades");
    statselect_set(s_chosen);
    if (character == driven()) Stats_ReapplyPlayerOne();
    return true;
}

// A rank from the upgrades wins over edited stats; those apply only to chains without a rank.
i32 ApCap_WantedStat(i32 setupStat, i32 character) {
    const KartSetupRow& setup = KartSetupTable[setupStat];
    if (const i32 rank = ApCap_SelectedRank(setup.chain, character); rank >= 0)
        return std::min(KartStat_OfRank(*KartStat_RowAt(setup.place), rank), setup.highest);
    return EditableStats_Apply(setupStat, character, Kart_PhysStatForClass(setupStat, character));
}

void ApCap_ApplyToKart(Driver& kart) {
    if (!Race_AllowsChecks()) return;
    for (const GrowingStat& stat : GrowingStats) {
        const KartStatRow& row = *KartStat_RowAt(stat.place);
        const i32 received = ApCap_SelectedRank(i32(stat.chain), driven());
        // Without a rank and without the trap the field keeps its value. With the trap alone, the
        // rank is derived from the kart's class and then lowered by one.
        if (received < 0 && !isWeakened()) continue;
        KartStat_Write(kart, row, KartStat_OfRank(row, weakened(received < 0 ? KartStat_RankOfClass(row, Kart_StatsClass(kart)) : received)));
    }
}

// False refuses the boost; true lets it go ahead with `ticks` and `fireLevel` as changed here.
// Rank 2 changes neither.
bool ApCap_ApplyBoost(const Driver& kart, i32& ticks, i32& fireLevel, u32 flags) {
    constexpr i32 Second = 960, Strong = 256, Blue = 2048;
    const i32 rank = boostRank();
    if (rank < 0) return true;
    // Both flags are masked so that `Ground` together with `AtLeast` doesn't count as a turbo pad.
    const bool fromPad = (flags & (TurboFlag::Ground | TurboFlag::AtLeast)) == TurboFlag::Ground;
    if (rank == 0 && !fromPad) return false;
    // Rank 0 gets here only from a pad. The fire level is capped, and a pad hit during a running
    // turbo gets a fixed 960 ticks.
    if (rank < 2) {
        fireLevel = std::min(fireLevel, Strong);
        if (fromPad && (kart.kartFlags & KartFlag::Turbo)) ticks = Second;
    }
    if (rank > 2 && fromPad) {
        ticks = Second;
        fireLevel = Blue;
    }
    return true;
}

bool ApCap_HasBlueFireBoost(const Driver& kart) { return kart.driverId == 0 && boostRank() > 2; }

StatEditing ApStats_EditMode() {
    if (!ContentPlan_IsSeedLoaded()) return s_alone.editing;
    return StatEditing(ContentPlan_Options().statEditingOwner);
}

bool ApStats_EditsApply() { return Race_AllowsChecks(); }

// The reverse of `EditableStats_RestoreFromStorage`. This copies the size of `SlotValues`, the
// other the size of `EditableStats`, so the two types must stay equally large.
void ApStats_SendEditStats() {
    if (!ContentPlan_IsSeedLoaded()) return;
    SlotValues values;
    std::memcpy(values.data(), &EditableStats_Package(), sizeof values);
    editstats_set(values);
}
