/*
 * Works out which custom track a race runs on, as a UUID and a revision. Two records are shared by
 * the functions here: the restored request, which is filled through RestoredRequest, and the
 * identity, which Race_ComputeRecordingIdentity derives from that request or from the active
 * custom track. Race_RecordingIdentity returns the result of the last computation, so that has to
 * run first.
 */
#include "game/world/race/recording_identity.h"

#include "core/ids/game_mode.h"
#include "core/text.h"
#include "game/asks/custom_tracks.h"
#include "game/engine/game_globals.h"

#include <algorithm>
#include <charconv>
#include <cstring>

using namespace ids;

namespace {
RecordingIdentity s_identity;
RestoredRaceRequest s_restored;

// 0 if the text isn't a hexadecimal number of eight digits. A revision is never 0.
u32 readRevision(const char (&text)[9]) {
    u32 revision = 0;
    const char* const end = text + sizeof text - 1;
    const auto [rest, error] = std::from_chars(text, end, revision, 16);
    // Parsing must reach the last digit, so a shorter text or a stray letter gives 0. "0000001f"
    // gives 31, and "00000000" is raised to 1 to keep it apart from a failure.
    return error != std::errc() || rest != end ? 0 : std::max(revision, 1u);
}
}  // namespace

const RecordingIdentity& Race_RecordingIdentity() { return s_identity; }

// Returns 1 for a boss race with a usable restored request, 2 for another custom track and 0 for
// none. In the first case isCustom stays false.
int Race_ComputeRecordingIdentity(GameState& game) {
    s_identity = {};
    if ((game.gameMode & GameMode::BossRace) && RestoredRequest_Identity(game.levelId, s_identity.uuid, s_identity.revision)) {
        s_identity.valid = true;
        return 1;
    }
    // Cleared again because a failed RestoredRequest_Identity may already have written a revision.
    s_identity = {};
    s_identity.valid = CustomTrack_NavIdentity(s_identity.uuid, s_identity.revision);
    s_identity.isCustom = s_identity.valid || RestoredRequest_IsLapOnly(game.levelId);
    return s_identity.isCustom ? 2 : 0;
}

RestoredRaceRequest& RestoredRequest() { return s_restored; }
void RestoredRequest_Clear() { s_restored = {}; }

const RestoredRaceRequest* RestoredRequest_Get(i32 level) { return s_restored.kind != RestoredRace::None && s_restored.level == level ? &s_restored : nullptr; }

bool RestoredRequest_IsLapOnly(i32 level) {
    const RestoredRaceRequest* const request = RestoredRequest_Get(level);
    return request && (request->kind == RestoredRace::LapOnly || request->kind == RestoredRace::LapOnlyVenue);
}

bool RestoredRequest_Identity(i32 level, std::array<u8, 16>& uuid, u32& revision) {
    constexpr i32 Settled = 3;
    const RestoredRaceRequest* const request = RestoredRequest_Get(level);
    if (!request || request->kind != RestoredRace::Recorded || request->stale || (request->state && request->state != Settled)) return false;
    // The length is limited to the array, so a text without a closing zero isn't read past its
    // end.
    const auto parsed = Uuid_Parse(std::string_view(request->uuid, strnlen(request->uuid, sizeof request->uuid)));
    revision = readRevision(request->revision);
    if (!parsed || !revision) return false;
    uuid = *parsed;
    return true;
}
