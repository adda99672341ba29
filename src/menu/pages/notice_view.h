// Notices reach the log, and those that speak to the player ("[VEK] ...") stand in the window for a while.
#pragma once

void NoticeView_Install();  // once the window exists; takes what has waited
