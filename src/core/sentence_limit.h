// Limits messages that others can cause again and again: after 3000 quick messages of one kind only ten a second pass.
#pragma once
#include "core/types.h"
#include <optional>
#include <string_view>

// sentence: what all messages of one kind share, such as their format. None: the message must be dropped. Otherwise the result says how many of the same kind
// were dropped since the last one that passed.
std::optional<u32> Sentence_Pass(std::string_view sentence);
