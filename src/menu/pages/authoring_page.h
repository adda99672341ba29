// The page "Authoring" of the options: item boxes to place, and laps to record for the other racers.
#pragma once

void AuthoringPage_Open();
