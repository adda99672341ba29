// Small gifts of the multiworld: a Turbo once in each race, boost for the reserves, and two items that reveal hidden rewards.
#pragma once

bool ApSpoiler_PadPreviewsShown();  // false: the item that reveals the rewards of pads has not been received yet
bool ApSpoiler_BoxColoursShown();   // false: the item that reveals the colours of item boxes has not been received yet
