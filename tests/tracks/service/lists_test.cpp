// Tests the reading of published lists, music and photos, which may be damaged.
#include "tests/support/publisher_peers.h"
#include "tests/tracks/fuzz_tracks.h"
#include "tracks/registry/consent_list.h"
#include "tracks/registry/racer_package.h"
#include "tracks/registry/registry_file.h"
#include "tracks/runtime/sca_archive.h"
#include "tracks/service/track_catalogue.h"
#include "tracks/service/track_picture.h"

#include <gtest/gtest.h>

#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STB_IMAGE_WRITE_STATIC
#include <stb/stb_image_write.h>

using nlohmann::json;

// Both have the 64 digits of a SHA-256 digest and differ from each other, so a mix-up of level and
// textures would show.
static const std::string Sha(64, 'a'), OtherSha(64, 'b');

// Runs a reader and returns the sentence of its refusal, or "" if it accepted the input. The
// damage tests also use it just to swallow refusals; anything that isn't a std::exception still
// gets through and fails the test.
template <class Read> static std::string refusalOf(Read read) {
    try {
        read();
        return "";
    } catch (const std::exception& refusal) { return refusal.what(); }
}

// An author's answer counts only with this scope. Author 4 below has a "granted" without it and
// stays undecided.
static json answer(const char* status) { return {{"status", status}, {"scope", "all_dedav_tracks"}}; }

// Author 3 appears three times with a withdrawal in the middle, so a reader that keeps the first
// or the last entry would wrongly find a yes. Of the two tracks only the refused one names its
// number at the service, 9.
static const json Consent = {{"format", 1},
                             {"authors",
                              {{{"dedav_author_id", 1}, {"name", "Yes"}, {"client_listing", answer("granted")}},
                               {{"dedav_author_id", 2}, {"name", "No"}, {"client_listing", answer("declined")}},
                               {{"dedav_author_id", 3}, {"client_listing", answer("granted")}},
                               {{"dedav_author_id", 3}, {"client_listing", answer("withdrawn")}},
                               {{"dedav_author_id", 3}, {"client_listing", answer("granted")}},
                               {{"dedav_author_id", 4}, {"client_listing", {{"status", "granted"}}}}}},
                             {"tracks",
                              {{{"track_key", "yes-track"}, {"client_listing", {{"status", "granted"}}}},
                               {{"track_key", "no-track"}, {"dedav_track_id", 9}, {"client_listing", {{"status", "declined"}}}}}}};

TEST(PublishedLists, NobodyButTheAuthorSaysYes) {
    const auto list = ConsentList_Parse(Bytes_Of(Consent.dump()));
    EXPECT_TRUE(list->refusedTracks.contains(9));
    using enum ConsentDecision;
    const auto none = DedavPermission::NotStated, may = DedavPermission::Allowed, mayNot = DedavPermission::Refused;
    // A track's own answer goes before its author's: author 2 declined, but "yes-track" is
    // allowed, and author 1 agreed, but "no-track" is refused. For names, one refusal outweighs a
    // yes, as {"Yes", "No"} shows, and an unknown name decides nothing. A permission stated at the
    // service helps authors 0 and 5, who have no entry in the list, but can't undo the no of
    // author 2.
    const struct Case {
        i32 author;
        DedavPermission permission;
        const char* key;
        std::vector<std::string> names;
        ConsentDecision decision;
    } cases[] = {
        {1, none, "", {}, Allowed},
        {2, may, "", {}, Refused},
        {3, may, "", {}, Refused},  // one of the author's answers is a withdrawal
        {4, none, "", {}, Undecided},
        {5, may, "", {}, Allowed},
        {5, mayNot, "", {}, Refused},
        {1, none, "", {"Yes"}, Allowed},
        {1, none, "", {"Yes", "No"}, Refused},
        {1, none, "", {"Who"}, Undecided},
        {2, none, "yes-track", {}, Allowed},
        {1, may, "no-track", {}, Refused},
        {0, may, "", {}, Allowed},
        {0, none, "", {}, Undecided},
    };
    for (const Case& one : cases)
        EXPECT_EQ(ConsentList_Decide(list.get(), {7, one.author, one.permission, one.key}, one.names), one.decision) << one.author << one.key;
    EXPECT_EQ(ConsentList_Decide(nullptr, {7, 1, may, "yes-track"}, {}), Undecided) << "without a list nothing is allowed";
    json other = Consent;
    // The number is still equal to 1 but is written as 1.0, and the format has to be a whole
    // number.
    other["format"] = 1.0;
    EXPECT_EQ(refusalOf([&] { ConsentList_Parse(Bytes_Of(other.dump())); }), "The permission list is not a format 1 list this client reads.");
    EXPECT_EQ(TrackService_TrackIdFromUrl("https://x/tracks/12/downloads"), 12);
    // 0 stands for "no track". The cases are no digits at all, ten digits, a letter after the
    // digits and a folder of another name.
    for (const char* none : {"/tracks/", "/tracks/1234567890", "/tracks/12a", "/track/12"}) EXPECT_EQ(TrackService_TrackIdFromUrl(none), 0) << none;
}

// The default times 601, 600 and 599 are the closest that still fall from one target to the next.
// A sapphire of 600 equals gold and makes the race data unusable.
static json revision(const char* name, const std::string& lev, int sapphire = 601) {
    return {{"revision", name},
            {"files", {{"lev", {{"sha256", lev}, {"size", 10}}}, {"vrm", {{"sha256", OtherSha}, {"size", 20}}}}},
            {"hash_state", "verified"},
            {"modes", {"relic_race"}},
            {"relic_race", {{"laps", 3}, {"targets", {{"sapphire", sapphire}, {"gold", 600}, {"platinum", 599}}}}},
            {"provenance", {{"dedav_downloads", {{{"kind", "lev"}, {"download_id", 5}}, {{"kind", "vrm"}, {"download_id", 6}}}}}}};
}
// One flaw for each rule: track "one" has a second revision with a digest that is a digit short,
// "two" has equal targets, and "two" and "three" both claim number 8 at the service.
static json registry() {
    const auto track = [](const char* key, int id, json revisions) {
        return json{{"track_key", key}, {"display_title", key}, {"revisions", revisions}, {"provenance", {{"dedav", {{"track_id", id}}}}}};
    };
    return {{"schema_version", 1},
            {"tracks",
             {track("one", 7, {revision("1", Sha), revision("2", std::string(63, 'a'))}), track("two", 8, {revision("1", OtherSha, 600)}),
              track("three", 8, json::array())}},
            {"track_key_aliases", {{"uno", "one"}}}};
}

TEST(PublishedLists, ARegistryKeepsWhatIsSoundOfIt) {
    const auto read = TrackRegistry_Parse(Bytes_Of(registry().dump()));
    // Three revisions go in. The one with the short digest is dropped alone, without taking its
    // track or the whole registry with it.
    ASSERT_EQ(read->revisions.size(), 2u) << "a digest of 63 digits is none";
    EXPECT_EQ(read->revisions[0].race, (TrackRaceData{3, 601, 600, 599}));
    // A revision with bad targets is still a good revision, so it stays and only its race data is
    // emptied.
    EXPECT_EQ(read->revisions[1].race, TrackRaceData()) << "targets must differ";
    EXPECT_TRUE(read->revisions[0].isAtService());
    EXPECT_EQ(read->keyOfServiceTrack.at(7), "one");
    // The number keeps an entry with an empty key instead of losing it, so a lookup can tell a
    // disputed track from an unknown one.
    EXPECT_EQ(read->keyOfServiceTrack.at(8), "") << "two tracks claim it";
    EXPECT_EQ(KeyMap_Find(read->keyOfAlias, "uno"), "one");
    json other = registry();
    // "two" is already the key of a real track, so as an alias it would be ambiguous. The whole
    // alias map is then given up, "uno" included, while the revisions stay.
    other["track_key_aliases"]["two"] = "one";
    const auto withoutAliases = TrackRegistry_Parse(Bytes_Of(other.dump()));
    EXPECT_FALSE(withoutAliases->areKeyMapsValid);
    EXPECT_TRUE(withoutAliases->keyOfAlias.empty());
    EXPECT_EQ(withoutAliases->revisions.size(), 2u);
    // Thirty-three arrays are opened and none is closed, and the reader has to answer with its own
    // sentence.
    EXPECT_EQ(refusalOf([] { TrackRegistry_Parse(Bytes_Of(std::string(33, '['))); }), "The track registry is not valid JSON.");
}

// A manifest that passes every check. The tests below change one thing at a time, so each refusal
// can have only that one cause.
static json racer() {
    const auto file = [](const char* name, int bytes) { return json{{"path", name}, {"bytes", bytes}, {"sha256", Sha}}; };
    return {{"schema_version", 1},   {"id", "12345678-9abc-4def-8123-456789abcdef"},
            {"name", "Rosa Rapid"},  {"short_name", "Rosa"},
            {"template", "mirren"},  {"engine", "speed"},
            {"authors", {"A", "B"}}, {"files", {{"model", file("kart.mdl", 64)}, {"portrait", file("face.bin", 612)}, {"voice_0", file("a.adp", 16)}}}};
}

TEST(PublishedLists, RacersStayWithinTheirLimits) {
    const RacerManifest good = RacerManifest_Parse(racer().dump());
    // The names become numbers: "mirren" is character 3 and "speed" is engine 2. What the manifest
    // leaves out gets a default: mask -1, a voice life of 30, and 0 bytes for a voice that has no
    // file.
    EXPECT_EQ(good.character, 3);
    EXPECT_EQ(good.engine, 2);
    EXPECT_EQ(good.authors, "A, B");
    EXPECT_EQ(good.mask, -1);
    EXPECT_EQ(good.voices[0].life, 30);
    EXPECT_EQ(good.voices[1].bytes, 0u);
    json longNamed = racer();
    // 126 letters and a two-byte letter make 128 bytes. The text is cut in the middle of that last
    // letter, so the whole letter has to go and 126 bytes remain, as one stray byte would be
    // invalid UTF-8.
    longNamed["authors"] = {std::string(126, 'a') + "\xC3\xA9"};
    EXPECT_EQ(RacerManifest_Parse(longNamed.dump()).authors, std::string(126, 'a')) << "no half letter";
    // Each patch is merged into the good manifest. The numbers sit just past a limit where there
    // is one: 524289 is one byte more than 512 KiB, 613 one more than the good portrait, and 24 is
    // no multiple of 16.
    const struct {
        const char* patch;
        const char* sentence;
    } cases[] = {
        {R"({"schema_version": 2})", "unknown schema_version"},
        {R"({"id": "1"})", "id is not a UUID"},
        {R"({"name": " Rosa"})", "name or short_name is empty, too long or not printable ASCII"},
        {R"({"template": "Mirren"})", "unknown template"},
        {R"({"mask": "Zeno"})", "unknown mask (expected \"zeno\" or \"kolo\")"},
        {R"({"files": {"model": {"path": "../kart"}}})", "bad file path"},
        {R"({"files": {"model": {"bytes": 524289}}})", "model size out of range"},
        {R"({"files": {"portrait": {"bytes": 613}}})", "portrait is not 44x26"},
        {R"({"files": {"voice_0": {"bytes": 24}}})", "voice sample size must be 16-byte aligned and in range"},
        {R"({"files": {"voice_0": {"pitch": 0}}})", "voice sample parameters out of range"},
        {R"({"engine": null})", "engine is missing"},
        {R"({"name": 7})", "name is no text"},
        {R"({"wheels": 1})", "wheels is neither true nor false"},
        {R"({"files": {"portrait": {"sha256": null}}})", "files.portrait.sha256 is missing"},
        {R"({"files": {"voice_0": {"bytes": "16"}}})", "files.voice_0.bytes is no whole number"},
    };
    for (const auto& [patch, sentence] : cases) {
        json changed = racer();
        // A merge patch goes down into nested objects and leaves their other fields alone, and a
        // null removes a field. That is how {"engine": null} becomes "engine is missing".
        changed.merge_patch(json::parse(patch));
        EXPECT_EQ(refusalOf([&] { RacerManifest_Parse(changed.dump()); }), sentence) << patch;
    }
    EXPECT_EQ(refusalOf([] { RacerManifest_Parse("{\n\"id\": 1,\n}"); }), "line 3 is not valid JSON");
}

// for a longer run see tests/tracks/damage_test.cpp
static std::string damaged(std::mt19937& random, const json& good) {
    std::string text = good.dump();
    Fuzz_DamageText(random, text);
    return text;
}

// Gives each reader of a published list one damaged text. A refusal is as good as a result here;
// what counts is that the reader comes back. Each call has its own refusalOf, so that one refusal
// doesn't keep the later readers from their turn.
static void readDamagedLists(std::mt19937& random) {
    static const PeerTrack track = {.lev = {1}, .vrm = {2}, .sca = {3}};
    static const json catalogue = {{"data", {track.row()}}};
    static const json index = {{"schema_version", 1},
                               {"tracks",
                                {{{"id", "12345678-9abc-4def-8123-456789abcdef"},
                                  {"manifest_sha256", Sha},
                                  {"manifest_bytes", 9},
                                  {"title", "T"},
                                  {"author", "A"},
                                  {"folder", "f"},
                                  {"game", "g"},
                                  {"dedav_track_id", 1},
                                  {"picture", {{"bytes", 9408}, {"crc32", 1}}}}}}};
    static const json racers = {
        {"schema_version", 1},
        {"racers", {{{"id", racer()["id"]}, {"name", "R"}, {"folder", "f"}, {"template", "dax"}, {"manifest", {{"sha256", Sha}, {"bytes", 1}}}}}}};
    TrackCatalogue rows;
    // rows is assigned only if the reader accepts the text. After a refusal it stays empty, and
    // the index below is merged into an empty catalogue.
    refusalOf([&] {
        const std::string text = damaged(random, catalogue);
        rows = TrackCatalogue_ParseService(ServiceJson_Parse({text.begin(), text.end()}));
    });
    // The merge changes rows in place, so damaged index entries meet rows that came from a damaged
    // catalogue too.
    refusalOf([&] {
        const std::string text = damaged(random, index);
        TrackCatalogue_MergeRepositoryIndex(rows, ServiceJson_Parse({text.begin(), text.end()}));
    });
    refusalOf([&] { TrackRegistry_Parse(Bytes_Of(damaged(random, registry()))); });
    refusalOf([&] { ConsentList_Parse(Bytes_Of(damaged(random, Consent))); });
    refusalOf([&] { RacerManifest_Parse(damaged(random, racer())); });
    refusalOf([&] { RacerList_Parse(damaged(random, racers), 256); });
}

// The picture is made once and then shared. Callers that want to change it have to take a copy.
static const std::vector<u8>& photo() {  // a JPEG picture, red above and blue below
    static const std::vector<u8> file = [] {
        constexpr int Width = 48, Height = 32;
        std::vector<u8> pixels, jpeg;
        // There are 48 * 32 = 1536 pixels of three bytes each. The first 768, which are the upper
        // 16 rows, are red and the others blue.
        for (int i = 0; i < Width * Height; ++i) pixels.insert(pixels.end(), {u8(i < Width * Height / 2 ? 255 : 0), 0, u8(i < Width * Height / 2 ? 0 : 255)});
        // The writer hands over its output in pieces, so each call has to append to what is
        // already there. The lambda captures nothing, because the library takes a plain function
        // pointer and passes the vector through the void pointer.
        const auto take = [](void* out, void* data, int size) {
            static_cast<std::vector<u8>*>(out)->insert(static_cast<std::vector<u8>*>(out)->end(), static_cast<u8*>(data), static_cast<u8*>(data) + size);
        };
        stbi_write_jpg_to_func(take, &jpeg, Width, Height, 3, pixels.data(), 90);
        return jpeg;
    }();
    return file;
}

// Unlike the lists, these two readers report bad input by their results, false and an empty
// picture, so nothing is caught here.
static void readDamagedFiles(std::mt19937& random) {
    std::vector<u8> music = SmallSca(), picture = photo();
    // One to four bytes change in each file. This comes before the cutting, since a file cut to
    // nothing would make the remainder by its size a division by zero.
    for (int changes = 1 + int(random() % 4); changes > 0; --changes) {
        music[random() % music.size()] = u8(random());
        picture[random() % picture.size()] = u8(random());
    }
    // In about one run out of four the file is cut to any shorter length, which may be 0.
    if (random() % 4 == 0) music.resize(random() % music.size());
    if (random() % 4 == 0) picture.resize(random() % picture.size());
    Sca_Validate(music, 100);
    TrackPicture_DecodeJpeg(picture);
}

TEST(TrackDamage, PublishedLists) { Fuzz_Run(readDamagedLists, 500); }
TEST(TrackDamage, MusicAndPhotos) { Fuzz_Run(readDamagedFiles, 500); }

// Removes the segments of one kind from the head of a JPEG file. It starts behind the two-byte
// start marker. A segment is a two-byte marker and a big-endian length that counts itself but not
// the marker, so the length bytes 0x00 0x1F put the next segment at + 33. The walk ends at 0xDA,
// since picture data without lengths follows; the file must have that marker.
static void withoutSegments(std::vector<u8>& jpeg, u8 kind) {
    for (std::size_t at = 2; jpeg[at + 1] != 0xDA;) {
        const std::size_t next = at + 2 + jpeg[at + 2] * 256u + jpeg[at + 3];
        // After an erase the next segment has moved to the same place, so the position goes on
        // only when nothing was removed.
        if (jpeg[at + 1] == kind)
            jpeg.erase(jpeg.begin() + std::ptrdiff_t(at), jpeg.begin() + std::ptrdiff_t(next));
        else
            at = next;
    }
}

TEST(PublishedLists, APhotoIsNoMoreThanAPicture) {
    // 0xC4 marks the Huffman tables, and 0xFF 0xDA the start of a pass over the picture.
    constexpr u8 Codes = 0xC4, Pass[] = {0xFF, 0xDA};
    std::vector<u8> file = photo();
    withoutSegments(file, Codes);
    const TrackPicture grey = TrackPicture_DecodeJpeg(file);
    ASSERT_FALSE(grey.empty());
    // Without its tables the file still gives a picture, but a single even colour. Differing
    // pixels would mean that the decoder had read tables it never filled.
    EXPECT_EQ(std::ranges::count(grey, grey.front()), std::ptrdiff_t(grey.size())) << "tables that no file filled hold nothing";

    file = photo();
    const auto pass = std::search(file.begin(), file.end(), std::begin(Pass), std::end(Pass));
    // One whole pass, from its marker up to the two-byte end marker. It has to be a copy, since a
    // vector can't insert a range of its own elements.
    const std::vector<u8> one(pass, file.end() - 2);
    // The copies go in before the end marker, so the file stays well formed and has 201 passes.
    for (int i = 0; i < 200; ++i) file.insert(file.end() - 2, one.begin(), one.end());
    EXPECT_TRUE(TrackPicture_DecodeJpeg(file).empty()) << "it would be painted two hundred times";
}

TEST(PublishedLists, APhotoBecomesASmallPicture) {
    const TrackPicture picture = TrackPicture_DecodeJpeg(photo());
    ASSERT_EQ(picture.size(), std::size_t(TrackPictureWidth * TrackPictureHeight));
    // A pixel has five bits for each colour, red lowest and blue from bit 10 on. Full strength is
    // 31, and anything above 25 passes because JPEG doesn't keep colours exactly.
    EXPECT_GT(picture.front() & 31, 25) << "red";
    EXPECT_GT(picture.back() >> 10, 25) << "blue";
    EXPECT_TRUE(Sca_Validate(SmallSca(), 1));
    std::string error;
    // The second argument is the size of the sample table. The same music passes with 1 and fails
    // with 0, because then even sample 0 lies outside.
    EXPECT_FALSE(Sca_Validate(SmallSca(), 0, nullptr, &error));
    EXPECT_EQ(error, "SCA sample id outside the HOWL table");
}
