#include "menu/pages/server_field.h"

#include "core/publisher_settings.h"

static std::string beginning() { return std::string(Publisher::RoomHost) + ':'; }

// Without what the field began with, where the player has pasted a whole address behind it or typed nothing.
static std::string_view meant(std::string_view typed) {
    const std::size_t length = beginning().size();
    if (!typed.starts_with(beginning())) return typed;
    const bool isOwnAddress = typed.find(':', length) != typed.npos;
    return isOwnAddress || typed.size() == length ? typed.substr(length) : typed;
}

PageField ServerField(PageField field) {
    if (!field.text.empty()) return field;
    field.text = beginning();
    field.done = [done = std::move(field.done)](std::string_view typed) { done(meant(typed)); };
    return field;
}

std::string ServerField_Example() { return beginning() + "38281"; }
