// Tells the player that the line to his room is lost, and when it is back: on the road nothing else shows it.
#include "ap/contract/seed.h"
#include "ap/runtime/ap_feed.h"
#include "ap/runtime/features.h"
#include "ap/session/ap_session.h"
#include "game/engine/whole_frame.h"

#include <utility>

static void watch(GameState&) {
    constexpr i32 Worrying = 300, NeverThere = -1;  // ten seconds: most lines are back before
    static i32 s_without = NeverThere;
    if (ApSession_IsSlotConnected()) {
        if (std::exchange(s_without, 0) >= Worrying) ApFeed_PushText("CONNECTED AGAIN");
    } else if (!ContentPlan_IsSeedLoaded()) {
        s_without = NeverThere;  // a room that is left takes its seed along, a line that is lost does not
    } else if (s_without != NeverThere && isWholeFrame() && ++s_without == Worrying) {
        ApFeed_PushText("CONNECTION LOST");
    }
}

extern const ApFeature ApLineNotices{.frame = watch};
