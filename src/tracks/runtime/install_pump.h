// Carries on with tracks that are being installed.
#pragma once

void InstallPump_Frame();  // once a pass of the main loop
