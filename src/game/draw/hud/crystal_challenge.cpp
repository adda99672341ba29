#include "game/draw/hud/crystal_challenge.h"

#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/level.h"
#include "core/ids/model.h"
#include "core/ids/progress.h"
#include "core/ids/sound.h"
#include "core/ids/text.h"
#include "core/log.h"
#include "game/asks/checks.h"
#include "game/draw/font.h"
#include "game/draw/hud/counters.h"
#include "game/draw/hud/hud_block.h"
#include "game/draw/hud/hud_layout.h"
#include "game/draw/hud/race_clock.h"
#include "game/draw/hud/race_exit.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/level_request.h"
#include "game/engine/sound/sound.h"
#include "game/engine/text/game_text.h"
#include "game/world/race/race_laps.h"
#include "game/world/scene/podium.h"

#include <algorithm>
#include <cstdio>

using namespace ids;

namespace {
constexpr HudSpot Caption = {20, 8}, TimeLeft = {20, 16}, Crystals = {404, 22};

bool isWon(const GameState& game, const Driver& racer) { return racer.crystals >= game.crystalCount; }

// -1 for a level without such a reward, which is told once.
i32 rewardBit(i32 level) {
    const auto* const arena = std::find(CrystalArenas.begin(), CrystalArenas.end(), level);
    if (arena != CrystalArenas.end()) return RewardBit::Crystal0 + i32(arena - CrystalArenas.begin());
    static u32 told[4];
    static bool toldOther;
    const bool numbered = level >= 0 && level < i32(32 * std::size(told)), known = numbered ? told[level / 32] >> (level % 32) & 1 : toldOther;
    if (!known) NativeLog_Print("[VEK 221] unmodeled CC reward residue: levelID=%d\n", level);
    if (numbered)
        told[level / 32] |= 1u << (level % 32);
    else
        toldOther = true;
    return -1;
}

void leave(GameState& game, bool won) {
    const i32 bit = won ? rewardBit(game.levelId) : -1, hub = Globals().adventure.hubLevel;
    bool isNew = false;
    if (bit >= 0 && ApCheck_IsRewardOpen(bit)) {
        u32& word = Globals().adventure.rewardBits[bit / 32];
        isNew = !(word >> (bit % 32) & 1);
        word |= 1u << (bit % 32);
        ApCheck_TryUnlockRewardBit(bit);
    }
    Hud_Block().exitChosen = 1;
    if (!(game.gameMode & GameMode::Adventure)) return RaceExit_OpenMenu(game);
    ApLevel_RequestLoad(isNew ? Podium_LevelAfterWin(Model::Token, hub) : won ? hub : game.levelId);
}
}  // namespace

void CrystalChallenge_DrawHud(GameState& game) {
    constexpr i32 SlideFrames = 5;
    const Driver* const racer = game.drivers[0];
    if (!racer) return;
    HudBlock& block = Hud_Block();
    if (racer->crystals > block.crystalsShown) block.crystalFrames = Hud_Frames(SlideFrames);
    block.crystalsShown = racer->crystals;
    if (block.crystalFrames > 0) {  // the one just taken flies to the others
        --block.crystalFrames;
        const i32 frame = Hud_Frames(SlideFrames) - block.crystalFrames;
        Font_DrawString("+1", Hud_Slide(frame, Hud_Frames(SlideFrames), 256, Crystals.x), Hud_Slide(frame, Hud_Frames(SlideFrames), 108, Crystals.y), Font::Big,
                        TextColour::Selected);
    }
    Hud_DrawLapCount(Crystals.x, Crystals.y, *racer);
    Hud_DrawLabel(Text_LookupString(Text::CrystalChallenge), Caption.x, Caption.y, TextColour::Orange);
    Hud_DrawTimeLeft(TimeLeft.x, TimeLeft.y, Font::Big);
    if (game.crystalCount && isWon(game, *racer) && !(game.gameMode & GameMode::RaceOver)) Race_End(game);
}

void CrystalChallenge_DrawResults(GameState& game) {
    constexpr i32 TitleFrames = 20, RewardSound = 30, PromptFrom = 60, Outside = -100, Centre = 256;
    const Driver* const racer = game.drivers[0];
    if (!racer) return;
    const i32 frame = ++Hud_Block().panelFrames;
    const bool won = isWon(game, *racer);
    const i32 x = Hud_Slide(frame, Hud_Frames(TitleFrames), Outside, Centre);
    if (won && frame == Hud_Frames(RewardSound)) Sound_PlayEffectDefault(Sound::Reward, SoundPlain);
    Font_DrawString(Text_LookupString(Text::CrystalChallenge), x, 60, Font::Big, TextColour::AlignCentre | TextColour::Orange);
    char count[32];
    std::snprintf(count, sizeof count, "%2.02d/%d", racer->crystals, game.crystalCount);
    Font_DrawString(count, x, 84, Font::Big, TextColour::AlignCentre | TextColour::LightBlue);
    Font_DrawString(won ? "COMPLETE" : "TIME IS UP", x, 108, Font::Big, TextColour::AlignCentre | (won ? TextColour::Selected : TextColour::Red));
    Hud_DrawTimeLeft(TimeLeft.x, TimeLeft.y, Font::Big);
    if (frame >= Hud_Frames(PromptFrom) && RaceExit_IsConfirmed(256, 160)) leave(game, won);
}
