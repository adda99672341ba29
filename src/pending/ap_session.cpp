// No session is ever open.
#include "ap/session/ap_session.h"

void ApSession_Teardown() {}
