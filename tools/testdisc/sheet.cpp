/*
 * Draws one large picture of the disc's graphics, for looking at them all at once. `VideoMemory`
 * takes in the images as the console would and turns areas of it back into pictures, while `Sheet`
 * arranges those and the rendered meshes in rows. Images must be loaded before their layouts are
 * shown, and the textures of each theme are shown before the next theme is loaded.
 */
#include "sheet.h"
#include "icons.h"
#include "karts.h"
#include "mesh_view.h"
#include "plans.h"
#include "skins.h"

namespace {
// A copy of the console's video memory: 1024 by 512 values of 16 bits, which hold both textures
// and palettes.
class VideoMemory {
public:
    void load(const std::vector<Blob>& images) {
        for (const Blob& image : images) {
            VramImage head;
            std::memcpy(&head, image.data(), sizeof head);
            // An image is a head followed by its rows without gaps. Its width counts 16-bit
            // values, hence the factor 2 for bytes; the rows must fit into the memory at the
            // head's position.
            for (int y = 0; y < head.height; ++y)
                std::memcpy(&m_pixels[std::size_t((head.y + y) * Width + head.x)], image.data() + sizeof head + std::size_t(y * head.width) * 2,
                            std::size_t(head.width) * 2);
        }
    }
    void loadFile(const Blob& file) {
        std::vector<Blob> images;
        // Skips the first 4 bytes, then reads a size and that many bytes for each image until a
        // size of 0 ends the list.
        for (std::size_t at = 4;;) {
            u32 size;
            std::memcpy(&size, file.data() + at, 4);
            if (!size) break;
            images.emplace_back(file.begin() + std::ptrdiff_t(at) + 4, file.begin() + std::ptrdiff_t(at + 4 + size));
            at += 4 + size;
        }
        load(images);
    }
    // `edge` is 1 for layouts whose far corner is the last texel itself: 0 to 31 then gives 32
    // texels. With 0, the corner lies just past the end.
    Picture show(const TextureLayout& t, int edge) const {
        // The low 4 bits of the page choose a column in steps of 64 values, and bit 4 adds 256
        // rows. The palette has its column in the low 6 bits, in steps of 16, and its row above
        // them.
        const int page = (t.page & 15) * 64, palette = (t.palette >> 6) * Width + (t.palette & 63) * 16;
        return {t.u1 - t.u0 + edge, t.v2 - t.v0 + edge, [&](int x, int y) -> Colour {
                    const int u = t.u0 + x, v = t.v0 + y + (t.page >> 4 & 1) * 256;
                    // Each value holds four texels of 4 bits, the lowest bits first: u = 6 is in
                    // value 1, shifted by 8. The result is an index into the palette.
                    const u16 pixel = m_pixels[std::size_t(palette + (m_pixels[std::size_t(v * Width + page + u / 4)] >> 4 * (u % 4) & 15))];
                    // A palette entry of 0 stands for a transparent texel, not for black.
                    if (!pixel) return SeeThrough;
                    return {float(pixel & 31) / 31, float(pixel >> 5 & 31) / 31, float(pixel >> 10 & 31) / 31, 1};
                }};
    }

private:
    static constexpr int Width = 1024, Height = 512;
    std::vector<u16> m_pixels = std::vector<u16>(Width * Height);
};

class Sheet {  // one large picture that shows others from left to right, row after row
public:
    void place(const Picture& picture, int scale) {
        if (m_x + picture.width * scale > Width) newRow();
        // The picture must have its new rows before anything is drawn into them.
        growTo(m_y + picture.height * scale);
        m_picture.draw(picture, m_x, m_y, scale);
        m_x += picture.width * scale + Gap;
        m_rowHeight = std::max(m_rowHeight, picture.height * scale);
    }
    void heading(std::string_view text) {
        if (m_x > Gap) newRow();
        growTo(m_y + 16);
        m_picture.text(text, Gap, m_y + 4, rgb(0xFFFFFF));
        m_y += 16;
    }
    Picture take() {
        newRow();
        growTo(m_y);
        return std::move(m_picture);
    }

private:
    void newRow() { m_x = Gap, m_y += m_rowHeight + Gap, m_rowHeight = 0; }
    void growTo(int height) {
        m_picture.height = std::max(m_picture.height, height);
        // The width never changes, so the rows already drawn keep their place and only the new
        // ones get the background colour.
        m_picture.texels.resize(std::size_t(Width) * std::size_t(m_picture.height), rgb(0x304858));
    }
    static constexpr int Width = 1200, Gap = 6;
    Picture m_picture{Width, 0};
    int m_x = Gap, m_y = Gap, m_rowHeight = 0;
};
}  // namespace

Picture Sheet_Make() {
    Sheet sheet;
    VideoMemory memory;
    memory.loadFile(Icons_Shared().vram);
    sheet.heading("FONTS, ICONS, ANIMATIONS");
    for (const SharedIcon& icon : Icons_Shared().icons) sheet.place(memory.show(icon.layout, 0), 2);
    for (int i = 0; i < int(Skin::Count); ++i) sheet.place(memory.show(Skin_Layout(Skin(i)), 1), 2);
    std::vector<const Theme*> shown;
    for (const LevelPlan& plan : Plans_All()) {
        // Several levels can share a theme; it appears once, under the name of the first level
        // that uses it.
        if (std::find(shown.begin(), shown.end(), plan.theme) != shown.end()) continue;
        shown.push_back(plan.theme);
        const LevelTextures& textures = Materials_Make(*plan.theme, LevelPlace::Usual);
        memory.load(textures.images);
        sheet.heading(plan.name);
        for (const TextureLayout& layout : textures.layouts) sheet.place(memory.show(layout, 1), 1);
    }
    sheet.heading("KARTS");
    for (double yaw : {400., 2048.})
        for (int i = 0; i < ids::CharacterCount; ++i) sheet.place(Mesh_Show(Kart_Frames(ids::CharacterId(i))[SteeringFrames / 2], 140, yaw), 1);
    sheet.heading("OBJECTS");
    // Numbers without a mesh are left out.
    for (int id = 1; id < ids::ModelRowCount; ++id)
        if (const std::optional<Mesh> mesh = Object_Mesh(id)) sheet.place(Mesh_Show(*mesh, 70, 400), 1);
    sheet.heading("SCENERY");
    for (int i = 0; i < int(Scenery::Count); ++i) sheet.place(Mesh_Show(Scenery_Mesh(Scenery(i)), 140, 400), 1);
    return sheet.take();
}
