// The messages of the multiworld that run over the picture.
#pragma once

void ApFeed_Compact();  // drops those that are done
