/*
 * Decides how rewards look in the hub: which model, at what size and in which colour. A hub pad or
 * a check code is first turned into a location, then into what is known of the item there, and
 * that item's kind selects a row of `Looks`. Items without a usable model of their own become an
 * item box, coloured by class if the options allow it. The feature hooks at the end keep the hub's
 * models current, rebuild them after a restored state and draw the podium text.
 */
#include "ap/runtime/reward_looks.h"

#include "ap/content/ap_crystal.h"
#include "ap/contract/plan_pad.h"
#include "ap/contract/seed.h"
#include "ap/contract/seed_progress.h"
#include "ap/contract/slot_options.h"
#include "ap/runtime/check_codes.h"
#include "ap/runtime/checks.h"
#include "ap/runtime/entry_state.h"
#include "ap/runtime/features.h"
#include "ap/runtime/item_phrase.h"
#include "ap/runtime/race_grants.h"
#include "ap/runtime/received_items.h"
#include "ap/session/ap_session.h"
#include "ap/session/item_flags.h"
#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/item.h"
#include "core/ids/model.h"
#include "core/settings.h"
#include "game/asks/checks.h"
#include "game/asks/seed_races.h"
#include "game/draw/hud/found_icons.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/world/hub/reward_models.h"
#include "game/world/hub/warp_pads.h"

#include <algorithm>
#include <span>

using namespace ids;

namespace {
struct KindLook {
    i32 model;
    i16 scale;
    i32 firstItem = -1;  // offset of the item with the first of `colours`; -1: the model keeps its own colour
    std::span<const u32> colours = {};
};
constexpr i16 Large = 5120, Small = 3072;
// The item's kind is used directly as the index, so the rows must keep the order of the enum. A
// row with `Model::None` is shown as an item box.
constexpr KindLook Looks[] = {  // by ItemIdKind
    {Model::Trophy, Large},
    {Model::Relic, Small, Items::SapphireRelic, {&RelicColours[0], 1}},
    {Model::Relic, Small, Items::GoldRelic, {&RelicColours[1], 1}},
    {Model::Relic, Small, Items::PlatinumRelic, {&RelicColours[2], 1}},
    {Model::Token, 4096, Items::RedToken, RewardColours},
    {Model::Gem, Large, Items::RedGem, RewardColours},
    {Model::Key, Large},
    {Model::None, Large},
    {Model::QuennaFruit, Large},
    {Model::HarvestedCrystal, Large}};

i64 locationOf(const PlanPad& pad, HubRace race) {
    switch (race) {
    case HubRace::Trophy:
    case HubRace::GemCup: return pad.winLocation;
    case HubRace::Token: return pad.vekLocation;
    case HubRace::Crystal: return pad.crystalLocation;
    case HubRace::Relic: {
        // Takes the first tier that has a location and is still unchecked. With tiers {0, 12, 13}
        // and 12 already checked, the result is 13; with 13 checked too, it is 0.
        const auto* const next = std::ranges::find_if(pad.relicTiers, [](i64 tier) { return tier > 0 && !ApSession_IsLocationChecked(tier); });
        return next == pad.relicTiers.end() ? 0 : *next;
    }
    default: return 0;
    }
}

void renew(GameState& game) {
    static u64 shown;
    // Leaving before `shown` is updated keeps a change pending outside the hub. The next hub frame
    // with a bound seed then notices it.
    if (!(game.gameMode & GameMode::Hub) || !ContentPlan_IsBound()) return;
    ApCrystal_HarvestRetailModel(&game);
    const u64 now = ApEntry_TextGeneration();
    // Rewards are rebuilt when the generation differs from the one last handled, not on every
    // frame.
    if (now == shown) return;
    shown = now;
    WarpPads_RenewRewards();
}

// The state's pointers to models outside of the saved memory may be invalid.
void renewRestored(GameState& game) {
    // Cleared before harvesting, so that no pointer from before the restore stays in the table,
    // even when no seed is bound.
    game.modelTable[Model::HarvestedCrystal] = nullptr;
    if (ContentPlan_IsBound()) ApCrystal_HarvestRetailModel(&game);
    if (game.gameMode & GameMode::Hub) return WarpPads_RenewRewards();
    RewardIcon_Hide();
}

// If the last reward was a check, the podium shows this text, but no prize.
void praise(GameState& game) {
    constexpr i32 Middle = 256, Line = 176;
    if (!(game.gameMode2 & GameMode2::FreezePodium) || !game.sceneWord || !ApCheck_GaveLastReward()) return;
    const std::string text = ApText_PodiumTextForLocation(ApCheck_LastReward());
    Font_DrawString(text.c_str(), Middle, Line, Font::Small, TextColour::AlignCentre | TextColour::White);
}
}  // namespace

extern const ApFeature ApRewardLooks{.frame = renew, .stateRestored = renewRestored, .draw = praise};

// The order of the tests sets the priority when several flags are set: an item flagged both
// Progression and Trap gets the Progression colour.
static BoxColour colourOf(const LocationItem& item) {
    if (item.owner == LocationItem::Unknown) return BoxColour::Plain;
    return item.flags & ItemFlag::Progression ? BoxColour::Progression
           : item.flags & ItemFlag::Useful    ? BoxColour::Useful
           : item.flags & ItemFlag::Trap      ? BoxColour::Trap
                                              : BoxColour::Filler;
}

BoxColour ApItem_DisplayClass(i64 location) {
    // The player's setting, the seed's option and the spoiler rule must all agree; if one refuses,
    // the box stays plain.
    const bool isShown = g_settings.itemBoxColours && ContentPlan_Options().colorBoxesByItem && ApSpoiler_BoxColoursShown();
    return isShown ? colourOf(ApCheck_LocationItemInfo(location)) : BoxColour::Plain;
}

// Null: the item looks like an item box.
static ModelRecord* ownModel(const LocationItem& info) {
    // Kinds before Quenna may use their own model in any seed, the later ones only if the seed's
    // `warpPadItemDisplay` is on.
    const bool isReward = info.kind < i32(ItemIdKind::Quenna) || ContentPlan_Options().warpPadItemDisplay;
    // The cast turns a negative kind into a huge number, so one comparison rejects both ends of
    // the range before `Looks` is indexed.
    if (info.owner != LocationItem::OwnSlot || !isReward || u32(info.kind) >= std::size(Looks) || Looks[info.kind].model == Model::None) return nullptr;
    const GameState& game = Game();
    const i32 model = Looks[info.kind].model;
    // The fruit falls back to the HUD's fruit model if its own isn't loaded. The result can still
    // be null, which callers must treat as an item box.
    return game.modelTable[model == Model::QuennaFruit && !game.modelTable[model] ? i32(Model::HudFruit) : model];
}

static PrizeLook lookOf(i64 location) {
    const LocationItem info = ApCheck_LocationItemInfo(location);
    if (info.owner == LocationItem::Unknown) return {};
    ModelRecord* const model = ownModel(info);
    if (!model) return {ApBox_PrepareModel(Game(), ContentPlan_Options().apItemTypeColors ? colourOf(info) : BoxColour::Plain), Small};
    const KindLook& look = Looks[info.kind];
    // The distance from the row's first item selects the colour: an item two ids after the red gem
    // gets `colours[2]`. A distance outside the span gives colour 0.
    const i64 colour = look.firstItem < 0 ? -1 : ApSession_GetScoutedItem(location)->item - Items::id(look.firstItem);
    return {model, look.scale, colour >= 0 && colour < i64(look.colours.size()) ? look.colours[std::size_t(colour)] : 0};
}

PrizeLook SeedPad_Prize(i32 number, HubRace race) {
    // A number without a pad record and hidden previews both give an empty look.
    const PlanPad* const pad = ContentPlan_GetTrackRecord(number);
    return pad && ApSpoiler_PadPreviewsShown() ? lookOf(locationOf(*pad, race)) : PrizeLook{};
}
PrizeLook SeedReward_Look(i32 code) { return lookOf(ApLocation_ResolveId(code)); }
