// Shows the messages of the multiworld (ap/runtime/ap_feed.h): the newest line at the bottom, older ones above it.
#pragma once
#include "core/types.h"

enum class FeedPlace { Race, Menu, LowMenu };  // Menu: long lines are cut; at the other places they scroll
void MessageFeed_Draw(i32 y, FeedPlace place);
