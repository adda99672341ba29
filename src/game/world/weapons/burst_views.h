// A camera inside the explosion of a missile, bomb or thrown shield shows no other such explosion. The picture flashes as the explosion begins.
#pragma once

void Burst_UpdateViews();  // call once a frame, after the threads of the explosions have run
