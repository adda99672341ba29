// The item ledger: its rows say how many copies of each item the seed has. Traps and plain filler have no rows. The rows must fit the other sections.
#include "ap/contract/plan_sections.h"
#include "core/ids/item.h"

namespace {

using namespace ids;
using Items::id;

constexpr i32 AnyNumber = 0;  // value of `ImpliedItem::base`: one or more copies
constexpr i32 FirstGem = Items::RedGem, Surfaces = 5, BaseKeys = 4;
constexpr const char* Unlisted = "item family registry mismatch";

// One row of the ledger as read from JSON. Rows that belong to a goal family are copied into
// PlanGoal; the others are just checked and counted.
struct LedgerRow {
    i32 item = 0, base = 0, extra = 0, startFromPool = 0, startAdditional = 0, remaining = 0, receiptCap = 0, ceiling = 0;
    const Json* selected = nullptr;
    // Copies left in the pool after the starting ones are taken out: base 2, extra 1 and
    // start_from_pool 1 give 2. The sum is 64 bits wide because base and extra may each be
    // INT32_MAX. It can be negative, but then the row is refused, as remaining can't be.
    i64 pool() const { return i64(base) + extra - startFromPool; }
};
constexpr i32 Most = INT32_MAX, MostAtStart = 10000;
const PlanField<LedgerRow> RowFields[] = {
    {"item", rule::integer(1, Most), &LedgerRow::item},
    {"base", rule::integer(0, Most), &LedgerRow::base},
    {"extra", rule::integer(0, Most), &LedgerRow::extra},
    {"start_from_pool", rule::integer(0, MostAtStart), &LedgerRow::startFromPool},
    {"start_additional", rule::integer(0, MostAtStart), &LedgerRow::startAdditional},
    {"locked_selected", rule::any, &LedgerRow::selected},
    {"remaining", rule::integer(0, Most), &LedgerRow::remaining},
    {"receipt_cap", rule::integer(0, Most), &LedgerRow::receiptCap},
    {"requirement_ceiling", rule::integer(0, Most), &LedgerRow::ceiling},
};

// An item outside of the families from Trophy to Key. base: number of copies that the item's row must have, or `AnyNumber`.
struct ImpliedItem {
    enum Kind { Letter, Other, Filler } kind;  // Filler: item packs and surface items
    i32 base;
    // True for a row that the seed may leave out; if the row is there, it still has to pass
    // checkImplied.
    bool mayBeMissing = false;
    // Set by the first matching row, so that a second one for the same item is refused and an
    // absent one is noticed at the end.
    bool isFound = false;
};
using ImpliedItems = std::map<i64, ImpliedItem>;

// Chain 0 follows boostMode and chains 1 to 3 follow statsMode. Mode 1 gives a chain one shared
// item, mode 2 gives it one item for each character, and other modes give none. If the seed
// removes the playable Zyrox, the rows of Zyrox become optional.
void addCapabilityItems(const ContentPlan& plan, ImpliedItems& items) {
    for (int chain = 0; chain < 4; ++chain) {
        const i32 mode = chain ? plan.capability.statsMode : plan.capability.boostMode;
        if (mode == 1) items[id(Items::SharedCapability0 + chain)] = {ImpliedItem::Other, AnyNumber};
        for (int slot = 0; mode == 2 && slot < CharacterCount; ++slot) {
            const bool isRemoved = RosterSlot(slot) == RosterSlot::Zyrox && plan.racers.removePlayableZyrox;
            items[Items::capability(RosterSlot(slot), CapabilityChain(chain))] = {ImpliedItem::Other, AnyNumber, isRemoved};
        }
    }
}

// Builds the expected rows from what other sections have put into the tables: letters, racers,
// weapons and packs. Those sections must be read before the Ledger is constructed, or their rows
// would be refused as unknown items.
ImpliedItems impliedItems(const ReaderTables& tables) {
    ImpliedItems items;
    for (const i64 letter : tables.races.letterItems) items[letter] = {ImpliedItem::Letter, 1};
    for (const i64 racer : tables.liveUnlockItems) items[racer] = {ImpliedItem::Other, 1};
    for (const i64 weapon : tables.weaponItems) items[weapon] = {ImpliedItem::Other, 1};
    for (const auto& [pack, count] : tables.itemPacks) items[pack] = {ImpliedItem::Filler, count};
    // Each surface item is optional by itself here; Ledger::read then insists on all five or none.
    for (int surface = 0; surface < Surfaces; ++surface) items[id(Items::Surface0 + surface)] = {ImpliedItem::Filler, 1, true};
    addCapabilityItems(tables.plan, items);
    return items;
}

// Checks each row on its own against the expected items or the goal families, and after the last
// row looks for what did not come. On the way it fills the goal's families and the totals in
// tables.items.
class Ledger {
public:
    explicit Ledger(ReaderTables& tables) : m_tables(tables), m_goal(tables.plan.goal), m_implied(impliedItems(tables)) {}

    void read(const Json& rows) {
        ContentPlan_Require(rows.is_array() && rows.size() >= fewestRows() && rows.size() <= m_implied.size() + PlanGoal::Families, Unlisted);
        for (const Json& row : rows) readRow(row);
        // takeFamily refuses duplicates and numbers out of range, so a full set means that each
        // family had its row.
        ContentPlan_Require(m_families.size() == PlanGoal::Families, Unlisted);
        i32 surfaces = 0;
        for (const auto& [item, implied] : m_implied) {
            ContentPlan_Require(implied.isFound || implied.mayBeMissing, Unlisted);
            if (implied.isFound && item >= id(Items::Surface0) && item < id(Items::Surface0 + Surfaces)) ++surfaces;
        }
        ContentPlan_Require(surfaces == 0 || surfaces == Surfaces, Unlisted);
    }

private:
    std::size_t fewestRows() const {
        const auto required = std::count_if(m_implied.begin(), m_implied.end(), [](const auto& item) { return !item.second.mayBeMissing; });
        return static_cast<std::size_t>(required) + PlanGoal::Families;
    }

    void readRow(const Json& json) {
        LedgerRow row;
        ContentPlan_ReadRecord(json, RowFields, row);
        const auto implied = m_implied.find(row.item);
        if (implied != m_implied.end())
            checkImplied(row, implied->second);
        else
            takeFamily(row);

        // Implied items are not fixed to locations by this ledger, so their locked_selected must
        // be 0.
        const i64 selected = implied == m_implied.end() ? selectedOf(row) : 0;
        // Recomputes the derived columns. For Keys with base 4, extra 1, start_from_pool 1 and
        // fixed Keys, the pool is 4 and selected is 4, so remaining must be 0, receipt_cap 5 and
        // requirement_ceiling 4.
        ContentPlan_Require(*row.selected == selected && row.remaining == row.pool() - selected &&
                                row.receiptCap == i64(row.base) + row.extra + row.startAdditional && row.ceiling == row.base,
                            "selected item ledger mismatch");
        if (row.item == id(Items::Key)) ContentPlan_Require(row.base == BaseKeys, "four base Keys are mandatory");
        if (isGem(row)) ContentPlan_Require(row.base <= 1, "base Gems must be distinct colours");
        m_tables.items.locked += selected;
        m_tables.items.remaining += row.remaining;
        // These copies are now in both remaining and filler. checkCapacity uses filler alone to
        // see whether the shop slots can be filled without progression.
        if (implied != m_implied.end() && implied->second.kind == ImpliedItem::Filler) m_tables.items.filler += row.remaining;
    }

    static void checkImplied(const LedgerRow& row, ImpliedItem& implied) {
        // An implied item has no extra copies. Its base must match exactly, except that AnyNumber
        // accepts 1 or more.
        const bool isRight = !implied.isFound && row.extra == 0 && (implied.base == AnyNumber ? row.base >= 1 : row.base == implied.base);
        ContentPlan_Require(isRight, implied.kind == ImpliedItem::Letter ? "a letter item is pooled once"
                                                                         : "a pack, racer, capability, weapon or surface item row disagrees with its record");
        implied.isFound = true;
    }

    void takeFamily(const LedgerRow& row) {
        // An item that is neither implied nor in the family range is refused here. Subtracting
        // Items::Base turns the item number into an index for m_goal.families.
        const i32 family = ContentPlan_ReadExactInteger(row.item, id(0), id(PlanGoal::Families - 1)) - static_cast<i32>(Items::Base);
        ContentPlan_Require(m_families.insert(family).second, "duplicate item family");
        // The values are given by position, so their order has to stay in step with the fields of
        // PlanItemFamily.
        m_goal.families[static_cast<std::size_t>(family)] = {row.base, row.extra, row.startFromPool, row.startAdditional, row.remaining, row.receiptCap};
    }

    static bool isGem(const LedgerRow& row) { return row.item >= id(FirstGem) && row.item < id(Items::Key); }

    // How many copies of the item are fixed to certain locations: Keys at the bosses, Gems at their cups.
    i64 selectedOf(const LedgerRow& row) const {
        // Copies that the player starts with can't be placed at a boss: base 4, no extra and
        // start_from_pool 1 leave 3 fixed Keys. The lower limit of 0 covers a negative pool.
        if (row.item == id(Items::Key) && m_tables.fixedItems.keys) return std::max<i64>(0, std::min<i64>(row.base, row.pool()));
        // Yields 1 or 0, which is enough because readRow allows at most one base copy of a Gem. A
        // Gem whose only copy is taken from the pool at the start counts 0.
        return isGem(row) && m_tables.fixedItems.gems && row.base && row.pool() > 0;
    }

    ReaderTables& m_tables;
    PlanGoal& m_goal;
    ImpliedItems m_implied;
    std::set<i32> m_families;
};

// A relic tier has as many checks as `relicTierTotals` says, but at most one for each Relic Race. The race of `guardedRelicEntry` has none.
void checkRelicTiers(const ReaderTables& tables) {
    // With 10 relic entries, one of them guarded, 9 races count. A tier total of 12 then gives 9
    // checks, and a total of 5 gives 5.
    const i64 races = tables.relicEntryCount - !tables.guardedRelicEntry.empty();
    for (std::size_t tier = 0; tier < tables.relicTierTotals.size(); ++tier)
        ContentPlan_Require(tables.races.tierChecks[tier] == std::min(tables.relicTierTotals[tier], races), "relic tier checks do not follow the item counts");
}

}  // namespace

void PlanSection_Items(ReaderTables& tables) {
    const Json& items = tables.root.at("items");
    ContentPlan_CheckRecordFields(items, {"rows", "coded_checks", "locked_checks", "filler_count", "trap_count"});
    // The fixed Zyrox filler occupies a location but has no row, so it is counted as 1 before the
    // Ledger adds the copies of the rows. Setting it afterwards would wipe their sum.
    tables.items.locked = tables.fixedItems.zyrox1Filler;
    Ledger(tables).read(items.at("rows"));
    checkRelicTiers(tables);
}
