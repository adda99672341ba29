// A camera inside the explosion of a missile, bomb or thrown shield shows no other explosion of this kind, and its picture flashes.
#pragma once

void Burst_UpdateViews();  // once a frame
