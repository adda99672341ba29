// Shows notices for the player ("[VEK] ...") in the window for a while. The log gets all notices.
#pragma once

void NoticeView_Install();  // call when the window exists; also shows notices that have waited
