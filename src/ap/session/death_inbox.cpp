/*
 * Passes deaths between this player and the others in the room, as bounces that carry the
 * DeathLink tag. Incoming ones are checked and queued in `g_session.deaths`, from which the game
 * pops them one at a time, while outgoing ones go straight to the server. Declaring the tag to the
 * server is a separate step from both.
 */
#include "ap/session/death_inbox.h"
#include "ap/session/session.h"
#include "core/json_bounded.h"
#include "core/log.h"
#include "core/utf8.h"
#include <algorithm>
#include <ctime>
#include <nlohmann/json.hpp>

using json = nlohmann::json;

namespace {

constexpr std::size_t LongestCause = 127, LongestSource = 63;  // bytes; longer texts are cut
constexpr const char* Tag = "DeathLink";

bool isDeath(const json& bounce) {
    // Both keys are looked up first, because `[]` on a const json object must not be given a
    // missing key.
    if (!bounce.is_object() || !bounce.contains("tags") || !bounce.contains("data")) return false;
    const json& tags = bounce["tags"];
    return tags.is_array() && std::find(tags.begin(), tags.end(), Tag) != tags.end() && bounce["data"].is_object();
}

bool declare(const char* label, const APClient::Texts& tags) {
    return Session_Send(label, [&] { return g_session.line.client->ConnectUpdate(false, 0, true, tags); });
}

}  // namespace

void DeathInbox::take(const json& bounce) {
    if (ApSession_IsSoloJobActive() || !isDeath(bounce)) return;
    const json& data = bounce["data"];
    const std::string source = Json_Text(data, "source"), cause = Json_Text(data, "cause");
    // Compared before the text is cut, so that a long name still matches. A death without a source
    // is accepted.
    if (!source.empty() && source == ApSession_GetSlotName()) return;  // the room also sends this player's own deaths back

    // With 11 deaths waiting, a twelfth pushes out the oldest: the queue stays at 11 and `dropped`
    // grows by one.
    if (waiting.size() == MostKept) {
        waiting.pop_front();
        ++dropped;
        ApLog_Print("[AP NET] deathlink inbox full: oldest undrained death discarded\n");
    }
    waiting.push_back({std::string(Utf8_Cut(cause, LongestCause)), std::string(Utf8_Cut(source, LongestSource))});
    ApLog_Print("[AP NET] deathlink received from '%s': %s\n", waiting.back().source.c_str(), waiting.back().cause.c_str());
}

std::optional<ReceivedDeath> ApSession_PopDeathLink() {
    std::deque<ReceivedDeath>& waiting = g_session.deaths.waiting;
    if (waiting.empty()) return {};
    ReceivedDeath oldest = std::move(waiting.front());
    waiting.pop_front();
    return oldest;
}

u32 ApSession_TakeDeathLinkDropCount() { return std::exchange(g_session.deaths.dropped, 0); }

void deathlink_send(const std::string& cause) {
    if (!g_session.line.admitted || ApSession_IsSoloJobActive()) return;
    const std::string& name = ApSession_GetSlotName();
    // An empty cause gives, for a slot named "Kart1", the text "Kart1 wiped out".
    const std::string text = name + " " + (cause.empty() ? "wiped out" : cause);
    const json death{{"time", double(std::time(nullptr))}, {"source", name}, {"cause", text}};
    if (Session_Send("deathlink_send", [&] { return g_session.line.client->Bounce(death, {}, {}, {Tag}); }))
        ApLog_Print("[AP NET] deathlink sent: %s\n", text.c_str());
}

void deathlink_enable() {
    if (!g_session.line.client || ApSession_IsSoloJobActive()) return;
    // The new list of tags replaces the old one, so "AP" has to be named again.
    if (declare("deathlink_enable", {"AP", Tag})) ApLog_Print("[AP NET] DeathLink tag enabled\n");
}

void deathlink_disable() {
    if (!g_session.line.client) return;
    if (declare("deathlink_disable", {"AP"})) ApLog_Print("[AP NET] DeathLink tag disabled\n");
}
