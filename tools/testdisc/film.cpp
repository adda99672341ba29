/*
 * Paints a short film of a kart on a coast road and weaves its pictures and sound into one stream
 * of sectors. Film_Make steps through time, picture works out each pixel from its place and the
 * time alone, and addPicture encodes the result and cuts it into sectors. No state is kept between
 * pictures.
 */
#include "film.h"
#include "movie_encoder.h"
#include "sounds.h"
#include <cmath>
#include <numbers>

namespace {
constexpr int Width = 240, Height = 112, PicturesASecond = 15, Scale = 3;
constexpr double Horizon = 52, SoundSectorsASecond = 18.75, Seconds = FilmSectors / SoundSectorsASecond;

MovieColour mix(const MovieColour& a, const MovieColour& b, double share) {
    return {a.red + (b.red - a.red) * share, a.green + (b.green - a.green) * share, a.blue + (b.blue - a.blue) * share};
}
bool isIn(double x, double y, double width, double height) { return std::abs(x) < width && std::abs(y) < height; }
bool isRound(double x, double y, double width, double height) { return x * x / (width * width) + y * y / (height * height) < 1; }

MovieColour sky(double x, double y, double t) {
    // The sun sinks from 16 to 42 during the film, so its lower edge ends up behind the horizon.
    const double sunY = 16 + 26 * t / Seconds, away = std::hypot(x - 168, y - sunY);
    const MovieColour air = mix({70, 50, 130}, {255, 150, 90}, std::clamp(y / Horizon, 0., 1.));
    return away < 13 ? MovieColour{255, 235, 150} : mix({255, 210, 130}, air, std::min(1., (away - 13) / 30));
}

MovieColour ground(double x, double y, double t) {
    // y must lie below the horizon, or the divisor could reach 0. side is 1 at the edge of the
    // road, which is about 2 pixels from the middle at the horizon and 42 at the bottom.
    const double depth = 900 / (y - Horizon + 2), bend = 26 * std::sin(t * 0.5) * (Height - y) / Height, side = (x - Width / 2 - bend) * depth / 620;
    // Adding the time moves the stripes towards the viewer.
    const bool stripe = std::fmod(depth / 9 + t * 5, 2) < 1;
    if (std::abs(side) < 0.07 && stripe) return {250, 240, 200};
    if (std::abs(side) < 1) return {78, 74, 92};
    if (std::abs(side) < 1.12) return stripe ? MovieColour{230, 70, 60} : MovieColour{240, 240, 240};
    if (side > 0) return stripe ? MovieColour{60, 110, 170} : MovieColour{66, 120, 182};  // the sea
    return stripe ? MovieColour{214, 180, 116} : MovieColour{204, 168, 104};
}

// Gives the colour of the kart or its driver, seen from behind. False: neither is at this point.
bool kart(double x, double y, double t, MovieColour& out) {
    const double dx = x - Width / 2 - 14 * std::sin(t * 0.9), dy = y - 92 - std::sin(t * 9) * 0.6;
    const double aside = std::abs(dx);
    // The parts are tested from front to back, and the first hit wins.
    if (isRound(dx, dy + 19, 8, 8) || (aside > 3 && aside < 8 && dy > -32 + aside && dy < -20)) return out = {236, 124, 50}, true;
    if (isIn(dx, dy + 8, 8, 6)) return out = {240, 240, 240}, true;
    if (isIn(aside - 19, dy + 1, 5, 8)) return out = {34, 32, 40}, true;
    if (isIn(dx, dy, 17, 5)) return out = {50, 100, 220}, true;
    return false;
}

MovieColour picture(int x, int y, double t) {
    MovieColour colour;
    if (!kart(x, y, t, colour)) colour = y > Horizon ? ground(x, y, t) : sky(x, y, t);
    // Fades in during the first second and out during the last 1.5.
    const double light = std::min({1., t, (Seconds - t) / 1.5});
    return mix({0, 0, 0}, colour, std::max(light, 0.));
}

void addPicture(Blob& out, u32 number, double t) {
    const Blob frame = Encoder_Frame(Width, Height, Scale, [t](int x, int y) { return picture(x, y, t); });
    for (const Blob& sector : Encoder_Sectors(frame, number, Width, Height)) {
        // The subheader is stored twice in front of the data.
        for (int twice = 0; twice < 2; ++twice) out.insert(out.end(), {1, 0, 0x48, 0});
        Blob_Add(out, sector);
        Blob_Pad(out, StreamSectorBytes);
    }
}
}  // namespace

Blob Film_Make() {
    const Blob sound = Stream_File(StreamKind::Film);
    Blob out;
    std::size_t heard = 0;
    for (int number = 0; number < int(Seconds * PicturesASecond); ++number) {
        const double t = double(number) / PicturesASecond;
        // Adds the sound that is due before its picture. That is 1.25 sectors a picture on
        // average, so now and then two go in together.
        for (; heard < sound.size() && double(heard / StreamSectorBytes) <= t * SoundSectorsASecond; heard += StreamSectorBytes)
            Blob_AddBytes(out, sound.data() + heard, StreamSectorBytes);
        addPicture(out, u32(number + 1), t);
    }
    return out;
}
