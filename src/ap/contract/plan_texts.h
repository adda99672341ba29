// Checks texts in a seed's plan, such as digests, versions, numbers and titles. Lengths count bytes.
#pragma once
#include "ap/contract/plan_json.h"
#include <map>
#include <set>

bool ContentPlan_IsLowerHex(std::string_view text, std::size_t length);  // 0-9 and a-f only
bool ContentPlan_IsDigest(const Json& value);                            // a text of 64 lower-case hex digits
bool ContentPlan_IsTrackKey(std::string_view text);                      // "corvel-point": lower case, digits and single hyphens between them
bool ContentPlan_IsRevisionText(std::string_view text);                  // "1.2.0-rc1": begins with a letter or digit
bool ContentPlan_IsRoomTitle(std::string_view text);                     // up to 105 bytes, without brackets and without spaces at its ends
// All characters must lie between the lowest allowed one and '~'. The text must begin with the prefix and be longer than the prefix.
bool ContentPlan_IsPrintableText(const Json& value, std::size_t longest, std::string_view prefix, char lowest);

// Numbers that are written as texts in a record: decimal, without leading zeros. `out` stays as it is when the result is false.
bool ContentPlan_ParseKeyNumber(std::string_view text, i32 lowest, i32 highest, i32& out);
bool ContentPlan_ParsePositiveDecimal(std::string_view text, i32& out);

// Titles of custom tracks in the names of checks. No two tracks may have the same title; upper and lower case make no difference.
struct RoomTitles {
    std::set<std::string> reserved;  // lower-case titles that only the disc's tracks, Malgrim Vortex and well-known custom tracks ("named_block") may have
    std::map<std::string, std::string> owners;  // lower-case title to its track
};
void ContentPlan_ClaimRoomTitle(RoomTitles& titles, std::string_view title, std::string_view owner);
