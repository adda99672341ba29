// Languages of the voices, and their import from disc images of other regions.
#pragma once
#include "core/types.h"
#include <string>

inline constexpr i32 VoiceLanguages = 8;  // language 0 stands for the voices of the player's disc
extern i32 g_voiceLanguage;               // the player's choice, even if its voices aren't imported

i32 Voices_ClampLanguage(i32 language);
i32 Voices_ActiveLanguage(i32 speaker);
bool Assets_HasLanguageXnf(i32 language);  // true: the language's voices have been imported; false for language 0, which needs no import
bool Voices_HasRegionalDisc(i32 language);

enum class VoiceImport { Done, NoDisc, Failed };
VoiceImport Voices_ImportRegional(i32 language);
VoiceImport Voices_PrepareLanguage(i32 language);  // copies missing voices from a disc image, and returns only afterwards
VoiceImport Voices_LanguageStatus(i32 language);   // result of the last `Voices_PrepareLanguage` for this language; `Done` if there was none
void Voices_InitLanguage();                        // call once, at the start of the program: imports missing voices of the chosen language and of UK English

// Code of the imported language to use, such as "FRN"; null: the game's own track plays. `track` gets the track's number there.
const char* Voices_MapTrack(i32 category, i32 index, i32* track);
std::string Voices_ManifestName(const char* code);
