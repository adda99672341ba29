#include "core/utf8.h"

#include "core/types.h"

#include <cstdlib>
#include <memory>
#include <utf8proc.h>

static constexpr std::size_t MostTitleBytes = 640, MostTitleCharacters = 160;

static const utf8proc_uint8_t* bytesOf(std::string_view text) { return reinterpret_cast<const utf8proc_uint8_t*>(text.data()); }

static bool convert(std::string_view text, int options, std::string& out) {
    utf8proc_uint8_t* converted = nullptr;
    const utf8proc_ssize_t size = utf8proc_map(bytesOf(text), static_cast<utf8proc_ssize_t>(text.size()), &converted, static_cast<utf8proc_option_t>(options));
    const std::unique_ptr<utf8proc_uint8_t, decltype(&std::free)> owner(converted, std::free);
    if (size < 0) return false;
    out.assign(reinterpret_cast<const char*>(converted), static_cast<std::size_t>(size));
    return true;
}

static bool isTitleCharacter(utf8proc_int32_t character) {
    switch (utf8proc_category(character)) {
    case UTF8PROC_CATEGORY_CN:
    case UTF8PROC_CATEGORY_CC:
    case UTF8PROC_CATEGORY_CF:
    case UTF8PROC_CATEGORY_CS:
    case UTF8PROC_CATEGORY_CO: return false;
    default: return true;
    }
}

static bool isEdgeSpace(utf8proc_int32_t character) {
    const utf8proc_property_t& property = *utf8proc_get_property(character);
    return property.category == UTF8PROC_CATEGORY_ZS || property.bidi_class == UTF8PROC_BIDI_CLASS_B || property.bidi_class == UTF8PROC_BIDI_CLASS_S ||
           property.bidi_class == UTF8PROC_BIDI_CLASS_WS;
}

bool Utf8_IsNormalizedTitle(std::string_view text) {
    if (text.empty() || text.size() > MostTitleBytes) return false;
    utf8proc_int32_t character = 0;
    std::size_t count = 0;
    for (std::string_view rest = text; !rest.empty(); ++count) {
        const utf8proc_ssize_t size = utf8proc_iterate(bytesOf(rest), static_cast<utf8proc_ssize_t>(rest.size()), &character);
        if (size < 1 || !isTitleCharacter(character) || (count == 0 && isEdgeSpace(character))) return false;
        rest.remove_prefix(static_cast<std::size_t>(size));
    }
    std::string composed;
    return count <= MostTitleCharacters && !isEdgeSpace(character) && convert(text, UTF8PROC_STABLE | UTF8PROC_COMPOSE, composed) && composed == text;
}

std::string Utf8_FoldToAscii(std::string_view text) {
    std::string folded;
    if (!convert(text, UTF8PROC_STABLE | UTF8PROC_DECOMPOSE | UTF8PROC_COMPAT, folded)) return {};
    std::erase_if(folded, [](char c) { return static_cast<unsigned char>(c) >= 0x80; });
    return folded;
}
