/*
 * Makes the rows of the scan's report, keeps their number and text lengths within limits, and
 * lists the slots that can be installed.
 */
#include "tracks/import/scan_report.h"

#include "core/utf8.h"

#include <algorithm>

// Counts characters, not bytes: a byte of the form 10xxxxxx continues a UTF-8 character and isn't
// counted. "aéb" cut to 2 gives "aé", which is 3 bytes, so no character is split.
std::string Text_CutTo(std::string_view text, std::size_t characters) {
    std::string clean(text);
    if (!Utf8_IsValid(text))
        std::ranges::replace_if(
            clean, [](char c) { return u8(c) >= 0x80; }, '?');
    std::size_t end = 0;
    for (const auto isStart = [&] { return (clean[end] & 0xC0) != 0x80; }; end < clean.size(); ++end)
        if (isStart() && characters-- == 0) break;
    return clean.substr(0, end);
}

ScanCandidate ScanCandidate_MakeRefusal(i32 slot, std::string_view label, std::string_view message) {
    return {.slot = slot, .label = Text_CutTo(label, MostLabelCharacters), .message = Text_CutTo(message, MostMessageCharacters)};
}

void ScanReport_AddCandidate(ScanReport& report, ScanCandidate candidate) {
    if (report.isFull())
        ++report.dropped;
    else
        report.candidates.push_back(std::move(candidate));
}

std::set<i32> ScanReport_OfferedSlots(const ScanReport& report) {
    std::set<i32> slots;
    for (const ScanCandidate& candidate : report.candidates)
        if (candidate.isOfferable()) slots.insert(candidate.slot);
    return slots;
}
