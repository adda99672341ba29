// A camera inside an explosion sees nothing but that one, and its view flashes.
#pragma once

void Burst_UpdateViews();  // once a frame
