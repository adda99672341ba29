#include "title_figure.h"

#include "core/ids/model.h"
#include "figures.h"
#include "font.h"
#include "texture_page.h"

namespace {
// `PictureX`: column in the video memory; the sign is in the picture's upper left corner
constexpr int PictureX = 512, Width = 384, Height = 256, SignWidth = 128, SignHeight = 64;
constexpr double Shown = 4.5;  // the title shows the figure this many times larger, so the model is made smaller

Picture sign() {
    Picture picture(Width, Height, rgb(0x283868)), word(5 * (FontWidth + 1), FontHeight + 2);
    word.text("LOPE", 2, 1, rgb(0xF8D040));
    for (int x = 0; x < SignWidth; ++x)
        for (int y = 0; y < 8; ++y) picture.set(x, y, (x / 16) % 2 ? rgb(0xF0F0F0) : rgb(0xC02830));
    picture.draw(word.outlined(rgb(0x101020)), 4, 14, 5);
    return picture;
}

TextureLayout layoutOfSign(int height = SignHeight) {
    constexpr u16 DirectColours = 2 << 7;
    constexpr u8 Right = SignWidth - 1;
    const u8 Bottom = u8(height - 1);
    return {0, 0, 0, Right, 0, u16(PictureX / 64 | TexturePageOpaque | DirectColours), 0, Bottom, Right, Bottom};
}
}  // namespace

Blob TitleFigure_Picture() {
    std::vector<u16> pixels;
    for (const Colour& colour : sign().texels) pixels.push_back(Colour_Pixel(colour));
    return Vram_File({Vram_Image(PictureX, 0, Width, Height, pixels)});
}

static Blob figureFile(std::string_view name, int id, const std::vector<Mesh>& frames) {
    Payload payload;
    const At<ModelRecord> record = payload.reserve<ModelRecord>();  // the game expects the record at the start of the file
    Model_Fill(payload, record, name, id, frames.size() > 1 ? Model_AddDances(payload, frames, FigureDance) : Model_AddShape(payload, frames));
    return payload.file();
}

Blob Figure_File(int id) {
    using namespace ids::Model;
    constexpr int Stripes = 8;  // height of the stripes at the sign's upper edge, in texels
    const std::string name = "figure" + std::to_string(id);
    if (id >= Podium0 && id < Podium0 + ids::CharacterCount) return figureFile(name, id, Figure_Frames(ids::CharacterId(id - Podium0)));
    if (id >= Lirra0 && id <= Lirra3) return figureFile(name, id, Host_Frames(id - Lirra0));
    if (id != PodiumStand) return {};
    Mesh podium = Podium_Mesh();
    constexpr double Half = 447, Ahead = 150, High = 26;  // a striped ribbon in front of the steps
    podium.panel({{-Half, High, Ahead}, {Half, High, Ahead}, {-Half, 0, Ahead}, {Half, 0, Ahead}}, layoutOfSign(Stripes));
    return figureFile("podium", id, {podium});
}

Blob TitleFigure_Model() {
    constexpr double Box = 40, Deep = 30;
    std::vector<Mesh> frames = Figure_Frames(ids::CharacterId::LoonyLope);
    for (Mesh& frame : frames) {
        frame.move({0, Box, 0});
        frame.block({-Box, 0, -Deep}, {Box, Box, Deep}, rgb(0x283868));
        frame.panel({{-Box, Box, Deep + 1}, {Box, Box, Deep + 1}, {-Box, 0, Deep + 1}, {Box, 0, Deep + 1}}, layoutOfSign());
        frame.scale(1 / Shown);
    }
    return figureFile("lope", ids::Model::None, frames);
}
