// Items that give a Turbo, fill the reserves or reveal rewards.
#pragma once

bool ApSpoiler_PadPreviewsShown();  // false: the item that reveals the rewards of pads has not been received yet
bool ApSpoiler_BoxColoursShown();   // false: the item that reveals the colours of item boxes has not been received yet
