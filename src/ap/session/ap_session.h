// The connection to the multiworld server.
#pragma once

void ApSession_Teardown();
