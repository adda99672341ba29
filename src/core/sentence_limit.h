// Limits messages that others can cause again and again: after thousands of one kind only a few a second pass.
#pragma once
#include "core/types.h"
#include <optional>
#include <string_view>

// None: drop the message. Otherwise the number of dropped ones of its kind since the last that passed. For any thread.
std::optional<u32> Sentence_Pass(std::string_view sentence);
