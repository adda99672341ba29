/*
 * Packs JSON messages into the frames that Discord's local socket uses, and unpacks them. A frame
 * is an 8-byte header, with the opcode and the length of the text, followed by the text.
 * `RichPresence_ReadFrame` gets both parts through `readAll`, which polls so that a silent partner
 * can't hold the thread past the deadline. After `Error` the position in the stream is unknown, so
 * the caller must close the connection.
 */
#include "presence/presence_frames.h"

#include "core/file_words.h"
#include "core/job.h"
#include "core/json_bounded.h"
#include "core/publisher_settings.h"

#include <algorithm>
#include <cstring>
#include <nlohmann/json.hpp>

using nlohmann::json;

namespace {
constexpr std::size_t HeaderSize = 8, LongestText = 65536;
constexpr int BodyWaitMs = 2000;

// The deadline only counts while nothing is waiting, so even with `waitMs` 0 data that is already
// there is read.
PresenceRead readAll(LocalSocket& socket, void* to, std::size_t size, int waitMs) {
    using namespace std::chrono;
    constexpr milliseconds Pause{5};
    const auto end = steady_clock::now() + milliseconds(waitMs);
    for (std::size_t done = 0; done < size;) {
        const i64 waiting = socket.waiting();
        if (waiting < 0) return PresenceRead::Error;
        if (waiting > 0) {
            // Asks for no more than has arrived, so the read needn't wait for the rest.
            const std::size_t count = socket.read(static_cast<u8*>(to) + done, std::min(size - done, std::size_t(waiting)));
            if (!count) return PresenceRead::Error;
            done += count;
        } else if (steady_clock::now() >= end) {
            return done ? PresenceRead::Error : PresenceRead::Nothing;  // Error: half a frame has come, so the start of the next one is unknown
        } else if (!Job_Sleep(Pause)) {
            return PresenceRead::Error;
        }
    }
    return PresenceRead::Frame;
}

// By default `dump` throws on invalid UTF-8; here such bytes are replaced.
std::string compact(const json& value) { return value.dump(-1, ' ', false, json::error_handler_t::replace); }

json describe(const RichPresenceActivity& activity) {
    constexpr std::size_t Shortest = 2;  // Discord refuses shorter texts
    json out = {{"assets", {{"large_image", Publisher::PresenceImage}, {"large_text", Publisher::PresenceCaption}}},
                {"buttons", json::array({{{"label", Publisher::PresenceButton}, {"url", Publisher::HomePage}}})}};
    if (activity.details.size() >= Shortest) out["details"] = activity.details;
    if (activity.state.size() >= Shortest) out["state"] = activity.state;
    if (activity.start > 0) out["timestamps"] = {{"start", activity.start}};
    return out;
}
}  // namespace

PresenceRead RichPresence_ReadFrame(LocalSocket& socket, int waitMs, PresenceFrame& frame) {
    u8 header[HeaderSize];
    if (const PresenceRead result = readAll(socket, header, sizeof header, waitMs); result != PresenceRead::Frame) return result;
    const u32 opcode = wordAt(header, 0), length = wordAt(header, 4);
    // Checked before `resize`, since a damaged length could otherwise ask for up to 4 GB.
    if (opcode > u32(PresenceOpcode::Pong) || length > LongestText) return PresenceRead::Error;
    frame.opcode = PresenceOpcode(opcode);
    frame.text.resize(length);
    if (!length) return PresenceRead::Frame;
    // The header has been taken, so the text must follow: it gets at least 2 s even if `waitMs` is
    // 300, and `Nothing` becomes `Error`.
    return readAll(socket, frame.text.data(), length, std::max(waitMs, BodyWaitMs)) == PresenceRead::Frame ? PresenceRead::Frame : PresenceRead::Error;
}

bool RichPresence_WriteFrame(LocalSocket& socket, PresenceOpcode opcode, const std::string& text) {
    std::string frame;
    // Lowest byte first: opcode 1 with a text of 300 bytes starts with 01 00 00 00 2C 01 00 00.
    for (const u32 word : {u32(opcode), u32(text.size())})
        for (int shift = 0; shift < 32; shift += 8) frame += char(word >> shift);
    frame += text;
    return socket.write(frame.data(), frame.size());
}

std::string RichPresence_BuildHandshake(const std::string& applicationId) { return compact({{"client_id", applicationId}, {"v", 1}}); }

std::string RichPresence_BuildSetActivity(const RichPresenceActivity* activity, int processId, u32 command) {
    const json shown = activity ? describe(*activity) : json(nullptr);
    return compact({{"args", {{"activity", shown}, {"pid", processId}}}, {"cmd", "SET_ACTIVITY"}, {"nonce", std::to_string(command)}});
}

// Unreadable text gives an empty name, which matches neither "READY" nor "ERROR", so the callers
// pass over it.
PresenceEvent RichPresence_ParseEvent(const std::string& text) {
    const std::optional<json> value = Json_ParseBounded(text, LongestText);
    if (!value || !value->is_object()) return {};
    const auto data = value->find("data");
    return {Json_Text(*value, "evt"), data == value->end() ? "" : Json_Text(*data, "message")};
}
