/*
 * Tests the checks an update must pass: its signature file, its manifest, the Base64 inside and
 * the release answer that offers it. Most cases take good input from release_maker, change one
 * thing and expect the one result that names the change. A manifest that is itself at fault is
 * signed anew, so that it gets past the signature checks and reaches the later one.
 */
#include "updater/update_sig.h"

#include "core/publisher_settings.h"
#include "tests/updater/release_maker.h"
#include "updater/update_check.h"
#include <functional>
#include <gtest/gtest.h>

static const std::string Archive = "the archive";

static UpdateResult verify(const std::string& manifest, const std::string& signature, const std::string& running = "v1.0.0",
                           const std::string& key = SigningKey().publicText()) {
    return UpdateSig_VerifyUpdate({key, manifest, signature, "v2.0.0", running, ThisUpdatePlatform, Bytes_Of(Archive)});
}

// Changes the first match only. The searched text must occur: otherwise find returns npos and
// replace throws std::out_of_range, so a case can't silently run on unchanged text.
static std::string replaced(std::string text, const std::string& from, const std::string& to) { return text.replace(text.find(from), from.size(), to); }

TEST(UpdateSig, TakesWhatThePublisherSigned) {
    const SigningKey key;
    const std::string manifest = Make_Manifest("v2.0.0", Archive), plain = key.signatureFile(manifest);
    EXPECT_EQ(key.publicText(), Publisher::TestUpdateKey);
    EXPECT_EQ(verify(manifest, plain), UpdateResult::Ok);
    EXPECT_EQ(verify(manifest, key.signatureFile(manifest, "", true)), UpdateResult::Ok);

    std::string windowsText;
    for (const char c : plain) windowsText += c == '\n' ? "\r\n" : std::string(1, c);
    EXPECT_EQ(verify(manifest, windowsText + "\r\n\n"), UpdateResult::Ok);
}

TEST(UpdateSig, NamesTheFirstThingThatIsWrong) {
    // sameId and other share the first text and differ in the second. Only other is reported as
    // OtherKey; sameId passes that comparison and fails at the signature itself.
    const SigningKey key, sameId = {"another key that signs an update", "vek test"}, other = {"another key that signs an update", "the next"};
    const std::string manifest = Make_Manifest("v2.0.0", Archive), good = key.signatureFile(manifest);
    // Signs whatever text it gets, so the result comes from the content of the manifest and not
    // from its signature.
    const auto signedText = [&](const std::string& text) { return verify(text, key.signatureFile(text)); };

    EXPECT_EQ(verify(manifest, good, "v1.0.0", "RWQ="), UpdateResult::KeyUnusable);
    EXPECT_EQ(verify(manifest, ""), UpdateResult::SignatureMalformed);
    EXPECT_EQ(verify(manifest, good + "a fifth line\n"), UpdateResult::SignatureMalformed);
    EXPECT_EQ(verify(manifest, replaced(good, "by the", "by\rthe")), UpdateResult::SignatureMalformed);
    EXPECT_EQ(verify(manifest, replaced(good, "untrusted", "Untrusted")), UpdateResult::SignatureMalformed);
    EXPECT_EQ(verify(manifest, other.signatureFile(manifest)), UpdateResult::OtherKey);
    EXPECT_EQ(verify(manifest, sameId.signatureFile(manifest)), UpdateResult::ManifestNotSigned);
    EXPECT_EQ(verify(manifest + " ", good), UpdateResult::ManifestNotSigned);
    // The signature of the manifest still holds here; the changed words lie in the comment, which
    // is checked separately.
    EXPECT_EQ(verify(manifest, replaced(good, "made by", "sold by")), UpdateResult::CommentNotSigned);
    EXPECT_EQ(signedText("{}"), UpdateResult::ManifestMalformed);
    EXPECT_EQ(signedText(Make_Manifest("v2.0.1", Archive)), UpdateResult::OtherRelease);
    // An equal running version is refused just like a newer one.
    EXPECT_EQ(verify(manifest, good, "v2.0.0"), UpdateResult::NotNewer);
    EXPECT_EQ(verify(manifest, good, "v2.1.0"), UpdateResult::NotNewer);
    EXPECT_EQ(signedText(Make_Manifest("v2.0.0", "another archive")), UpdateResult::ArchiveChanged);
    // Spaces behind the JSON leave it valid, and it is signed, so the size alone is refused.
    EXPECT_EQ(signedText(manifest + std::string(5000, ' ')), UpdateResult::TooLarge);
}

TEST(UpdateSig, ReadsOnlyStrictManifests) {
    const std::string good = Make_Manifest("v2.0.0", Archive), digest = Sha256_Hex(Bytes_Of(Archive));
    UpdateManifest manifest;
    ASSERT_EQ(UpdateSig_ParseManifest(good, manifest), UpdateResult::Ok);
    EXPECT_EQ(manifest.digests[ThisUpdatePlatform], digest);
    // Besides text that is no object, these are an unknown key on either level, a key given twice
    // even with the same value, a digest in capitals and a version without its v.
    for (const std::string& bad :
         {std::string(), std::string("[]"), replaced(good, "{", "{\"more\":1,"), replaced(good, "\"version\"", "\"version\":\"v2.0.0\",\"version\""),
          replaced(good, "{\"zantro", "{\"more\":\"\",\"zantro"), replaced(good, digest, std::string(64, 'A')), replaced(good, "v2.0.0\"}", "2.0.0\"}")})
        EXPECT_EQ(UpdateSig_ParseManifest(bad, manifest), UpdateResult::ManifestMalformed) << bad;
}

TEST(UpdateSig, AcceptsOnlyTheCanonicalBase64) {
    std::vector<u8> bytes;
    for (const std::string text : {"vek", "v", "ve", "vek test"}) {
        EXPECT_TRUE(UpdateSig_Base64Decode(Make_Base64(text), bytes));
        EXPECT_EQ(std::string(bytes.begin(), bytes.end()), text);
    }
    // In dh== two digits carry 12 bits for one byte. The 4 bits left over must be zero, but h has
    // the value 33 and sets the lowest. The last text is given its length because it contains a
    // null character.
    for (const std::string& text :
         {std::string(), std::string("dg="), std::string("dh=="), std::string("d==="), std::string("===="), std::string("dg==dmVr"), std::string("d\0==", 4)})
        EXPECT_FALSE(UpdateSig_Base64Decode(text, bytes)) << text;
}

TEST(UpdateCheck, SeesOnlyWholeReleases) {
    const std::string good = Make_LatestAnswer("v2.0.0");
    std::string tag;
    ASSERT_TRUE(UpdateCheck_ParseRelease(good, tag));
    EXPECT_EQ(tag, "v2.0.0");
    EXPECT_TRUE(UpdateCheck_ParseRelease(replaced(good, "\"assets\":[", "\"assets\":[7,{\"name\":7},"), tag));
    // The open brackets would nest 200000 deep, so a parser that recurses must refuse them before
    // its stack runs out. Renaming macos takes away one platform's archive, which is enough to
    // refuse the release.
    for (const std::string& bad : {std::string(), std::string(200000, '['), replaced(good, "\"draft\":false,", ""),
                                   replaced(good, "\"draft\":false", "\"draft\":true"), replaced(good, "\"prerelease\":false", "\"prerelease\":\"false\""),
                                   replaced(good, "macos", "amiga"), replaced(good, "\"tag_name\"", "\"tag_name\":\"v2.0.0\",\"tag_name\""),
                                   replaced(good, "{\"name\"", "{\"name\":\"a\",\"name\""), replaced(good, "\"tag_name\":\"v", "\"tag_name\":\"V"), good + "x"})
        EXPECT_FALSE(UpdateCheck_ParseRelease(bad, tag)) << bad.substr(0, 300);
}
