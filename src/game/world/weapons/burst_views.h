// A camera inside an explosion shows no other explosion, and its picture flashes.
#pragma once

void Burst_UpdateViews();  // once a frame
