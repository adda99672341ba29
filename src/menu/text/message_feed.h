// Shows the messages of the multiworld.
#pragma once
#include "core/types.h"

enum class FeedPlace { Race, Menu, LowMenu };  // Menu: long lines are cut, not scrolled
void MessageFeed_Draw(i32 y, FeedPlace place);
