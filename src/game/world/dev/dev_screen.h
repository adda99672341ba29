// The name of the present screen, for pad scripts and the random player.
#pragma once

// "load", "title", "menu", "start", "race", "results", "pause", "hub", "scene", "garage", or the name of an open page. A page in a pause counts as "pause".
const char* DevScreen_Name();
void DevScreen_NamePage(const char* name);  // names the page that fills the screen now; `name` has to be a literal
