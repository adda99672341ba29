// Makes pictures for models of the test disc, for example the sides of crates.
#pragma once
#include "texture_page.h"

enum class Skin : u8 {
    WeaponCrate,
    FruitCrate,
    TntCrate,
    NitroCrate,
    TimeCrate1,
    TimeCrate2,
    TimeCrate3,
    Chequers,
    Banner,
    Crowd,
    Chevrons,
    Awning,
    Windows,
    Gate,
    Shutter,
    NameStart,
    NameEnd,
    Count
};
const TextureLayout& Skin_Layout(Skin skin);
const std::vector<Blob>& Skin_Images();
