// Shows notices for the player in the window.
#pragma once

void NoticeView_Install();  // call when the window exists
