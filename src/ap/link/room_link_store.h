// Hands a room link from one copy of the program to another by a file.
#pragma once
#include "ap/link/launch.h"
#include "core/store_dir.h"

struct RoomLinkRequest {
    LaunchRequest request;
    u64 token;      // differs between requests; stored, but not compared with anything at present
    i64 createdMs;  // milliseconds since 1970
};
static_assert(sizeof(RoomLinkRequest) == 272);

std::string RoomLinkFile_Format(const RoomLinkRequest& link);
bool RoomLinkFile_Parse(std::string_view text, RoomLinkRequest& out);

enum class LinkStoreStatus { Ok, Handed, Replaced, AlreadyWaiting, Received, NoneWaiting, Busy, Expired, Unreadable, Invalid, Locked, WriteFailed };
const char* RoomLinkStore_StatusText(LinkStoreStatus status);
LinkStoreStatus LinkStore_PutRequest(StoreDir& store, const RoomLinkRequest& link, i64 nowMs);
LinkStoreStatus LinkStore_TakeRequest(StoreDir& store, RoomLinkRequest& out, i64 nowMs);

inline constexpr i64 RoomLinkLifeMs = 900'000;
bool RoomLink_IsUsable(const RoomLinkRequest& link, i64 nowMs);  // false if the link is too old, or dated more than 5 s in the future
