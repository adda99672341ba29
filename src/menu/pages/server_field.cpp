#include "menu/pages/server_field.h"

#include "core/publisher_settings.h"

static std::string beginning() { return std::string(Publisher::RoomHost) + ':'; }

// Returns the address that the player means: only the new one if a whole address was pasted behind the old text, and none if the field still has only the host.
static std::string_view meant(std::string_view typed, std::string_view before) {
    const std::size_t port = before.rfind(':') + 1;
    if (!port || before.find_first_not_of("0123456789", port) != before.npos || !typed.starts_with(before)) return typed;
    const std::string_view behind = typed.substr(before.size());
    const bool isWhole = behind.find(':') != behind.npos, isUntouched = behind.empty() && before == beginning();
    return isWhole || isUntouched ? behind : typed;
}

PageField ServerField(PageField field) {
    if (field.text.empty()) field.text = beginning();
    field.done = [done = std::move(field.done), before = field.text](std::string_view typed) { done(meant(typed, before)); };
    return field;
}

std::string ServerField_Example() { return beginning() + "38281"; }
