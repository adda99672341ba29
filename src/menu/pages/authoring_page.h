// The page "Authoring" of the options: Box Author Mode, recorded laps for computer drivers, links to rooms, and the mask's hints.
#pragma once

void AuthoringPage_Open();
