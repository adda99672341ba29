// Loads the model for the third figure of the title from the disc. The model's textures go into the renderer's extra page (renderer/extra_page.h).
#pragma once
struct ModelRecord;

ModelRecord* TitlePodium_Load();  // loads the model into the level's memory; null if the disc has none that can be used
