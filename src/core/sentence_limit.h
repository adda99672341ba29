// Sentences that others can make the program say again and again: thousands of one kind are said at once, and then a few a second.
#pragma once
#include "core/types.h"
#include <optional>
#include <string_view>

// None: too often. Else how many of its kind were left out since the last one. Any thread may ask.
std::optional<u32> Sentence_Pass(std::string_view sentence);
