// Limits for all data of a room together: several times what the largest honest room needs, but harmless for this computer. Data beyond a limit is left out.
// Two rules belong to these numbers. First, a list from a room is never walked in one frame on the game's thread: the connection's thread parses packets, and
// WS::poll hands them out one after another until the frame's time is over. Second, anything needed for each element of such a list, or in each frame, must be
// a direct look-up, not a search or a sum.
#pragma once
#include <cstddef>

namespace RoomBounds {
inline constexpr std::size_t Games = 1024, Players = 1 << 15;
inline constexpr std::size_t Locations = 1 << 14, Items = 1 << 16;  // of one slot
inline constexpr std::size_t Names = 256 << 20;                     // bytes of memory for the names of all games together
inline constexpr std::size_t Name = 300, Reason = 500;              // bytes: Name for items, places and players; Reason for refusals of a slot
inline constexpr std::size_t MessageParts = 256;                    // parts of one message to the players
inline constexpr std::size_t Packets = 1 << 16;                     // of one message
inline constexpr std::size_t Parts = 4096;                          // elements of one answer of the storage, and of any other list
}  // namespace RoomBounds
