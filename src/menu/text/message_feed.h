// Shows the messages of the multiworld (ap/runtime/ap_feed.h): the newest line at the bottom, older ones above it.
#pragma once
#include "core/types.h"

enum class FeedPlace { Race, Menu, LowMenu };  // Menu: short lines that are cut; the others scroll
void MessageFeed_Draw(i32 y, FeedPlace place);
