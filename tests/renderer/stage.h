// Lets tests draw shapes with the renderer and compare pictures.
#pragma once
#include "renderer/draw.h"
#include "renderer/present.h"
#include "renderer/renderer.h"
#include <gtest/gtest.h>
#include <string>
#include <vector>

struct Colour {
    u8 red, green, blue;
};
struct TextureUse {  // the part of a texture page that a quad shows
    TextureKind kind;
    i16 page, palette;
    u8 u, v, width, height;
};

class Stage : public ::testing::Test {
protected:
    void SetUp() override;
    void TearDown() override;

    void showDisplay(int x, int y, int width, int height, Colour background);  // sets the part of video memory that the window shows, and its background colour
    DrawSplit& split(BlendMode blend = BlendMode::Opaque);  // begins a split for the following shapes; the reference is valid until the next `split` or `flush`
    void quad(float x, float y, float width, float height, Colour colour, float depth = 0);
    void texturedQuad(float x, float y, float width, float height, const TextureUse& texture, Colour colour = {128, 128, 128});
    void triangle(const float (&corners)[3][2], const Colour (&colours)[3]);
    void flush();  // draws all splits and removes them

    std::vector<RenderVertex> vertices;
    std::vector<DrawSplit> splits;

private:
    RenderVertex& vertex(float x, float y, Colour colour, float depth);
    void closeQuad(std::size_t first);
};

// Compares with tests/renderer/pictures/NAME.png. With VEK_TEST_PICTURES set to a folder, also writes the picture there.
void expectPicture(const CapturedPicture& picture, const std::string& name, int tolerance);
void writeForLooking(const CapturedPicture& picture, const std::string& name);
Colour pixelOf(const CapturedPicture& picture, int x, int y);  // row 0 is at the top
