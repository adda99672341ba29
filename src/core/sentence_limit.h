// Limits log messages that others can cause again and again.
#pragma once
#include "core/types.h"
#include <optional>
#include <string_view>

// sentence: what messages of one kind share, such as their format. No result: drop the message. Otherwise the number of messages dropped before.
std::optional<u32> Sentence_Pass(std::string_view sentence);
