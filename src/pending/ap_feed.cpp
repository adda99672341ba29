// No message runs over the picture yet.
#include "ap/runtime/ap_feed.h"

void ApFeed_Compact() {}
