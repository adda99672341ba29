/*
 * Collects the game's icons in one table and writes that table to a payload in the form the game
 * reads. `Icons_Shared` runs the `Collector` once, which paints the pictures onto texture pages,
 * records their names, ids and layouts, and fills groups with indexes into the table. `Icons_Add`
 * copies the table to a payload, puts in a level's own map if there is one, and turns the indexes
 * into links. `g_iconStyle` changes what `Icons_Add` writes but not the shared table, so it has to
 * be set before that call.
 */
#include "icons.h"
#include "characters.h"
#include "core/ids/icon.h"
#include "core/ids/kart.h"
#include "font.h"
#include "icon_art.h"
#include "skins.h"
#include <array>
#include <cctype>
#include <map>
#include <random>

namespace {
constexpr int FontPage = 11, MapPage = 12, IconPage = 13, SecondMapPage = 15;
constexpr int GroupCount = ids::IconGroup::Sparkles + 1;
using ids::Icon::Type;

// For icons that need no id, because they are reached by name or through a group.
constexpr int NoId = -1;
struct Named {
    int id;
    const char* name;
    Picture (*paint)();
};
// The game finds all of them but the map's mark by their names, so these must stay.
const Named NamedIcons[] = {
    {Type::MapMarker, "mapmarker", [] { return Art_Marker(); }},
    {NoId, "circle", [] { return Art_Puff(0, 1, PuffKind::Disc); }},
    {NoId, "clod", [] { return Art_Puff(0, 1, PuffKind::Clod); }},
    {NoId, "dustpuff", [] { return Art_Puff(0, 2, PuffKind::Smoke); }},
    {NoId, "smokering", [] { return Art_Puff(1, 3, PuffKind::Smoke); }},
    {NoId, "sparkle", [] { return Art_Puff(0, 2, PuffKind::Star); }},
    {NoId, "lightredoff", [] { return Art_StartLight(rgb(0x701818), false); }},
    {NoId, "lightredon", [] { return Art_StartLight(rgb(0xFF3020), true); }},
    {NoId, "lightgreenoff", [] { return Art_StartLight(rgb(0x185020), false); }},
    {NoId, "lightgreenon", [] { return Art_StartLight(rgb(0x40FF40), true); }},
    {NoId, "gloss", [] { return Art_Gloss(); }},
    {NoId, "shadow0", [] { return Art_Shadow(true); }},
    {NoId, "shadow1", [] { return Art_Shadow(false); }},
};

struct Animated {
    ids::IconGroup::Type group;
    const char* name;
    PuffKind kind;
    // Also passed to `Art_Puff`, so more frames make the particle age in finer steps rather than
    // for longer.
    int frames;
};
constexpr Animated AnimatedGroups[] = {
    {ids::IconGroup::Fire, "fire", PuffKind::Fire, 8},           {ids::IconGroup::Smoke, "smoke", PuffKind::Smoke, 8},
    {ids::IconGroup::Exhaust, "exhaust", PuffKind::Smoke, 6},    {ids::IconGroup::Explosion, "explosion", PuffKind::Fire, 8},
    {ids::IconGroup::MissileTrail, "trail", PuffKind::Smoke, 4}, {ids::IconGroup::Shatter, "shatter", PuffKind::Star, 4},
    {ids::IconGroup::Drip, "drip", PuffKind::Disc, 4},           {ids::IconGroup::Splash, "splash", PuffKind::Clod, 6},
    {ids::IconGroup::Ring, "ring", PuffKind::Ring, 6},           {ids::IconGroup::Spit, "spit", PuffKind::Disc, 4},
    {ids::IconGroup::Sparkles, "sparkles", PuffKind::Star, 6},
};

// An object serves for a single `take`, which moves the result out of it.
class Collector {
public:
    SharedIcons take() {
        // Goes first because it creates the groups that `addAnimations` fills.
        addFonts();
        addItems();
        for (const Named& icon : NamedIcons) addIcon(icon.name, icon.id, icon.paint());
        // A racer's place in the table is its character id, which selects the portrait.
        for (const ids::CharacterInfo& racer : ids::CharacterTable)
            addIcon("face" + std::string(racer.model), racer.portrait,
                    Character_Portrait(ids::CharacterId(&racer - ids::CharacterTable.data())).neverBlended());
        addMaps();
        // Takes the ids that are still free, so icons with an id of their own must be added before
        // it. The steps after it add icons without ids.
        addEmptyOnes();
        addAnimations();
        addFlame();
        // The images are gathered at the end, because `addFlame` sets the palette and still adds
        // pictures to a page.
        std::vector<Blob> images{m_flamePalette};
        for (const std::vector<Blob>& page : {m_font.images(), m_icon.images(), m_mapImages, Skin_Images()})
            images.insert(images.end(), page.begin(), page.end());
        m_out.vram = Vram_File(images);
        return std::move(m_out);
    }

private:
    // Returns the icon's index in the shared table, which is what the groups store.
    int add(std::string name, int id, const TextureLayout& layout) {
        m_out.icons.push_back({std::move(name), id, layout});
        return int(m_out.icons.size()) - 1;
    }
    int addIcon(std::string name, int id, const Picture& picture) { return add(std::move(name), id, m_icon.addIcon(picture)); }
    int addSmall(const char* name, const Picture& picture) { return add(name, -1, m_font.addIcon(picture)); }

    // Paints a letter when it is first asked for and then gives the same layout again, so a letter
    // takes up texture space once per font.
    TextureLayout glyph(std::map<char, TextureLayout>& made, char letter, Picture (*paint)(char)) {
        const char upper = char(std::toupper(letter));
        if (const auto found = made.find(upper); found != made.end()) return found->second;
        return made[upper] = m_font.addIcon(paint(upper));
    }
    void addFonts() {
        static constexpr struct {
            ids::IconGroup::Type group;
            const char* name;
            Picture (*paint)(char letter);
        } Fonts[] = {{ids::IconGroup::FontBig, "big", [](char letter) { return Art_Glyph(letter, 15, 15); }},
                     {ids::IconGroup::FontCredits, "credits", [](char letter) { return Art_Glyph(letter, 13, 15); }},
                     {ids::IconGroup::FontSmall, "small", Art_SmallGlyph}};
        m_out.groups.resize(GroupCount);
        for (const auto& font : Fonts) {
            std::map<char, TextureLayout> made;
            for (char letter = FontFirst; letter <= FontLast; ++letter) {
                std::vector<int>& members = m_out.groups[std::size_t(font.group)];
                const bool isSmall = letter >= 'a' && letter <= 'z';
                // A small letter takes the index of its capital, which is already in the list
                // because capitals come first in ASCII. For 'b' the place is 'b' - 'a' + 'A' -
                // FontFirst, that of 'B'. No icon is added for it.
                members.push_back(isSmall ? members[std::size_t(letter - 'a' + 'A' - FontFirst)]
                                          : add(std::string(font.name) + letter, NoId, glyph(made, letter, font.paint)));
            }
        }
    }
    void addItems() {
        // A kind gets a second icon for `juiced` if that has an id of its own. Otherwise one id
        // serves both, and a second entry would repeat it.
        for (int kind = 0; kind < ids::WeaponKindsBattle; ++kind)
            for (bool juiced : {false, true})
                if (!juiced || ids::itemIcon(kind, true) != ids::itemIcon(kind, false))
                    addIcon("item" + std::to_string(kind) + (juiced ? "+" : ""), ids::itemIcon(kind, juiced), Art_Item(kind, juiced));
        addIcon("itemvillainmask", Type::ItemVillainMask, Art_Item(ids::Weapon::Mask, true));
    }
    void addMaps() {
        // A plain cross, shown where `Icons_Add` gets no map for the level.
        Picture empty(MapWidth, MapHeight);
        empty.line(8, MapHeight / 2.f, MapWidth - 8, MapHeight / 2.f, 3, rgb(0xC0C0C0));
        empty.line(MapWidth / 2.f, 8, MapWidth / 2.f, MapHeight - 8, 3, rgb(0xC0C0C0));
        const MapTextures map = Icons_Map(empty);
        for (int half : {0, 1}) add("trackmap" + std::to_string(half), Type::TrackMap0 + half, map.halves[half]);
        m_mapImages = map.images;
    }
    void addEmptyOnes() {  // adds an icon for every unused id
        std::array<bool, std::size_t(ids::IconCount)> used{};
        for (const SharedIcon& icon : m_out.icons)
            if (icon.id >= 0) used[std::size_t(icon.id)] = true;
        // One picture serves the unused ids together, so they take up texture space once.
        const TextureLayout frame = m_icon.addIcon(Art_EmptyFrame());
        for (int id = 0; id < ids::IconCount; ++id)
            if (!used[std::size_t(id)]) add("icon" + std::to_string(id), id, frame);
    }
    void addAnimations() {
        constexpr int TyreFrames = 17;  // frames in which the tyre turns from its tread to its side
        // Dividing by 16 makes both ends exact: frame 0 shows the tread, frame 8 is half turned
        // and frame 16 shows the side.
        for (int i = 0; i < TyreFrames; ++i)
            m_out.groups[ids::IconGroup::Tires].push_back(add("tire", -1, m_icon.addIcon(Art_Tyre(float(i) / (TyreFrames - 1)))));
        for (const Animated& a : AnimatedGroups)
            for (int i = 0; i < a.frames; ++i) m_out.groups[std::size_t(a.group)].push_back(addSmall(a.name, Art_Puff(i, a.frames, a.kind)));
        // Takes the '?' from the large font, so the fonts must be ready by then.
        for (auto group : {ids::IconGroup::AccentsBig, ids::IconGroup::AccentsOther})  // the disc's texts have no accents, so one picture is enough
            m_out.groups[std::size_t(group)] = {m_out.groups[ids::IconGroup::FontBig]['?' - FontFirst]};
    }

    void addFlame() {
        constexpr int PaletteX = 176, PaletteY = 256;  // the game changes the palette at this place for blue flames
        constexpr u16 Adds = 1 << 5;
        TextureLayout layout = m_icon.addIcon(Art_Flame());
        // The palette becomes an image of its own, which `take` puts into video memory with the
        // pages.
        m_flamePalette = m_icon.movePalette(layout, PaletteX, PaletteY);
        // Clears the old blend bits first, since setting `Adds` alone would leave them in place.
        // With 1 in this field, the console adds the texel's colour to what is behind it. The page
        // has to be changed before `add` records the layout.
        layout.page = u16((layout.page & ~TexturePageOpaque) | Adds);
        add("flame", -1, layout);
        const auto addGlowing = [&](const char* name, const Picture& picture) {
            TextureLayout glowing = m_icon.addIcon(picture);
            glowing.page = u16((glowing.page & ~TexturePageOpaque) | Adds);
            add(name, -1, glowing);
        };
        addGlowing("glow", Art_Glow());
        // The rows and columns 0 and 7 form a dark edge, and the columns 0, 3 and 6 are dimmed
        // like grain in wood.
        addIcon("board", -1, {8, 8, [](int x, int y) -> Colour { return rgb(x % 7 == 0 || y % 7 == 0 ? 0x402810 : 0x704818) * (x % 3 ? 1 : 0.8f); }});
        addIcon("shard", -1, {8, 8, [](int x, int y) -> Colour { return x + y < 8 ? rgb(0xB0B0B0) : rgb(0x707070); }});
        const auto light = [](const Colour& colour, float dim, float bright) {  // brightest at the top
            // Goes from `bright` in row 0 to `dim` in row 7. These pictures are added to the
            // screen, so a dim of 0 fades out completely.
            return Picture{8, 8, [=](int, int y) -> Colour { return colour * (dim + (bright - dim) * float(7 - y) / 7); }};
        };
        addGlowing("light", light(rgb(0xFFFFFF), 0, 0.9f));
        addGlowing("skin", light(rgb(0xFFFFFF), 0.2f, 0.5f));
        addGlowing("beam", light(rgb(0xFFD850), 0.15f, 0.4f));
    }

    Blob m_flamePalette;
    TexturePage m_font{FontPage}, m_icon{IconPage};
    std::vector<Blob> m_mapImages;
    SharedIcons m_out;
};
}  // namespace

// Built on the first call and kept until the program ends, so references to its icons and layouts
// stay valid. Its content doesn't depend on a level.
const SharedIcons& Icons_Shared() {
    static const SharedIcons shared = Collector().take();
    return shared;
}

// Returns the first icon with this name. The frames of an animation share one name, so "fire"
// gives frame 0. An unknown name throws instead of giving some other picture.
const TextureLayout& Icon_Layout(std::string_view name) {
    for (const SharedIcon& icon : Icons_Shared().icons)
        if (icon.name == name) return icon.layout;
    throw std::logic_error("no such icon: " + std::string(name));
}

// Splits one map into an upper and a lower half. Both layouts refer to the same picture on the
// page and differ in v: the first goes from 0 to MapHeight / 2, the second from there to
// MapHeight.
MapTextures Icons_Map(const Picture& map, LevelPlace place) {
    // A level at another place uses page 15 instead of 12, so its map doesn't cover the usual one.
    TexturePage page(place == LevelPlace::Usual ? MapPage : SecondMapPage);
    MapTextures out{};
    for (TextureLayout& half : out.halves) {
        half = page.addAt(map, 0, 0);
        const u8 top = u8(&half == out.halves ? 0 : MapHeight / 2), bottom = u8(top + MapHeight / 2);
        half.v0 = half.v1 = top;
        half.v2 = half.v3 = bottom;
    }
    out.images = page.images();
    return out;
}

IconStyle g_iconStyle = {};

// Works on a copy, so the shared table keeps its order. The style's number decides: 0 changes
// nothing, an odd number rotates the letters, and any other even number shuffles them.
static std::vector<int> lettersShuffled(std::vector<int> members, std::size_t group) {
    // Relies on the ids of the three fonts following one another, from the large font to the
    // credits font.
    const bool isFont = group >= ids::IconGroup::FontBig && group <= ids::IconGroup::FontCredits;
    if (!isFont || !g_iconStyle.shuffledLetters) return members;
    if (g_iconStyle.shuffledLetters % 2) {  // only the letters and digits keep their order
        // Brings 'A' to the front and moves the characters before it to the end. Odd numbers all
        // give this same order.
        std::rotate(members.begin(), members.begin() + ('A' - FontFirst), members.end());
    } else {
        // The number is the seed, so it gives the same order on each run. The fonts have equally
        // many letters and are thus shuffled alike.
        std::mt19937 random(g_iconStyle.shuffledLetters);
        std::shuffle(members.begin(), members.end(), random);
    }
    return members;
}

// The game finds the groups of tyres and letters by what they show.
static i16 groupId(std::size_t group) {
    using namespace ids::IconGroup;
    constexpr std::size_t Found[] = {Tires, FontBig, FontSmall, FontCredits};
    const auto* const at = std::ranges::find(Found, group);
    // Each of the four groups takes the id of the next one in `Found`, and the last takes the
    // first: the tyres get the large font's id, the credits font that of the tyres. The ids are
    // exchanged within the list, so they stay distinct.
    return i16(g_iconStyle.otherNumbers && at != std::end(Found) ? Found[(std::size_t(at - Found) + 1) % std::size(Found)] : group);
}

// `map` may be null, and then the shared cross stays in the level's table.
At<IconHeader> Icons_Add(Payload& payload, const MapTextures* map) {
    const SharedIcons& shared = Icons_Shared();
    const At<IconEntry> entries = payload.reserve<IconEntry>(shared.icons.size());
    for (std::size_t i = 0; i < shared.icons.size(); ++i) {
        IconEntry& entry = payload[entries + i];
        Name_Set(entry.name, shared.icons[i].name);
        entry.id = shared.icons[i].id;
        // 0 and 1 are the two halves of the map; other values mean an ordinary icon.
        const int half = entry.id - Type::TrackMap0;
        entry.layout = map && (half == 0 || half == 1) ? map->halves[half] : shared.icons[i].layout;
    }
    std::vector<At<IconGroup>> groups;
    for (std::size_t g = 0; g < shared.groups.size(); ++g) {
        std::vector<At<IconEntry>> members;
        // The entries were copied in the table's order, so an index into the shared table is also
        // the entry's place in the payload.
        for (int place : lettersShuffled(shared.groups[g], g)) members.push_back(entries + std::size_t(place));
        // Reserves four bytes per member after the group, the size of a console pointer. The type
        // alone has no room for a list of varying length.
        const At<IconGroup> group = payload.reserve<u8>(sizeof(IconGroup) + 4 * members.size()).as<IconGroup>();
        Name_Set(payload[group].name, "group" + std::to_string(g));
        payload[group].id = groupId(g);
        payload[group].count = i16(members.size());
        // Treats the field `icons` as the first element of an array of pointers, which goes on
        // into the bytes reserved after the group.
        const auto own = At<u8>{group.offset + u32(offsetof(IconGroup, icons))}.as<ConsolePtr<IconEntry>>();
        for (std::size_t i = 0; g_iconStyle.iconsInGroup && i < members.size(); ++i) payload.link(payload[own + i], members[i]);
        // In the other style, `icons` is a single pointer to a list outside the group.
        if (!g_iconStyle.iconsInGroup) payload.link(payload[group].icons, payload.addList(members, false));
        groups.push_back(group);
    }
    const At<IconHeader> header = payload.reserve<IconHeader>();
    payload[header].count = u32(shared.icons.size());
    payload.link(payload[header].entries, entries);
    const At<ConsolePtr<IconGroup>> list = payload.addList(groups, false);
    if (g_iconStyle.groupsFirst) {
        // Exchanges the two fields: the count goes where the pointer to the groups would be, and
        // the pointer goes into the place of `groupCount`. This works because both are words of
        // four bytes.
        payload[header].groups.raw = u32(groups.size());
        payload.link(payload[At<u32>{header.offset + u32(offsetof(IconHeader, groupCount))}.as<ConsolePtr<ConsolePtr<IconGroup>>>()], list);
    } else {
        payload[header].groupCount = u32(groups.size());
        payload.link(payload[header].groups, list);
    }
    return header;
}
