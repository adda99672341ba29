/*
 * Turns the codes of checks earned in a race into words and shows them one at a time in a box. The
 * frame count decides which find is on screen, its code gives the title, and the item and its
 * receiver give the line below. Nothing is stored between frames, so the caller passes in the
 * finds and the frames since the display began.
 */
#include "game/draw/hud/found_here.h"

#include "core/ids/icon.h"
#include "core/ids/location.h"
#include "core/ids/progress.h"
#include "core/table.h"
#include "game/draw/hud/hud_layout.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/picture/wrapped_text.h"
#include "game/engine/text/game_text.h"
#include "game/world/race/race_rewards.h"

#include <algorithm>

using namespace ids;

namespace {
struct CodeRange {
    // Both ends belong to the range.
    i32 first, last;
    const char* title;
};
// The first match wins. The ranges of trophies and relics end just before the next group, so they
// need the groups numbered in the order trophy, sapphire, gold, platinum, token.
constexpr CodeRange Titles[] = {{FoundCode::CustomTrophy, FoundCode::CustomTrophy, "CUSTOM TROPHY"},
                                {FoundCode::CustomToken, FoundCode::CustomToken, "CUSTOM VEK"},
                                {FoundCode::TrophyWon, FoundCode::TrophyWon, "TROPHY WON"},
                                {FoundCode::RelicWon0, FoundCode::RelicWon0, "SAPPHIRE RELIC"},
                                {FoundCode::RelicWon0 + 1, FoundCode::RelicWon0 + 1, "GOLD RELIC"},
                                {FoundCode::RelicWon0 + 2, FoundCode::RelicWon0 + 2, "PLATINUM RELIC"},
                                {RewardBit::Platinum0, RewardBit::Token0 - 1, "PLATINUM RELIC"},
                                {RewardBit::Gold0, RewardBit::Platinum0 - 1, "GOLD RELIC"},
                                {RewardBit::Sapphire0, RewardBit::Gold0 - 1, "SAPPHIRE RELIC"},
                                {RewardBit::Trophy0, RewardBit::Sapphire0 - 1, "TROPHY WON"},
                                {RewardBit::HubBoss0, RewardBit::HubBoss0 + 3, "BOSS BEATEN"},
                                {RewardBit::FinalBoss, RewardBit::FinalChallenge, "ZYROX BEATEN"},
                                {CheckCode::PlanTrophy0, CheckCode::PlanToken0 - 1, "CUSTOM TROPHY"},
                                {CheckCode::PlanToken0, CheckCode::PlanRelic0 - 1, "CUSTOM VEK"},
                                {CheckCode::Cup0, CheckCode::CupLegQuenna0 - 1, "CUP WON"}};
// A podium check gets its title from the first SpecialCodes rows of Titles if its code is there, otherwise from Challenges.
constexpr i32 SpecialCodes = 6;
constexpr auto Challenges = Table_Of<const char*>({"HELD 1ST", "HELD 3RD", "HELD 5TH", "PODIUM", "FINISH"});

std::string shownName(const std::string& name, std::size_t most, const char* unknown) {
    const std::string shown = Text_Capitals(name, most);
    return shown.empty() ? unknown : shown;
}
}  // namespace

const char* FoundHere_Title(i32 code, i32 challengeTier) {
    // Planned relics come in threes, one per grade: PlanRelic0 + 4 leaves a remainder of 1 and
    // becomes RelicWon0 + 1, a GOLD RELIC.
    if (code >= CheckCode::PlanRelic0 && code < CheckCode::ArenaCrystal0) code = FoundCode::RelicWon0 + (code - CheckCode::PlanRelic0) % 3;
    const auto* const found = std::find_if(std::begin(Titles), std::end(Titles), [code](const CodeRange& r) { return code >= r.first && code <= r.last; });
    // An unknown code points past the last row and fails this test. A known code below the special
    // rows gives way to a podium title: a trophy bit with tier 1 reads HELD 3RD.
    if (found < Titles + SpecialCodes) return found->title;
    if (challengeTier >= 0 && challengeTier < i32(std::size(Challenges))) return Challenges[challengeTier];
    return found != std::end(Titles) ? found->title : "";
}

std::vector<FoundItem> FoundHere_OfRace(const GameState& game) {
    const RaceRewards rewards = RaceReward_New(game);
    return ApCheck_FoundInRace({rewards.codes, std::size_t(rewards.count)});
}

std::string FoundHere_Detail(const FoundItem& found) {
    constexpr std::size_t MostOfItem = 39, MostOfPlayer = 23;
    // A name with nothing left to show is replaced, which can give a line such as AP ITEM FOR ANN.
    const std::string item = shownName(found.item, MostOfItem, "AP ITEM");
    return found.own ? item + " AWARDED" : item + " FOR " + shownName(found.player, MostOfPlayer, "PLAYER");
}

i32 FoundHere_Current(i32 count, i32 frame, i32 period) {
    constexpr i32 Each = 90;
    if (count < 1) return -1;
    // With a period of 90 frames, four items get 90 / 4 = 22 frames each, and the remainder brings
    // the first one back for frames 88 and 89. If there are more items than frames, each gets one
    // frame. Without a period the items go round endlessly.
    return period <= 0 ? frame / frames(Each) % count : frame / std::clamp(std::max(period, count) / count, 1, Each) % count;
}

void FoundHere_Draw(std::span<const FoundItem> found, i32 frame, i32 period, i32 x, i32 y) {
    constexpr std::size_t Most = 9;
    constexpr i32 Below = 16, Width = 432, MarginX = 12, MarginY = 6;
    // Finds past the ninth aren't shown; an empty list gives -1 and draws nothing.
    const i32 number = FoundHere_Current(i32(std::min(found.size(), Most)), frame, period);
    if (number < 0) return;
    const FoundItem& shown = found[std::size_t(number)];
    const char* const title = FoundHere_Title(shown.code, shown.rung);
    const std::string detail = FoundHere_Detail(shown);
    Font_DrawString(title, x, y, Font::Small, TextColour::AlignCentre | TextColour::Orange);
    // The player's own items flicker between orange and white, and those for others stay white.
    const bool plain = shown.own && (Game().frameCount & 1);
    const i32 height =
        Font_DrawWrapped(detail.c_str(), x, y + Below, Width, Font::Small, TextColour::AlignCentre | (plain ? TextColour::Orange : TextColour::White));
    // A detail 300 wide gives a box of 324. The clamp needs titles no wider than 432.
    const i32 wide = std::clamp<i32>(Font_MeasureAll(detail.c_str(), Font::Small), Font_MeasureAll(title, Font::Small), Width) + 2 * MarginX;
    // Drawn last because its height depends on how many lines the detail took.
    Menu_DrawBox({i16(x - wide / 2), i16(y - MarginY), i16(wide), i16(Below + height + 2 * MarginY)}, BoxStyle::NoShadow, Game().drawBuffer->menuOtEntry);
}
