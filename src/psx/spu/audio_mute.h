// The sound's master switch while the window is in the background.
#pragma once

void Audio_ApplyMute(bool mute, bool keep);  // silent when `mute` is set and `keep` is not
