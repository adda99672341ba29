#include "core/json_bounded.h"

#include <nlohmann/json.hpp>

static bool isDeeperThan(std::string_view text, int most) {
    int depth = 0;
    bool inString = false;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char c = text[i];
        if (c == '"')
            inString = !inString;
        else if (inString)
            i += c == '\\';
        else if (c == '[' || c == '{') {
            if (++depth > most) return true;
        } else
            depth -= c == ']' || c == '}';
    }
    return false;
}

std::optional<nlohmann::json> Json_ParseBounded(std::string_view text, std::size_t maxBytes, int maxDepth) {
    if (text.size() > maxBytes || isDeeperThan(text, maxDepth)) return std::nullopt;
    nlohmann::json value = nlohmann::json::parse(text, nullptr, false);
    if (value.is_discarded()) return std::nullopt;
    return std::optional(std::move(value));
}
