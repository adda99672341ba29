// Makes the pictures on models, like those on crates, boards and stands. The file of shared textures contains the pictures.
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
