/*
 * Decides whether a downloaded release may be installed, by following a chain from the publisher's
 * public key: the key vouches for the manifest, the manifest names the version and a digest for
 * each platform's archive, and the digest vouches for the archive. UpdateSig_VerifyUpdate walks
 * this chain and stops at the first link that fails, so the manifest is parsed only after its
 * signatures have been verified. The functions keep no state between calls.
 */
#include "updater/update_sig.h"

#include "core/json_bounded.h"
#include "core/text.h"
#include "updater/update_check.h"
#include <algorithm>
#include <memory>
#include <nlohmann/json.hpp>
#include <openssl/evp.h>

static constexpr std::size_t LongestText = 4096;  // limit in bytes for the manifest, and for its signature
static constexpr std::size_t TagSize = 2, IdSize = 8, KeySize = 32, SignatureSize = 64;

static bool verifyEd25519(const std::array<u8, KeySize>& key, Bytes signature, Bytes message) {
    const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> publicKey(EVP_PKEY_new_raw_public_key(EVP_PKEY_ED25519, nullptr, key.data(), key.size()),
                                                                        EVP_PKEY_free);
    const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    // OpenSSL returns 1 only for a valid signature, and 0 or a negative number otherwise, so the
    // results must be compared with 1. The digest type is null because Ed25519 does its own
    // hashing.
    return publicKey && context && EVP_DigestVerifyInit(context.get(), nullptr, nullptr, nullptr, publicKey.get()) == 1 &&
           EVP_DigestVerify(context.get(), signature.data(), signature.size(), message.data(), message.size()) == 1;
}

bool UpdateSig_Base64Decode(std::string_view text, std::vector<u8>& bytes) {
    const int padding = text.ends_with("==") ? 2 : text.ends_with('=');
    bytes.resize(text.size() / 4 * 3);
    // The decoder counts padding as zero bytes: for "TQ==" it returns 3, and 3 - 2 leaves the one
    // real byte. On bad text it returns -1, which ends as an empty result and so as false.
    const int size = EVP_DecodeBlock(bytes.data(), Bytes_Of(text).data(), static_cast<int>(text.size()));
    bytes.resize(static_cast<std::size_t>(std::max(size - padding, 0)));
    // One character more than the text, for the NUL that the encoder appends. The comparison
    // refuses "TR==", for example, which decodes to the same byte as "TQ==".
    std::string again(text.size() + 1, '\0');
    EVP_EncodeBlock(reinterpret_cast<u8*>(again.data()), bytes.data(), static_cast<int>(bytes.size()));
    return !bytes.empty() && again.c_str() == text;  // false if an encoder would write another text for these bytes
}

bool UpdateSig_DecodePublicKey(std::string_view text, MinisignKey& key) {
    std::vector<u8> bytes;
    // The decoded key has 42 bytes: the two letters, 8 bytes of id and 32 bytes of key. `key` is
    // left unchanged if the text is refused.
    if (!UpdateSig_Base64Decode(text, bytes) || bytes.size() != TagSize + IdSize + KeySize || bytes[0] != 'E' || bytes[1] != 'd') return false;
    std::copy_n(bytes.begin() + TagSize, IdSize, key.id.begin());
    std::copy_n(bytes.begin() + TagSize + IdSize, KeySize, key.key.begin());
    return true;
}

namespace {
struct SignatureFile {
    bool isOfDigest;  // true: the signature covers the manifest's BLAKE2b digest; false: the manifest's text
    std::array<u8, IdSize> keyId;
    std::vector<u8> signature, commentSignature;
    std::string comment;
};
}  // namespace

static bool takePrefix(std::string& line, std::string_view prefix) {
    if (!line.starts_with(prefix)) return false;
    line.erase(0, prefix.size());
    return true;
}

static bool readSignatureFile(std::string_view text, SignatureFile& file) {
    if (text.size() > LongestText) return false;
    std::vector<std::string> lines = Str_Lines(text);
    while (!lines.empty() && lines.back().empty()) lines.pop_back();
    // The explicit length 2 keeps the NUL in the set of characters; without it the set would end
    // after "\r".
    const auto isBroken = [](const std::string& line) { return line.find_first_of(std::string_view("\r\0", 2)) != line.npos; };
    if (lines.size() != 4 || std::any_of(lines.begin(), lines.end(), isBroken)) return false;
    if (!takePrefix(lines[0], "untrusted comment: ") || !takePrefix(lines[2], "trusted comment: ")) return false;

    std::vector<u8>& bytes = file.signature;
    if (!UpdateSig_Base64Decode(lines[1], bytes) || bytes.size() != TagSize + IdSize + SignatureSize) return false;
    if (!UpdateSig_Base64Decode(lines[3], file.commentSignature) || file.commentSignature.size() != SignatureSize) return false;
    if (bytes[0] != 'E' || (bytes[1] != 'd' && bytes[1] != 'D')) return false;
    file.isOfDigest = bytes[1] == 'D';
    std::copy_n(bytes.begin() + TagSize, IdSize, file.keyId.begin());
    // Leaves just the 64 bytes of the signature, the form that both checks in
    // UpdateSig_VerifyMinisign need.
    bytes.erase(bytes.begin(), bytes.begin() + TagSize + IdSize);
    file.comment = lines[2];
    return true;
}

UpdateResult UpdateSig_VerifyMinisign(const MinisignKey& key, Bytes message, std::string_view signature, std::string* trustedComment) {
    SignatureFile file;
    if (!readSignatureFile(signature, file)) return UpdateResult::SignatureMalformed;
    // The id is not covered by a signature. It only tells a wrong key from a wrong signature; the
    // Ed25519 checks below decide.
    if (file.keyId != key.id) return UpdateResult::OtherKey;
    const auto digest = file.isOfDigest ? Blake2b_Of(message) : std::array<u8, 64>();
    if (!verifyEd25519(key.key, file.signature, file.isOfDigest ? Bytes(digest) : message)) return UpdateResult::ManifestNotSigned;

    // The second signature covers the first one followed by the comment, so a comment can't be
    // moved to another signature.
    std::vector<u8> signedComment = file.signature;
    signedComment.insert(signedComment.end(), file.comment.begin(), file.comment.end());
    if (!verifyEd25519(key.key, file.commentSignature, signedComment)) return UpdateResult::CommentNotSigned;
    // Written only after both checks, so the caller never gets a comment that isn't signed.
    if (trustedComment) *trustedComment = file.comment;
    return UpdateResult::Ok;
}

UpdateResult UpdateSig_ParseManifest(std::string_view text, UpdateManifest& manifest) {
    constexpr UpdateResult Malformed = UpdateResult::ManifestMalformed;
    nlohmann::json document;
    // Together with the size of `artifacts` below, the exact count refuses manifests that have
    // additional entries.
    if (text.size() > LongestText || !UpdateCheck_ParseStrictJson(text, document) || document.size() != 2) return Malformed;
    const nlohmann::json& artifacts = Json_Member(document, "artifacts");
    manifest.version = Json_Text(document, "version");
    if (!UpdateFiles_IsReleaseTag(manifest.version) || artifacts.size() != UpdatePlatforms) return Malformed;
    for (int platform = 0; platform < UpdatePlatforms; ++platform) {
        // The archive's name is built from the manifest's own version, so a digest listed under
        // another release's file name doesn't count.
        manifest.digests[platform] = Json_Text(artifacts, UpdateFiles_ArchiveName(manifest.version, platform));
        if (!Hex64_IsLowerDigest(manifest.digests[platform])) return Malformed;
    }
    return UpdateResult::Ok;
}

UpdateResult UpdateSig_VerifyUpdate(const UpdateClaim& claim) {
    MinisignKey key;
    if (!UpdateSig_DecodePublicKey(claim.key, key)) return UpdateResult::KeyUnusable;
    if (claim.manifest.size() > LongestText) return UpdateResult::TooLarge;
    if (const UpdateResult result = UpdateSig_VerifyMinisign(key, Bytes_Of(claim.manifest), claim.signature); result != UpdateResult::Ok) return result;

    UpdateManifest manifest;
    if (const UpdateResult result = UpdateSig_ParseManifest(claim.manifest, manifest); result != UpdateResult::Ok) return result;
    // A valid signature only shows that the publisher made this manifest. These two checks also
    // refuse a genuine manifest of another release, or of one that isn't newer than the running
    // build.
    if (manifest.version != claim.offeredVersion) return UpdateResult::OtherRelease;
    if (!UpdateFiles_IsTagNewer(manifest.version, claim.runningVersion)) return UpdateResult::NotNewer;
    if (claim.archive.size() > MostUpdateFile) return UpdateResult::TooLarge;
    // `claim.platform` is used as an index unchecked, so the caller must pass a number from 0 to
    // UpdatePlatforms - 1.
    return Sha256_Hex(claim.archive) == manifest.digests[claim.platform] ? UpdateResult::Ok : UpdateResult::ArchiveChanged;
}
