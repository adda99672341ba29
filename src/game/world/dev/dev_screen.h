// The name of what is on the screen, for pad scripts that wait for it.
#pragma once

// "load", "title", "menu", "start", "race", "results", "pause", "hub", "scene", "garage", or the name of a full page.
const char* DevScreen_Name();
void DevScreen_NamePage(const char* name);  // a page that fills the screen opens; a literal
