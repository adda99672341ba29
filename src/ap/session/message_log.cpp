/*
 * Turns the room's messages, which arrive as typed parts, into single lines of text and keeps the
 * newest ones for the game to read. `add` builds a line part by part with `append`, which looks up
 * names through the client of the current connection, so that client must exist. A reader fetches
 * lines by serial number, and can tell from the generation that the log was cleared and the
 * serials begin anew. `ApSession_Say` goes the other way and sends a chat text.
 */
#include "ap/session/message_log.h"
#include "ap/session/session.h"
#include "core/text.h"
#include <algorithm>
#include <charconv>

namespace {

constexpr std::size_t LongestLine = 511, LongestChat = 200;  // bytes; a longer line is cut, a longer chat message is not sent

template <class T> std::optional<T> readNumber(const std::string& text) {
    T number{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

// Adds one part of a message to its line. False: the part should be an id but is no number, so the whole message is dropped.
bool append(std::string& line, const APClient& client, const APClient::TextNode& part) {
    if (part.type == "player_id") {
        const auto slot = readNumber<i32>(part.text);
        if (slot) line += Session_PlayerName(client, *slot);
        return slot.has_value();
    }
    const bool isItem = part.type == "item_id";
    if (!isItem && part.type != "location_id") {
        line += part.text;
        return true;
    }
    const auto id = readNumber<i64>(part.text);
    const std::string& game = client.get_player_game(part.player);
    if (id) line += isItem ? client.get_item_name(*id, game) : client.get_location_name(*id, game);
    return id.has_value();
}

bool isTalk(const std::string& type) { return type == "Chat" || type == "ServerChat" || type == "Hint"; }

}  // namespace

std::string_view Session_PlayerName(const APClient& client, i32 slot) {
    if (slot == 0) return "Server";
    const auto found = client.players().find({client.team(), slot});
    return found == client.players().end() ? "Unknown" : std::string_view(found->second.alias);
}

void MessageLog::clear() {
    kept.clear();
    count = 0;
    ++generation;
}

void MessageLog::add(const APClient::PrintJSONArgs& message) {
    std::string line;
    // Once the line is too long, further parts are not read, so a bad id among them no longer
    // drops the message.
    for (const APClient::TextNode& part : message.data)
        if (line.size() <= LongestLine && !append(line, *g_session.line.client, part)) return;
    if (line.empty()) return;
    // 508 bytes of text and three dots make 511.
    if (line.size() > LongestLine) line = std::string(Utf8_Cut(line, LongestLine - 3)) + "...";

    if (kept.size() == MostKept) kept.pop_front();
    kept.push_back({std::move(line), isTalk(message.type)});
    ++count;
}

u32 ApSession_GetMessageLogGeneration() { return g_session.messages.generation; }
u32 ApSession_GetMessageCount() { return g_session.messages.count; }

const SessionMessage* ApSession_GetMessage(u32 serial) {
    const MessageLog& log = g_session.messages;
    // Serials begin at 1. After 70 messages `kept` holds 7 to 70: for 7 the difference is 63 and
    // the index 0, while 6 gives 64 and no result. The pointer holds until the message is dropped
    // or the log is cleared.
    if (serial == 0 || serial > log.count || log.count - serial >= log.kept.size()) return nullptr;
    return &log.kept[log.kept.size() - 1 - (log.count - serial)];
}

bool ApSession_Say(const std::string& text) {
    if (!ApSession_IsSlotConnected() || text.size() > LongestChat || text.find_first_not_of(' ') == text.npos) return false;
    return Session_Send("say", [&] { return g_session.line.client->Say(text); });
}
