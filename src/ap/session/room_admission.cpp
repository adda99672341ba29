#include "ap/session/room_admission.h"
#include "ap/session/ap_storage_operation.h"
#include "ap/session/room_bounds.h"
#include "ap/session/seed_plan.h"
#include "ap/session/session.h"
#include "ap/session/slot_data_text.h"
#include "core/log.h"
#include "core/utf8.h"
#include <algorithm>
#include <chrono>
#include <random>

using json = nlohmann::json;

namespace {

constexpr APClient::NetworkVersion ProtocolVersion{0, 6, 7};
constexpr int AllItems = 7;  // bits of items_handling: items from other worlds, items from this world, starting items
constexpr int NoHint = 0;    // create_as_hint of a scout request: makes no hints
constexpr int FirstGuest = 8;
constexpr const char* GuestNames[] = {"Dapperton", "Grand Ogu", "Loony Lope", "Scaly Sal", "Tickard", "Pip Flipper", "Fake Dax", "Zyrox"};

SessionLine& line() { return g_session.line; }

// An APClient can't be destroyed inside its own handler, so `ApSession_Poll` does that later.
void refuse(const std::string& reason, const std::string& text) {
    line().admitted = false;
    line().refused = line().endsRefused = true;
    g_session.flags.doorBarrier = false;
    g_session.items.clear();
    Session_ForgetRecords();
    line().status = ApStatus::Failed;
    line().statusText = text;
    ApLog_Print("[AP NET] seed REFUSED (%s); no door storage, held checks or scouts sent; session will not be admitted\n", reason.c_str());
}

// Called if the played room was made again and this program can't play the new one. The old seed stays loaded, as with a lost connection.
void lockOut(const std::string& reason, const std::string& text) {
    line().client->refuseSlot();
    line().lockedOut = true;
    line().status = ApStatus::Failed;
    line().statusText = text;
    ApLog_Print("[AP NET] the room was made anew and can't be played (%s); the seed that is played stays\n", reason.c_str());
}

struct Refusal {
    std::string reason, text;  // reason: for the log; text: for the player
};

Refusal refusalForPlan(const json& slotData) {
    const std::string& checksum = line().packages->checksum();
    const std::string reason = g_seedPlan.refusalText(), text = SlotData_MismatchText(slotData, checksum) + " Reason: " + reason;
    ApLog_Print("%s", SlotData_DescribeMetadata(slotData, checksum).c_str());
    ApLog_Print("[AP NET] %s\n", text.c_str());
    return {reason, text};
}

// Keys may unlock a guest (character 8 to 15) only if none of the races that unlock the guest is in the room. Returns an error text if the seed breaks this
// rule, otherwise an empty text.
std::string wrongFallback(const SeedRules& rules, const std::vector<i64>& locations) {
    for (std::size_t i = 0; i < rules.guests.size(); ++i) {
        const SeedRules::Guest& guest = rules.guests[i];
        const auto isInRoom = [&](i64 win) { return std::binary_search(locations.begin(), locations.end(), win); };
        if (guest.fallbackKeys > 0 && std::any_of(guest.wins.begin(), guest.wins.end(), isInRoom))
            return "unlock_triggers[" + std::to_string(FirstGuest + i) + "].fallback_keys is set, but one of that guest's unlock wins exists in this room";
    }
    return {};
}

// Applies the seed. Returns the reason if this program can't play the seed, otherwise nothing.
std::optional<Refusal> findRefusal(const json& slotData, const std::shared_ptr<SeedReading>& seed, const std::vector<i64>& locations) {
    const APClient& client = *line().client;
    g_seedPlan.apply(seed);
    if (!g_seedPlan.isRejected() && !g_seedPlan.isActive()) {
        if (!SlotData_IsModernWorld(slotData)) {
            const char* const tooOld = "This room was made with v0.2.x. Play it on the v0.2.4 client.";
            g_seedPlan.refuse(tooOld);
            return Refusal{tooOld, tooOld};
        }
        g_seedPlan.refuse("content_plan record is missing");
    }
    if (g_seedPlan.isRejected() || !g_seedPlan.bindRoom(client.seedName(), client.team(), client.slot(), locations)) return refusalForPlan(slotData);
    const std::string wrong = wrongFallback(g_seedPlan.rules(), locations);
    if (wrong.empty()) return {};
    g_seedPlan.refuse(wrong);
    return Refusal{wrong, wrong};
}

std::vector<i64> allLocations(const APClient& client) {  // ascending, because the locations are searched later
    std::vector<i64> all;
    std::set_union(client.checkedLocations().begin(), client.checkedLocations().end(), client.missingLocations().begin(), client.missingLocations().end(),
                   std::back_inserter(all));
    return all;
}

void enter(const RoomAdmission::Room& room) {
    LocationChecks& checks = g_session.checks;
    const bool isHostedHere = ApSession_IsSoloJobActive() || !checks.soloJournal.empty();
    checks.enterRoom(room.seed, line().client->slotName(), room.team, room.slot, !isHostedHere);
    line().client->setChecksAwaitServer(!checks.pending.room.empty());
    line().refused = false;
    line().admitted = line().keepsTrying = true;
    line().failedAttempts = 0;
    line().status = ApStatus::Connected;
    line().statusText.clear();
    if (g_session.admission.last != room) g_session.messages.clear();
    g_session.admission.last = room;
    g_session.items.clear();
    g_session.flags.doorBarrier = true;
}

void tellFallbacks() {
    const SeedRules rules = g_seedPlan.rules();
    for (std::size_t i = 0; i < rules.guests.size(); ++i) {
        const int keys = rules.guests[i].fallbackKeys;
        if (keys > 0) ApLog_Print("[AP HIT] fallback: %s joins races at %d Key%s (no unlock race in this seed)\n", GuestNames[i], keys, keys == 1 ? "" : "s");
    }
}

// A room can be made again with the same seed and slots. So a slot's first client stores a number in the room, the feed token, by which all clients recognise
// the room.
void askFeedToken(const RoomAdmission::Room& room) {
    u64 proposal = u64(std::chrono::system_clock::now().time_since_epoch() / std::chrono::nanoseconds(1));
    try {
        std::random_device random;
        proposal ^= u64(random()) << 32 | random();
    } catch (const std::exception&) {}  // without random numbers the time alone makes the proposal unique enough
    RoomAdmission& own = g_session.admission;
    own.feedKey = "vek_feed_room_v1:" + std::to_string(room.team) + "_" + std::to_string(room.slot);
    own.feedToken.reset();
    proposal = std::max<u64>(proposal, 1);
    g_session.checks.proposedTokens.insert(proposal);
    line().client->Set(own.feedKey, proposal, false, {}, json::object());
    const auto take = [proposal](const json& value, const json*) {
        std::set<u64>& proposed = g_session.checks.proposedTokens;
        if (value.is_number_unsigned() && proposed.erase(value.get<u64>())) g_session.admission.madeToken = value.get<u64>();
        proposed.erase(proposal);
        return g_session.admission.takeFeedToken(value);
    };
    g_session.storage.ask({{own.feedKey, take, [proposal] { return json(g_session.checks.lastToken().value_or(proposal)); }}}, false);
}

void bindRecords(const RoomAdmission::Room& room) {
    const RoomScope scope{room.address, room.seed, room.team, room.slot};
    std::vector<RoomStorage::Value>& records = g_session.admission.records;
    records.clear();
    g_session.flags.bind(scope, records);
    g_session.effects.bind(scope, records);
    g_session.quenna.bind(scope, records);
    g_session.padHints.bind(scope, records);
}

// True if the room's address now has another seed than the current one. Only the player may decide to join that seed, so the slot isn't connected.
bool isOtherSeed(const std::string& seed) {
    const std::string& played = g_session.admission.last.seed;
    const bool wasTold = std::exchange(line().otherSeed, !played.empty() && played != seed);
    if (!line().otherSeed) return false;
    line().status = ApStatus::Failed;
    line().statusText = "The room seed changed";
    if (!wasTold) ApLog_Print("[AP NET] the room has another seed now (%s); not connecting the slot\n", seed.c_str());
    return true;
}

void onRoomInfo() {
    const LocationChecks& checks = g_session.checks;
    if (!checks.soloSeed.empty() && line().client->seedName() != checks.soloSeed)
        return ApLog_WriteLine("[AP NET] solo: RoomInfo is for another seed; not connecting the slot\n");
    if (isOtherSeed(line().client->seedName())) return;
    ApLog_Print("[AP NET] RoomInfo; connecting slot '%s'\n", line().slotName.c_str());
    line().client->ConnectSlot(line().slotName, line().password, AllItems, {"AP"}, ProtocolVersion);
}

void onSlotRefused(const APClient::Texts& errors) {
    if (line().refused) return;
    line().admitted = false;
    line().status = ApStatus::Failed;
    line().statusText.clear();
    for (const std::string& error : errors)
        if (line().statusText.size() < RoomBounds::Reason) line().statusText += std::string(Utf8_Cut(error, RoomBounds::Reason)) + " ";
    ApLog_Print("[AP NET] slot refused: %s\n", line().statusText.c_str());
}

void onSlotConnected(const json& slotData, const std::shared_ptr<SeedReading>& seed) {
    if (line().refused || line().lockedOut) return;  // `ApSession_Poll` closes the connection when all handlers are done
    APClient& client = *line().client;
    LocationChecks& checks = g_session.checks;
    line().admitted = false;
    const std::vector<i64> locations = allLocations(client);
    const auto played = ApSession_IsPlayed(client.seedName(), client.slotName()) ? g_seedPlan.setAside() : nullptr;
    const std::optional<Refusal> refusal = findRefusal(slotData, seed, locations);
    if (refusal && played) {
        g_seedPlan.takeBack(played);
        return lockOut(refusal->reason, refusal->text);
    }
    checks.sent.clear();
    ++checks.generation;
    if (refusal) return refuse(refusal->reason, refusal->text);
    const RoomAdmission::Room room{client.slot(), client.team(), client.seedName(), line().serverAddress};
    enter(room);
    tellFallbacks();
    g_session.storage.startLine();
    bindRecords(room);
    askFeedToken(room);
    if (!locations.empty()) client.LocationScouts(locations, NoHint);
    ApLog_Print("[AP NET] slot connected; scouting all %zu server-declared locations\n", locations.size());
}

void onRetrieved(const json& values) {
    if (line().admitted) g_session.storage.takeAnswer(values);
}

void onSetReply(const std::string& key, const json& value, const json& before) {
    if (line().admitted) g_session.storage.takeChange(key, value, before);
}

}  // namespace

bool RoomAdmission::takeFeedToken(const json& value) {
    if (!value.is_number_unsigned()) return false;
    if (feedToken) return true;  // only the first value of a connection counts
    const bool isSame = g_session.checks.recogniseRoom(value.get<u64>());
    feedToken = g_session.memory.room;  // not `value`: another player may have overwritten the token of the same room
    if (!isSame) {
        g_session.flags.clear();
        g_session.quenna.clear();
        g_session.messages.clear();
    }
    g_session.memory.restoreProgress();
    g_session.checks.resend();
    g_session.storage.ask(std::exchange(records, {}));
    g_session.checks.resendLost();
    return true;
}

void Session_InstallAdmissionHandlers(APClient& client) {
    client.readSlotData = g_seedPlan.read;
    client.set_room_info_handler(onRoomInfo);
    client.set_slot_refused_handler(onSlotRefused);
    client.set_slot_connected_handler(onSlotConnected);
    client.set_retrieved_handler(onRetrieved);
    client.set_set_reply_handler(onSetReply);
}
