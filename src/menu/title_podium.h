// The title's third figure: a model of the disc with a picture of its own, which is loaded to the renderer's extra page.
#pragma once
struct ModelRecord;

ModelRecord* TitlePodium_Load();  // loads the model into the level's memory; null if the disc has none that can be used
