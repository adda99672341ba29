// Limits for the data that a room may send: more than honest rooms need, but harmless for this computer. Data beyond a limit is cut or dropped. Lists may be as
// long as these limits, so code that runs in each frame, or for each element of a long list, should use direct look-ups, not searches or sums.
#pragma once
#include <cstddef>

namespace RoomBounds {
inline constexpr std::size_t Games = 1024, Players = 1 << 15;
// Locations: most entries in a list of checked or missing locations; Items: most items that one slot may receive
inline constexpr std::size_t Locations = 1 << 14, Items = 1 << 16;
inline constexpr std::size_t Names = 64 << 20;  // bytes for the names of all games together in memory; also used for the limits of their files
// bytes: Name for the names of players, games, items and locations; Reason for each reason of a refusal and for the text of an error
inline constexpr std::size_t Name = 300, Reason = 500;
inline constexpr std::size_t Text = 1000;         // bytes for the text of each part of a message, and for each text of a death
inline constexpr std::size_t MessageParts = 256;  // parts of one message, such as a name or the words between two names
inline constexpr std::size_t Packets = 1 << 16;   // packets in one WebSocket message
inline constexpr std::size_t Parts = 4096;        // keys in one answer of the room's storage, and entries of lists without a limit of their own
}  // namespace RoomBounds
