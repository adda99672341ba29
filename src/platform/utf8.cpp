#include "platform/utf8.h"

#include "core/types.h"

struct LeadByte {
    u8 first, last;            // lowest and highest first byte of the characters in this row
    u8 secondLow, secondHigh;  // range of the second byte; the third and fourth are always 0x80-0xBF
    u8 length;
};
static constexpr LeadByte s_leadBytes[] = {
    {0x00, 0x7F, 0x00, 0x00, 1}, {0xC2, 0xDF, 0x80, 0xBF, 2}, {0xE0, 0xE0, 0xA0, 0xBF, 3}, {0xE1, 0xEC, 0x80, 0xBF, 3}, {0xED, 0xED, 0x80, 0x9F, 3},
    {0xEE, 0xEF, 0x80, 0xBF, 3}, {0xF0, 0xF0, 0x90, 0xBF, 4}, {0xF1, 0xF3, 0x80, 0xBF, 4}, {0xF4, 0xF4, 0x80, 0x8F, 4},
};

static std::size_t lengthAtStart(std::string_view text) {  // number of bytes of the first character; 0 if that character is invalid
    const auto byte = [&](std::size_t i) { return static_cast<u8>(text[i]); };
    for (const LeadByte& lead : s_leadBytes) {
        if (byte(0) < lead.first || byte(0) > lead.last) continue;
        if (text.size() < lead.length) return 0;
        if (lead.length > 1 && (byte(1) < lead.secondLow || byte(1) > lead.secondHigh)) return 0;
        for (std::size_t i = 2; i < lead.length; ++i)
            if ((byte(i) & 0xC0) != 0x80) return 0;
        return lead.length;
    }
    return 0;
}

bool Utf8_IsValid(std::string_view text) {
    while (!text.empty()) {
        const std::size_t length = lengthAtStart(text);
        if (!length) return false;
        text.remove_prefix(length);
    }
    return true;
}

std::string_view Utf8_Cut(std::string_view text, std::size_t most) {
    if (text.size() <= most) return text;
    while (most > 0 && (static_cast<u8>(text[most]) & 0xC0) == 0x80) --most;
    return text.substr(0, most);
}
