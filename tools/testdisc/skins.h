// Makes the pictures on the test disc's models, for example on crates, banners and grandstands. They are in the file of textures that all levels share.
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
