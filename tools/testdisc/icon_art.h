// Paints small pictures for the game, such as letters, weapon icons and particles.
#pragma once
#include "picture.h"

enum class PuffKind { Disc, Clod, Smoke, Fire, Ring, Star };

Picture Art_Glyph(char letter, int width, int height);  // a letter of the large fonts: smooth, shaded from top to bottom, with a dark rim
Picture Art_SmallGlyph(char letter);
Picture Art_Item(int weaponKind, bool juiced);
Picture Art_Marker();
Picture Art_Puff(int frame, int frames, PuffKind kind);  // grey, so that the game can colour the particle, except for `Fire`
Picture Art_StartLight(const Colour& colour, bool lit);
Picture Art_Tyre(float turned);  // `turned`: 0 shows the tread, 1 the tyre's side
Picture Art_Shadow(bool ahead);  // a quarter of a kart's shadow: `ahead` of the kart's middle, or behind; bright where the shadow is dark
Picture Art_Flame();             // the flame's foot is at the left, the tip at the right
Picture Art_Glow();              // grey, for translucent drawing that adds
Picture Art_Gloss();
Picture Art_EmptyFrame();
