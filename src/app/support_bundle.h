// The script beside the game that packs what a report needs. The program brings it along, so that it is there after an update, too.
#pragma once

void SupportBundle_KeepScript();  // in the game's folder
