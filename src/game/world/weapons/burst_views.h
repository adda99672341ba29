// A camera inside the explosion of a missile, bomb or thrown shield shows no other explosion of this kind, and its picture flashes.
#pragma once

void Burst_UpdateViews();  // call once a frame, after the threads of the explosions have run
