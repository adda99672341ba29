// The messages between this program and the chat program Discord.
#pragma once
#include "platform/local_socket.h"
#include "presence/rich_presence.h"

enum class PresenceOpcode : u32 { Handshake, Frame, Close, Ping, Pong };
struct PresenceFrame {
    PresenceOpcode opcode{};
    std::string text;
};
enum class PresenceRead { Frame, Nothing, Error };
PresenceRead RichPresence_ReadFrame(LocalSocket& socket, int waitMs, PresenceFrame& frame);
bool RichPresence_WriteFrame(LocalSocket& socket, PresenceOpcode opcode, const std::string& text);

std::string RichPresence_BuildHandshake(const std::string& applicationId);
std::string RichPresence_BuildSetActivity(const RichPresenceActivity* activity, int processId, u32 command);  // activity: null removes what friends see

struct PresenceEvent {
    std::string name, message;  // name: for example "READY" or "ERROR"; empty: the text has none
};
PresenceEvent RichPresence_ParseEvent(const std::string& text);
