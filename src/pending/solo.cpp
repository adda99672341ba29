// No room is played alone yet.
#include "solo/solo.h"

// No job or session ever begins, so the states stay None and Idle, and starting or deleting a room
// returns false.
void Solo_ShutdownAll() {}
bool Solo_IsBusy() { return false; }
SoloJobState Solo_GetJobState() { return SoloJobState::None; }
SoloSessionState Solo_GetState() { return SoloSessionState::Idle; }
std::string Solo_GetStatusText() { return "Solo runtime is missing. Reinstall or update the client."; }
bool SoloServe_Start(const std::string&, const std::string&) { return false; }
bool SoloRoom_Delete(const std::string&) { return false; }
