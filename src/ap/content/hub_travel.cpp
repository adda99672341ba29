/*
 * Runs two journeys that begin in a menu: to a pad or garage, kept in `g_trackerDestination`, and
 * to a hub's save point, kept in `g_hubTrip`. Both start functions refuse while either journey is
 * under way, so the two can't ask for different levels. `pump` takes one snapshot of the game per
 * frame and hands it to both state machines, which wait for the hub to be ready, request a load
 * and give up after a time limit. The spawn code reports back through `requestedTripHub` and the
 * flags `arrived` and `entryKept`, which the next pump reads.
 */
#include "ap/content/hub_travel.h"

#include "ap/runtime/features.h"
#include "ap/runtime/tracker.h"
#include "core/ids/game_mode.h"
#include "core/ids/item.h"
#include "core/ids/kart.h"
#include "core/ids/level.h"
#include "core/ids/model.h"
#include "core/log.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/formats/level_format.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/level_request.h"
#include "game/world/collision/coll.h"
#include "game/world/kart/kart_queries.h"
#include "game/world/scene/mask_hint.h"

#include <iterator>
#include <utility>

using namespace ids;

ApTrackerDestination g_trackerDestination;
ApHubTrip g_hubTrip;

namespace {
constexpr i32 HubCount = i32(Hubs.size());
constexpr i32 MostFrames = 1800;  // frames after which a trip, or the way to a destination, is given up

bool isHub(i32 hub) { return hub >= 0 && hub < HubCount; }
// Clears the flags that say where the player has appeared, or will appear, in a hub.
void leavePlace() { Game().gameMode2 &= ~(GameMode2::FreezeDoor | GameMode2::SpawnAtBoss | GameMode2::SpawnAtPad); }

// `hub` indexes the table unchecked, so callers pass an index that `isHub` has accepted. The flags
// go first, since a place left over from an earlier visit would otherwise apply to the hub that
// loads now.
void requestHub(i32 hub) {
    leavePlace();
    ApLevel_RequestLoad(Hubs[std::size_t(hub)].level);
}
}  // namespace

HubTravelFrame HubTravel_Frame(const GameState& game) {
    constexpr u32 Stopped = GameMode::AnyPause | GameMode::Freeze | GameMode::LoadPending | GameMode::Cutscene | GameMode::MenuScene;
    const GameGlobals& g = Globals();
    const i32 hub = Adventure_CurrentHubIndex(), character = g.characterIds[0];
    const Driver* const driver = game.drivers[0];
    const bool isHeld = driver && (driver->kartState == KartState::Freeze || driver->kartState == KartState::WarpPad);
    // A pause, a load, a cutscene, an open menu or a hint makes the frame not ready. The journeys
    // then wait instead of loading a level in the middle of it.
    const bool freed = !isHeld && !(game.gameMode & Stopped) && !(game.gameMode2 & GameMode2::FreezePodium) && !g.activeMenu && HintSequence_IsIdle();
    return {ApHub_Access(), hub, hub >= 0 && freed && g.loadStep == LoadStep::None && driver && character >= 0 && character <= 15};
}

// ---- destinations of the tracker

namespace {
void logDestination(const ApTrackerDestination& d, const char* what) {
    ApLog_Print("[AP TRACKER] start %s: hub=%d pad=%d dest=%d activity=%s mode=%d\n", what, d.place.hub, d.place.pad, d.place.dest,
                ApTracker_ActivityName(d.activity), d.mode);
}

// The texts are indexed by reason, so their order must follow `TrackerDrop`. The reason is stored
// after the reset, which would wipe it, and stays readable until the next destination starts.
void drop(TrackerDrop::Type reason) {
    static constexpr const char* Texts[] = {
        "", "dropped (timeout)", "dropped (left the hub)", "dropped (gate closed)", "dropped (pad refused)", "dropped (mode not offered)"};
    const ApTrackerDestination dropped = std::exchange(g_trackerDestination, {});
    g_trackerDestination.lastDropReason = reason;
    logDestination(dropped, Texts[reason]);
}

bool isOpen(const ApHubAccess& access, const ApEntryPlace& place) { return access.seedLoaded && access.trackerEnabled && ApTracker_FillEntryLocations(place); }

// Handles the stage Started. With a load pending, being in another hub is normal, and the load is
// requested once, on the first ready frame. After that the hub index may differ while the level
// changes, so a different hub counts as leaving only when no load was requested.
void travelToHub(ApTrackerDestination& d, const HubTravelFrame& frame) {
    if (d.loadPending) {
        if (!frame.ready) return;
        d.loadPending = false;
        d.loadRequested = true;
        logDestination(d, "requests the pad's hub");
        return requestHub(d.place.hub);
    }
    if (frame.hub != d.place.hub) {
        if (!d.loadRequested) drop(TrackerDrop::LeftHub);
        return;
    }
    if (!frame.ready) return;
    d.state = TrackerStage::OnHub;
    // This frame already counts as the first one on the hub.
    d.stageFrames = 1;
}
}  // namespace

void ApTracker_PumpDestination(const HubTravelFrame& frame) {
    constexpr i32 MostOnHub = 60, MostOnPad = 240;
    ApTrackerDestination& d = g_trackerDestination;
    if (d.state == TrackerStage::Idle) return;
    // The warp holds the player, so no frame is ready here and all frames count: the 241st pump
    // gives up. The gate isn't tested in this stage; `ApTracker_AnswerPadMenu` does that when the
    // menu asks.
    if (d.state == TrackerStage::OnPad) {
        if (++d.stageFrames > MostOnPad) return drop(TrackerDrop::Timeout);
        if (frame.hub != d.place.hub) drop(TrackerDrop::LeftHub);
        return;
    }
    const bool closed = frame.ready && !isOpen(frame.access, d.place);
    // Counts frames that aren't ready too, so a long pause can use up the limit. The order of
    // these tests decides which reason is logged when several apply.
    if (++d.totalFrames > MostFrames) return drop(TrackerDrop::Timeout);
    if (d.state == TrackerStage::OnHub && frame.hub != d.place.hub) return drop(TrackerDrop::LeftHub);
    if (closed) return drop(TrackerDrop::GateClosed);
    if (d.state == TrackerStage::Started) return travelToHub(d, frame);
    // Only ready frames count here. Starting from 1, the count passes 60 on the 60th ready frame
    // after the arrival.
    if (frame.ready && ++d.stageFrames > MostOnHub) drop(TrackerDrop::Timeout);
}

bool ApTracker_StartDestination(const HubTravelFrame& frame, const ApEntryPlace& place, i32 activity, i32 mode) {
    ApTrackerDestination& d = g_trackerDestination;
    const bool idle = d.state == TrackerStage::Idle && !g_hubTrip.active;
    if (!frame.access.seedLoaded || !frame.access.trackerEnabled || frame.hub < 0 || !idle || !isHub(place.hub)) return false;
    // Built apart from the global, so that a refusal leaves the old state, with its last drop
    // reason, as it was. The frame needn't be ready: the pump waits for that.
    ApTrackerDestination wanted;
    wanted.state = TrackerStage::Started;
    wanted.place = place;
    wanted.activity = activity;
    wanted.mode = mode;
    wanted.loadPending = place.hub != frame.hub;
    if (!isOpen(frame.access, place)) {
        logDestination(wanted, "refused (gate)");
        return false;
    }
    d = wanted;
    logDestination(d, d.loadPending ? "begins, the pad's hub loads first" : "begins");
    return true;
}

void ApTracker_OnPadTaken() {
    ApTrackerDestination& d = g_trackerDestination;
    if (d.state != TrackerStage::OnHub) return;
    logDestination(d, "taken by the pad");
    // Without a mode there is no pad menu to answer, so the destination ends here.
    if (d.mode < 0) {
        d = {};
        return;
    }
    d.state = TrackerStage::OnPad;
    d.stageFrames = 0;
}

i32 ApTracker_AnswerPadMenu(i32 pad, i32 dest) {
    const ApTrackerDestination& d = g_trackerDestination;
    if (d.state != TrackerStage::OnPad || d.place.pad != pad || d.place.dest != dest) return -1;
    const bool open = isOpen(ApHub_Access(), d.place);
    logDestination(d, open ? "answers the pad menu" : "dropped (gate closed during the warp)");
    // The answer is given once: the destination is cleared even if the gate has closed meanwhile.
    // `d` refers to the global, so the log line has to come before this.
    const ApTrackerDestination answered = std::exchange(g_trackerDestination, {});
    return open ? answered.mode : -1;
}

HubCall ApTracker_Call() {
    constexpr HubRace RaceOfMode[] = {HubRace::Trophy, HubRace::Token, HubRace::Relic};  // index: TrackMode
    const ApTrackerDestination& d = g_trackerDestination;
    const bool isHere = d.place.hub == Adventure_CurrentHubIndex() && (d.state == TrackerStage::Started || d.state == TrackerStage::OnHub);
    // A mode of -1 becomes 4294967295 as u32, fails the range test and gives `HubRace::None`. The
    // first field stays false during Started, when the pad may not start the race yet.
    return isHere ? HubCall{d.state == TrackerStage::OnHub, d.place.pad, u32(d.mode) < std::size(RaceOfMode) ? RaceOfMode[d.mode] : HubRace::None} : HubCall{};
}

bool ApTracker_AnswerCall(CallAnswer answer) {
    if (answer != CallAnswer::Taken) {
        drop(answer == CallAnswer::PadShut ? TrackerDrop::PadRefused : TrackerDrop::NotOffered);
        return false;
    }
    // The copy is needed because `ApTracker_OnPadTaken` may clear the global. With a mode, the
    // menu is answered in the same call, so the stage OnPad doesn't last until the next pump; a
    // gate closed by now gives false.
    const ApTrackerDestination taken = g_trackerDestination;
    leavePlace();
    ApTracker_OnPadTaken();
    return taken.mode < 0 || ApTracker_AnswerPadMenu(taken.place.pad, taken.place.dest) >= 0;
}

// ---- trips of the travel menu

namespace {
void endTrip(const char* why) {
    ApLog_Print("[AP TRAVEL] %s: hub=%d\n", why, g_hubTrip.hub);
    g_hubTrip = {};
}
// Also withdraws the requested hub, so that a later spawn in that level isn't taken for the end of
// this trip.
void dropTrip(const char* why) {
    requestedTripHub = -1;
    endTrip(why);
}

bool hasKeysFor(const ApHubAccess& access, i32 hub) { return isHub(hub) && access.keys >= Hubs[std::size_t(hub)].keysForTravel; }
}  // namespace

void ApTravel_PumpHubTrip(const HubTravelFrame& frame) {
    constexpr i32 MostUnplaced = 90;
    ApHubTrip& trip = g_hubTrip;
    // Both flags are taken out before the test for an active trip, so an old one can't end a later
    // trip.
    const bool arrived = std::exchange(trip.arrived, false), entryKept = std::exchange(trip.entryKept, false);
    if (!trip.active) return;
    if (arrived) return endTrip("arrived");
    if (entryKept) return dropTrip("the boss scene or door spawn kept its entry");
    if (!frame.access.seedLoaded) return dropTrip("dropped (seed ended)");
    if (++trip.totalFrames > MostFrames) return dropTrip("dropped (timeout)");
    if (!hasKeysFor(frame.access, trip.hub)) return dropTrip("dropped (gate closed)");
    if (!frame.ready) return;
    // The hub is requested even if the player is already there, because the trip ends at a spawn.
    // `requestedTripHub` is set along with the load, since the spawn code recognises the trip by
    // it.
    if (!trip.loadRequested) {
        requestedTripHub = trip.hub;
        trip.loadRequested = true;
        requestHub(trip.hub);
        ApLog_Print("[AP TRAVEL] requests the hub: hub=%d\n", trip.hub);
    } else if (frame.hub == trip.hub && ++trip.settleFrames > MostUnplaced) {
        dropTrip("dropped (no save screen spawn)");
    }
}

bool ApTravel_StartFromMenu(const HubTravelFrame& frame, i32 row) {
    const bool idle = !g_hubTrip.active && g_trackerDestination.state == TrackerStage::Idle;
    // `row` is a menu row, not a hub: it is range-checked first, then translated by
    // `HubTravelRowOrder`.
    if (!isHub(row) || !frame.access.seedLoaded || !idle || !hasKeysFor(frame.access, HubTravelRowOrder[std::size_t(row)])) return false;
    g_hubTrip = {};
    g_hubTrip.active = true;
    g_hubTrip.hub = HubTravelRowOrder[std::size_t(row)];
    ApLog_Print("[AP TRAVEL] begins: hub=%d\n", g_hubTrip.hub);
    return true;
}

// ---- where a trip ends, and this file's `ApFeature`

namespace {
const InstanceDef* saveObjectOf(const LevelHeader& level) {
    const InstanceDef* const all = Level_Part(&level, level.instances, level.instanceCount);
    // Instances whose model can't be resolved are skipped, and the first save object wins.
    for (u32 i = 0; all && i < level.instanceCount; ++i)
        if (const ModelRecord* const model = Level_Part(&level, all[i].model); model && model->id == Model::SaveObject) return &all[i];
    return nullptr;
}

// A fixed place in the last hub, used instead of the one in front of the save point. False: the fixed place has no ground.
bool placeInLastHub(HubLanding& out) {
    constexpr SVec3 Place = {4400, 896, -20650};
    constexpr i16 Above = 768;
    // The search for ground starts 768 above the place, at y = 1664. The landing is `Place`
    // itself, not the ground that was found.
    SVec3 ground = {Place.x, i16(Place.y + Above), Place.z};
    if (!Coll_FindGroundBelow(ground)) return false;
    out = {Place, 0};
    return true;
}

// Angles have 4096 steps per turn, and 4096 also stands for 1.0 in sine and cosine. With a save
// angle of 0 the sine is 0 and the cosine 4096, so the landing is 1024 further along z and the
// angle (0 - 2048) & 4095 = 2048, opposite to the save point's.
void placeBefore(const InstanceDef& save, HubLanding& out) {
    constexpr i32 Before = 1024, One = 4096, HalfTurn = 2048;
    constexpr i16 Above = 128;
    const auto [sine, cosine] = Math_SinCos(save.angles.y);
    const SVec3& at = save.position;
    out = {{i16(at.x + sine * Before / One), i16(at.y + Above), i16(at.z + cosine * Before / One)}, (save.angles.y - HalfTurn) & (One - 1)};
}

bool isTripTo(i32 level) { return isHub(requestedTripHub) && Hubs[std::size_t(requestedTripHub)].level == level; }

void pump(GameState& game) {
    const HubTravelFrame frame = HubTravel_Frame(game);
    ApTracker_PumpDestination(frame);
    ApTravel_PumpHubTrip(frame);
}

// A waiting trip or destination must not continue in another adventure.
void leave(GameState&) {
    if (Adventure_CurrentHubIndex() >= 0) return;
    // A journey whose load is already requested goes on, and the pump judges it.
    if (g_trackerDestination.loadPending) drop(TrackerDrop::LeftHub);
    if (g_hubTrip.active && !g_hubTrip.loadRequested) dropTrip("dropped (left the hub)");
}
}  // namespace

extern const ApFeature ApHubTravel{.frame = pump, .raceLeft = leave};

bool ApTravel_PlaceAtSaveScreen(i32 level, HubLanding& out) {
    if (!isTripTo(level) || !Game().level) return false;
    // Taken out before the remaining tests, so a failure isn't tried again at the next spawn. The
    // trip itself stays active then, and the pump drops it.
    const i32 hub = std::exchange(requestedTripHub, -1);
    if (!hasKeysFor(ApHub_Access(), hub)) {
        ApLog_Print("[AP TRAVEL] the Keys went away during the load; the kart keeps its normal spawn\n");
        return false;
    }
    const InstanceDef* const save = saveObjectOf(*Game().level);
    if (!save) {
        ApLog_Print("[AP TRAVEL] WARNING: the destination hub has no save object; the kart keeps its normal spawn\n");
        return false;
    }
    // The last hub tries its fixed place first and falls back to the save point if there is no
    // ground.
    if (level != Hubs.back().level || !placeInLastHub(out)) placeBefore(*save, out);
    const SVec3 &from = save->position, &to = out.position;
    ApLog_Print("[AP TRAVEL] spawn: hub=%d save=(%d,%d,%d) landing=(%d,%d,%d)\n", hub, from.x, from.y, from.z, to.x, to.y, to.z);
    g_hubTrip.arrived = true;
    return true;
}

// Only marks the trip; the next pump logs it and ends it.
void ApTravel_KeepEntry(i32 level) {
    if (!isTripTo(level)) return;
    requestedTripHub = -1;
    g_hubTrip.entryKept = true;
    ApLog_Print("[AP TRAVEL] the birth kept its door or boss-scene spawn; the trip ends at the normal spawn\n");
}
