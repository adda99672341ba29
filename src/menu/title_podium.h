// The third figure of the title: a model from the disc. Its picture is loaded to an extra page of the renderer.
#pragma once
struct ModelRecord;

ModelRecord* TitlePodium_Load();  // loads the model into the level's memory; null if the disc has none that can be used
