/*
 * Turns the JSON record of a custom track's package into a PlanPackage, or refuses the record at
 * the first rule it breaks. One PackageReader handles one record: it checks which members are
 * there, then reads names, capabilities, relic targets, file pins, the fill, the separate relic
 * files and the evidence. Later steps lean on what earlier ones stored, above all the offer bits
 * and the set of pinned hashes, so the order in `read` matters. The relic target helpers stand
 * apart from the reader and can be used on their own.
 */
#include "ap/contract/plan_package.h"

#include "ap/contract/level_pins.h"
#include "ap/contract/plan_records.h"
#include "ap/contract/plan_texts.h"
#include "core/text.h"
#include "tracks/store/package_texts.h"

#include <algorithm>

namespace {

constexpr i32 MostTicks = 3'456'000;  // one hour, at 960 ticks a second
constexpr std::size_t LongestId = 64;
constexpr char NotFlag[] = "package capability flag is not true or false";

struct OfferBits {  // the record's flags, one for each bit of PackageOffer
    bool timeTrial = false, arcade = false, relic = false, letters = false, quenna = false;
};

// An absent member leaves its field at -1, which differs from a measured 0: `readFill` accepts
// some fills only when the count is exactly 0.
const PlanField<PlanPackage> Measured[] = {
    {"super_turbo_pads", rule::flag, &PlanPackage::superTurboPads, NotFlag, Presence::Optional},
    {"weapon_crates", rule::integer(0, 65536), &PlanPackage::weaponCrates, "", Presence::Optional},
    {"fruit_crates", rule::integer(0, 65536), &PlanPackage::fruitCrates, "", Presence::Optional},
    {"loose_fruit", rule::integer(0, 65536), &PlanPackage::looseFruit, "", Presence::Optional},
    {"checkpoints", rule::integer(1, 255), &PlanPackage::checkpoints, "", Presence::Optional},
    {"ai_nav", rule::flag, &PlanPackage::aiNav, NotFlag, Presence::Optional},
};
const PlanField<OfferBits> Offers[] = {
    {"time_trial", rule::flag, &OfferBits::timeTrial, NotFlag}, {"arcade", rule::flag, &OfferBits::arcade, NotFlag},
    {"relic", rule::flag, &OfferBits::relic, NotFlag},          {"vek_tokens", rule::flag, &OfferBits::letters, NotFlag},
    {"quenna", rule::flag, &OfferBits::quenna, NotFlag},
};

// The result refers to the string inside `value`, so it is valid only as long as that JSON is;
// callers here copy it at once.
const std::string& text(const Json& value, bool (*isGood)(std::string_view), const char* sentence) {
    ContentPlan_Require(value.is_string() && isGood(value.get_ref<const std::string&>()), sentence);
    return value.get_ref<const std::string&>();
}
// The second test refuses the capital hex digits A to F, so that one UUID has a single spelling.
bool isLowerUuid(std::string_view text) {
    return Uuid_IsCanonical(text) && std::ranges::none_of(text, [](char c) { return c >= 'A' && c <= 'F'; });
}

// Holds a reference to the record, which must outlive the reader. `read` moves the finished
// package out, so a reader is good for one call.
class PackageReader {
public:
    explicit PackageReader(const Json& record) : m_record(record) {}

    PlanPackage read() {
        ContentPlan_Require(m_record.is_object(), "package record is not an object");
        // Optional members are erased from a copy, so that the field check below sees just the ten
        // fixed ones. Erasing a name that isn't there does nothing. `m_record` stays whole for the
        // steps that follow.
        Json rest = m_record;
        for (const char* optional : {"relic_targets", "relic_files", "fill"}) rest.erase(optional);
        // Must come before the erase on the next line, while `rest` can still show whether the
        // member was given.
        ContentPlan_Require(!rest.contains("relic_revision") || has("relic_files"), "relic_revision is only allowed together with relic_files");
        rest.erase("relic_revision");
        if (has("locator")) readLocator(m_record["locator"]);
        rest.erase("locator");
        ContentPlan_CheckRecordFields(rest, {"id", "content_id", "uuid", "revision", "display_name", "author", "laps", "capabilities", "files", "evidence"});

        readNames();
        // Sets the offer bits that the relic targets, the fill and the relic files are checked
        // against, so it has to run before them.
        readCapabilities();
        readRelicTargets();
        m_package.files = PackagePins_Check(m_record["files"], "package must pin exactly the LEV then the VRM", m_digests);
        if (has("fill")) readFill();
        if (has("relic_files")) readRelicFiles();
        // Comes last, because evidence may name hashes from either pair of files and `m_digests`
        // is complete only after both have been read.
        checkEvidence();
        return std::move(m_package);
    }

private:
    bool has(const char* name) const { return m_record.contains(name); }
    // True only if all the given bits are set. With Arcade and Relic offered (2 | 4 = 6), asking
    // for Relic | TimeTrial (5) gives 6 & 5 = 4, which is not 5, so the answer is false.
    bool offers(u32 bits) const { return (m_package.offers & bits) == bits; }

    // Takes a copy, because the two optional members are taken out of it before the rest is
    // checked against the fixed list. The source link and the kind are checked but not kept.
    void readLocator(Json locator) {
        ContentPlan_Require(locator.is_object(), "package locator is not an object");
        const Json patchName = locator.value("patch_name", Json()), source = locator.value("source_url", Json());
        const bool hasName = locator.erase("patch_name") > 0, hasSource = locator.erase("source_url") > 0;
        ContentPlan_CheckRecordFields(locator, {"kind", "patch_sha256", "bigfile_index"});
        ContentPlan_Require(locator["kind"] == "xdelta", "package locator kind is not xdelta");
        ContentPlan_Require(ContentPlan_IsDigest(locator["patch_sha256"]), "package locator hash is not 64 lowercase hex characters");
        m_package.bigfileIndex = ContentPlan_ReadExactInteger(locator["bigfile_index"], 0, 4095);
        ContentPlan_Require(!hasName || ContentPlan_IsPrintableText(patchName, 64, "", ' '), "package locator patch name is not printable ASCII");
        ContentPlan_Require(!hasSource || ContentPlan_IsPrintableText(source, 128, "https://", '!'), "package locator source is not an https link");
        if (hasName) m_package.patchName = patchName.get<std::string>();
        m_package.patchSha256 = locator["patch_sha256"].get<std::string>();
    }

    void readNames() {
        m_package.contentId = text(m_record["content_id"], ContentPlan_IsTrackKey, "package track key is not lowercase hyphenated text");
        m_package.revision = text(m_record["revision"], ContentPlan_IsRevisionText, "package revision has unsupported characters");
        // The id is built from its parts and the record's own id must equal it. "package/" and the
        // second slash take 9 bytes, which leaves 55 for the track key and the revision together.
        m_package.id = "package/" + m_package.contentId + "/" + m_package.revision;
        ContentPlan_Require(m_package.id.size() <= LongestId, "package id exceeds 64 bytes");
        ContentPlan_Require(m_record["id"] == m_package.id, "package id is not package/<content_id>/<revision>");
        m_package.uuid = text(m_record["uuid"], isLowerUuid, "package uuid is not a lowercase UUID");
        m_package.displayName = ContentPlan_CheckIdentityText(m_record["display_name"], PlanText::DisplayLabel);
        m_package.author = ContentPlan_CheckIdentityText(m_record["author"], PlanText::DisplayLabel);
        m_package.laps = ContentPlan_ReadExactInteger(m_record["laps"], 1, 7);
    }

    void readCapabilities() {
        // Measured members are removed from this copy as they are read, so that the strict read of
        // the five offer flags doesn't meet names it doesn't know.
        Json offers = m_record["capabilities"];
        for (const PlanField<PlanPackage>& field : Measured)
            if (const Json* value = ContentPlan_Member(offers, field.name)) {
                ContentPlan_ReadField(*value, field, m_package);
                offers.erase(field.name);
            }
        OfferBits bits;
        ContentPlan_ReadRecord(offers, Offers, bits);
        m_package.offers = bits.timeTrial * PackageOffer::TimeTrial | bits.arcade * PackageOffer::Arcade | bits.relic * PackageOffer::Relic |
                           bits.letters * PackageOffer::Letters | bits.quenna * PackageOffer::Quenna;
    }

    void readRelicTargets() {
        m_package.hasRelicTargets = has("relic_targets");
        // The equality works both ways: targets without the relic capability are refused, and so
        // is the capability without targets.
        ContentPlan_Require(m_package.hasRelicTargets == offers(PackageOffer::Relic), "relic_targets must be present exactly when relic is true");
        if (!m_package.hasRelicTargets) return;
        ContentPlan_CheckRecordFields(m_record["relic_targets"], {"sapphire", "gold", "platinum"});
        m_package.relicTargets = RelicTargets_Read(m_record["relic_targets"]);
        ContentPlan_Require(RelicTargets_AreStrict(m_package.relicTargets), "relic targets must get strictly faster from sapphire to platinum");
    }

    void readFill() {
        // The fill is validated against the main files' hashes, the laps and the relic targets, so
        // all of these must have been read already.
        m_package.fill = ValidateTrackFill(m_record["fill"], {m_package.files.levSha256, m_package.files.vrmSha256, m_package.laps, m_package.relicTargets});
        const TrackFill& fill = m_package.fill;
        const bool mainPair = !has("relic_files");
        ContentPlan_Require(fill.timeCrates.empty() || (mainPair && offers(PackageOffer::Relic | PackageOffer::TimeTrial)),
                            "track fill requires Relic Race on the main LEV and VRM pair");
        // A count of -1, where the seed doesn't say, fails as well: only a LEV stated to have 0
        // weapon crates may be filled. The fruit crates below follow the same rule.
        ContentPlan_Require(fill.weaponCrates.empty() || (mainPair && m_package.weaponCrates == 0),
                            "weapon crates fill only a LEV measured without weapon crates");
        ContentPlan_Require(fill.letters.empty() || (mainPair && offers(PackageOffer::Arcade) && !offers(PackageOffer::Letters)),
                            "letters fill only an arcade LEV without VEK letters");
        ContentPlan_Require(fill.fruitCrates.empty() || (mainPair && m_package.fruitCrates == 0),
                            "Quenna crates fill only a LEV measured without Quenna crates");
    }

    void readRelicFiles() {
        ContentPlan_Require(offers(PackageOffer::Relic), "relic_files requires the relic capability");
        ContentPlan_Require(m_package.hasRelicTargets, "relic_files requires relic_targets");
        m_package.hasRelicFiles = true;
        m_package.relicFiles = PackagePins_Check(m_record["relic_files"], "relic_files must pin exactly the LEV then the VRM", m_digests);
        // One file may be shared: the same LEV with another VRM passes, and only a pair that
        // matches in both hashes is refused.
        ContentPlan_Require(m_package.relicFiles.levSha256 != m_package.files.levSha256 || m_package.relicFiles.vrmSha256 != m_package.files.vrmSha256,
                            "relic_files is the same pair as files");
        if (has("relic_revision"))
            m_package.relicRevision = text(m_record["relic_revision"], ContentPlan_IsRevisionText, "package revision has unsupported characters");
    }

    void checkEvidence() const {  // evidence: who has verified what the track offers; checked, but not kept
        const Json& evidence = m_record["evidence"];
        // An empty list is accepted, so evidence is not required; 16 entries is the most.
        ContentPlan_Require(evidence.is_array() && evidence.size() <= 16, "package evidence array bounds");
        for (const Json& entry : evidence) {
            ContentPlan_CheckRecordFields(entry, {"capability", "verifier", "revision", "level", "file_hashes"});
            ContentPlan_CheckIdentityText(entry["capability"]);
            ContentPlan_CheckIdentityText(entry["verifier"]);
            ContentPlan_ReadExactInteger(entry["revision"], 1, INT32_MAX);
            ContentPlan_Require(entry["level"] == "structural" || entry["level"] == "runtime", "package evidence level");
            const Json& hashes = entry["file_hashes"];
            ContentPlan_Require(hashes.is_array() && !hashes.empty() && hashes.size() <= 2, "package evidence hash list bounds");
            // Starts afresh for each entry. The insertion below fails on a repeat, so an entry
            // can't name one hash twice, though different entries may name the same one.
            std::set<std::string> named;
            for (const Json& hash : hashes)
                ContentPlan_Require(hash.is_string() && m_digests.contains(hash.get_ref<const std::string&>()) && named.insert(hash.get<std::string>()).second,
                                    "package evidence names a hash that is not one of its pins");
        }
    }

    const Json& m_record;
    PlanPackage m_package;
    std::set<std::string, std::less<>> m_digests;
};

}  // namespace

RelicTargets RelicTargets_Read(const Json& targets) {
    const auto ticks = [&](const char* name) { return ContentPlan_ReadExactInteger(targets.at(name), 1, MostTicks); };
    return {ticks("sapphire"), ticks("gold"), ticks("platinum")};
}
// Fewer ticks are faster. Sapphire 96000, gold 86400 and platinum 76800 (100, 90 and 80 seconds)
// pass; two equal targets fail.
bool RelicTargets_AreStrict(const RelicTargets& targets) { return targets.platinum < targets.gold && targets.gold < targets.sapphire; }

PlanPackage ValidatePackageRecord(const Json& package) { return PackageReader(package).read(); }
