// How much a room may say in sum: several times what the largest honest one needs, and still little for this computer. What goes beyond is left out.
// Two rules go with these numbers. Code that walks a list from a room on the game's thread takes a share of the list in each frame: the connection's thread
// reads what a packet says, and WS::poll hands out one packet after the other until the frame's time is over. And what is asked for each element of such a
// list, or in each frame, is looked up, never searched or added up.
#pragma once
#include <cstddef>

namespace RoomBounds {
inline constexpr std::size_t Games = 1024, Players = 1 << 15;
inline constexpr std::size_t Locations = 1 << 14, Items = 1 << 16;  // of one slot
inline constexpr std::size_t Names = 256 << 20;                     // bytes of memory, those of all games together
inline constexpr std::size_t Name = 300, Reason = 500;              // bytes of text: of an item, a place, a player; why a slot was refused
inline constexpr std::size_t MessageParts = 256;                    // of one message to the players
inline constexpr std::size_t Parts = 4096;                          // of one answer of the storage, and of any other list
}  // namespace RoomBounds
