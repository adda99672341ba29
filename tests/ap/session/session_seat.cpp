/*
 * Gives each session test a room with two players and replaces the functions in `g_seedPlan` with
 * ones that read and write `g_testPlan`, so a test controls the fate of a seed by setting fields
 * there. The header's `realPlan` copies the real functions before the constructor's body runs, and
 * the destructor puts them back. `joined` adds a seat to those that `until` polls, then polls
 * until its slot is connected.
 */
#include "tests/ap/session/session_seat.h"
#include "ap/contract/seed_state.h"
#include "core/log.h"
#include "tests/ap/session/fast_clock.h"

TestPlan g_testPlan;
struct SetAsideSeed {};
// Handed out below through a shared pointer whose deleter does nothing, since a static object must
// not be deleted.
static SetAsideSeed g_isSetAside;

Seat::Seat() { m_session.line.packages = std::make_shared<RefusalDataPackageStore>("names"); }

void Seat::join(const std::string& address, const std::string& slotName, const std::string& password) {
    play([&] {
        ApSession_Reconnect(address, slotName, password);
        // Inside `play` this seat's session is in `g_session`, not in `m_session`. The clock is
        // set after `ApSession_Reconnect`, on the client that the session has by then.
        if (g_session.line.client) g_session.line.client->clock = FastClock;
    });
}

SessionRoom::SessionRoom() {
    ApLog_Close();  // closes the log of earlier tests, so that this test's log begins in its own folder
    g_testPlan = {};
    g_seedPlan = {
        [](const nlohmann::json&) { return std::make_shared<SeedReading>(); },
        [](const std::shared_ptr<SeedReading>& seed) { g_testPlan.refusal = seed ? g_testPlan.rejection : ""; },
        [] { return !g_testPlan.refusal.empty(); },
        [] { return g_testPlan.isActive; },
        [] { return g_testPlan.isActive && g_testPlan.refusal.empty(); },
        [] { return g_testPlan.refusal; },
        [](const std::string& reason) { g_testPlan.refusal = reason; },
        [](const std::string&, i32, i32, std::span<const i64>) {
            if (!g_testPlan.isBound) g_testPlan.refusal = "room locations differ from content plan";
            return g_testPlan.isBound;
        },
        [] { return g_testPlan.rules; },
        [] { return std::shared_ptr<SetAsideSeed>(&g_isSetAside, [](SetAsideSeed*) {}); },
        [](const std::shared_ptr<SetAsideSeed>&) { g_testPlan.refusal.clear(); },
    };
    room.slots = {{1, "ann"}, {2, "ben"}};
    for (i64 location = 101; location <= 108; ++location) {
        room.slots[0].missing.insert(location);
        // Location 101 holds item 1001, which the package below names "Blue Fire".
        room.placed[location] = {location + 900, location, 1};
    }
    room.placed[101].player = 2;
    const nlohmann::json names{{"checksum", "sum"}, {"item_name_to_id", {{"Blue Fire", 1001}}}, {"location_name_to_id", {{"First lap", 101}}}};
    const nlohmann::json none{{"checksum", "sum"}, {"item_name_to_id", nlohmann::json::object()}, {"location_name_to_id", nlohmann::json::object()}};
    room.packages = {{"Archipelago", none}, {"Velocity Edge Karts", names}};
}

SessionRoom::~SessionRoom() {
    g_seedPlan = realPlan;
    // Members are destroyed after this body, so the log is closed while `folder` still exists.
    ApLog_Close();
}

bool SessionRoom::joined(Seat& seat, const ScriptedServer& server, const std::string& slotName) {
    // Only a pointer is kept, so a seat that ends before the test does must be removed from
    // `seats` before the next `until`.
    seats.push_back(&seat);
    seat.join(server.address(), slotName);
    return until([&] { return seat.play(ApSession_IsSlotConnected); });
}

bool SessionRoom::isChecked(i64 location) {
    const std::lock_guard guard(room.lock);
    return room.slot(1).checked.contains(location);
}
