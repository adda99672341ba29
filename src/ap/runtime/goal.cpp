#include "ap/runtime/goal.h"

#include "ap/content/hub_travel.h"
#include "ap/contract/admission.h"
#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/contract/seed_progress.h"
#include "ap/contract/slot_options.h"
#include "ap/runtime/ap_feed.h"
#include "ap/runtime/features.h"
#include "ap/runtime/received_items.h"
#include "ap/session/ap_session.h"
#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/location.h"
#include "core/log.h"
#include "game/draw/hud/hud_layout.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/level_request.h"
#include "game/engine/picture/font.h"

#include <utility>

using namespace ids;

namespace {
// Which of Zyrox's races the goal requires (SlotOptions::goalZyrox). 3: none, and Zyrox's garage stays shut.
enum Zyrox { NotAsked, HisChallenge, FinalChallenge };
constexpr i32 WordsShown = 120;  // how long "GOAL REACHED" is shown, in frames of 1/30 s

struct Goal {
    std::optional<u64> room;
    bool isReached = false, isSent = false;      // isSent: the room was informed during this connection
    bool wasUnreached = false;                   // true: after joining, the player still had to reach the goal, so reaching it is news
    bool wonByRace = false, creditsDue = false;  // wonByRace: a boss was beaten before the goal was reached; creditsDue: the credits follow in the hub
    bool isNews = false;                         // "GOAL REACHED" is due, whether or not credits follow
    i32 framesShown = 0;                         // frames for which "GOAL REACHED" has been shown
};
Goal s_goal;
i32 s_frames;

bool isZyroxDone(i32 asked, u32 beaten) {
    return asked == HisChallenge ? beaten & ApGoal_ZyroxBeaten : asked != FinalChallenge || (beaten & ApGoal_FinalBeaten);
}

bool isBanked(i32 asked) { return !asked || (asked > 0 && ApSession_GetQuennaBanked() >= asked); }

bool isReached() {
    const SlotOptions& asked = ContentPlan_Options();
    const u32 beaten = ApSession_GetBossWonBits();
    return ContentPlan_IsGoalCountMet(ApItems_Gems()) && ApBoss_CountWins(beaten) >= asked.goalBosses && isZyroxDone(asked.goalZyrox, beaten) &&
           isBanked(ContentPlan_Get().goal.quennaCount);
}

void forgetCredits() {
    s_goal.wonByRace = s_goal.creditsDue = s_goal.isNews = false;
    s_goal.framesShown = 0;
}

void rollCredits() {
    forgetCredits();
    ApLog_WriteLine("[AP GOAL] composed goal complete in hub -> credits\n");
    ApLevel_RequestLoad(Level::Credits44);
}

bool showsWords(GameState& game) { return (s_goal.creditsDue || s_goal.isNews) && ContentPlan_IsSeedLoaded() && HubTravel_Frame(game).ready; }

void watch(GameState& game) {
    constexpr i32 Period = 30;
    if (!(game.gameMode & GameMode::Adventure) || Globals().loadStep != LoadStep::None) return;
    if (showsWords(game) && ++s_goal.framesShown > frames(WordsShown)) return s_goal.creditsDue ? rollCredits() : forgetCredits();
    if (++s_frames % Period == 0) ApGoal_Evaluate();
}

void onLevel(GameState& game) {
    if (game.levelId >= Level::Credits44 && game.levelId <= Level::Credits63) forgetCredits();
}

void draw(GameState& game) {
    constexpr i32 Middle = 256, Line = 60;
    if (!s_goal.framesShown || !showsWords(game)) return;
    Font_DrawString("GOAL REACHED", Middle, Line, Font::Big, TextColour::AlignCentre | (Hud_Blinks(4) ? TextColour::White : TextColour::Gold));
}

// False: there is no connection, or the room isn't known yet. Forgets the goal of another room.
bool knowsRoom() {
    const std::optional<u64> room = ApSession_GetRoomFeedToken();
    if (!room) return false;
    if (s_goal.room && s_goal.room != room) s_goal = {};
    s_goal.room = room;
    return true;
}

void renew() { s_goal.isSent = false; }
}  // namespace

extern const ApFeature ApGoal{.frame = watch, .levelLoaded = onLevel, .draw = draw, .itemsForgotten = renew};

bool ApGoal_IsReached() { return s_goal.isReached; }

void ApGoal_Evaluate() {
    if (s_goal.isSent || !ContentPlan_IsBound() || !knowsRoom()) return;
    if (ApSession_IsWon(Loc::boss(PlanEncounter::ZyroxFinal))) ApBoss_RecordWin(ApGoal_FinalBeaten);  // the room may lack this win
    if (!isReached()) {
        s_goal.wasUnreached |= ApItems_AreComplete();
        return;
    }
    const SlotOptions& asked = ContentPlan_Options();
    s_goal.isSent = true;
    ApLog_Print("[AP GOAL] goal (zyrox=%d bosses=%d gems=%d quenna=%d) complete -- StatusUpdate(GOAL)\n", asked.goalZyrox, asked.goalBosses, asked.goalGems,
                ContentPlan_Get().goal.quennaCount);
    send_goal();
    if (!std::exchange(s_goal.isReached, true) && s_goal.wasUnreached) {
        s_goal.isNews = true;
        ApFeed_PushText("GOAL REACHED");
    }
    s_goal.creditsDue = s_goal.wonByRace;
}

void ApGoal_OnBossWon() {
    if (!s_goal.isReached) s_goal.wonByRace = true;  // a win after the goal was reached starts no credits
    ApGoal_Evaluate();
}

void ApGoal_OnFinalWin(bool isFinalChallenge) {
    if (isFinalChallenge) ApBoss_RecordWin(ApGoal_FinalBeaten);
    const bool provesZyrox = !isFinalChallenge || (ContentPlan_Options().goalZyrox == FinalChallenge && ContentPlan_Get().bosses.zyroxFinalCount > 0);
    if (provesZyrox) ApBoss_RecordWin(ApGoal_ZyroxBeaten);
    ApGoal_OnBossWon();
}
