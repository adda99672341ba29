// Rooms that this computer plays alone.
#pragma once

void Solo_ShutdownAll();  // ends the jobs and the server
