// Limits for the data that a room may send: several times what the largest honest room needs, but harmless for this computer. Data beyond a limit is cut or
// dropped. So that such amounts don't delay a frame, the connection's thread parses the packets, and WS::poll hands them to the game one after another until
// the frame's time is over. What the game needs for each element of a long list, or in each frame, should be a direct look-up, not a search or a sum.
#pragma once
#include <cstddef>

namespace RoomBounds {
inline constexpr std::size_t Games = 1024, Players = 1 << 15;
inline constexpr std::size_t Locations = 1 << 14, Items = 1 << 16;  // for one slot
inline constexpr std::size_t Names = 64 << 20;          // bytes for the names of all games together; the same limit applies to the memory and to the files
inline constexpr std::size_t Name = 300, Reason = 500;  // bytes: Name for every name, Reason for the text of a refusal or an error
inline constexpr std::size_t Text = 1000;               // bytes for each text of a message or death
inline constexpr std::size_t MessageParts = 256;        // parts of one message, such as a name or the words between two names
inline constexpr std::size_t Packets = 1 << 16;         // packets in one WebSocket message
inline constexpr std::size_t Parts = 4096;              // elements of one answer of the room's storage, and of lists without a limit of their own
}  // namespace RoomBounds
