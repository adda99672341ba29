// Packages of custom tracks.
#pragma once

void CustomPackage_StopJobs();  // the installs and scans in the background
