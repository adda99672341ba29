/*
 * Derives two facts from a level file: a digest of its road's shape, and the number of fruit that
 * its instances are sure to give. The digest relies on the pointer map and so needs a file that
 * `LevPointerMap_Parse` accepts, while the fruit count follows plain offsets and checks each one
 * itself. Both throw refusals on the way, which the public functions turn into an empty string or
 * false.
 */
#include "tracks/runtime/lev_facts.h"

#include "core/files.h"
#include "core/ids/geometry.h"
#include "core/ids/model.h"
#include "core/refusal.h"
#include "game/engine/formats/level_format.h"
#include "tracks/runtime/lev_file.h"
#include "tracks/runtime/level_report.h"

#include <algorithm>
#include <array>

using Position = std::array<i16, 3>;

static constexpr u32 MostQuads = 65536;
static constexpr u32 MostInstances = 65536;

static std::vector<Position> roadPositions(const LevPayload& lev) {
    const char* const refusal = "no road";
    // Asking for one entry makes a null mesh pointer a refusal, since a null pointer passes only
    // for an empty table.
    const u64 at = LevPointerMap_ResolveTable(lev, offsetof(LevelHeader, mesh), 1, sizeof(LevelMesh), refusal);
    const LevelMesh mesh = lev.get<LevelMesh>(at);
    Refuse_If(!mesh.blockCount || mesh.blockCount > MostQuads || !mesh.vertexCount, refusal);
    const u64 quads = LevPointerMap_ResolveTable(lev, at + offsetof(LevelMesh, blocks), mesh.blockCount, sizeof(LevelBlock), refusal);
    const u64 vertices = LevPointerMap_ResolveTable(lev, at + offsetof(LevelMesh, vertices), mesh.vertexCount, sizeof(LevelVertex), refusal);

    // Vertex indices have 16 bits, so these flags cover every value. Quads share corners, and the
    // flag lets a shared vertex be copied only once.
    std::vector<bool> taken(0x10000);
    std::vector<Position> positions;
    for (u64 quad = quads; quad < quads + mesh.blockCount * sizeof(LevelBlock); quad += sizeof(LevelBlock)) {
        const LevelBlock block = lev.get<LevelBlock>(quad);
        if (!(block.quadFlags & ids::QuadFlag::Floor)) continue;
        for (const u16 vertex : block.vertex) {
            // The table was checked for `vertexCount` entries only, so an index beyond it must be
            // refused before the read.
            Refuse_If(vertex >= mesh.vertexCount, refusal);
            if (!taken[vertex]) positions.push_back(lev.get<Position>(vertices + vertex * sizeof(LevelVertex)));
            taken[vertex] = true;
        }
    }
    Refuse_If(positions.empty(), refusal);
    // Sorting makes the result independent of the order of quads and vertices in the file.
    // Removing neighbours that are equal then drops positions stored under several vertex indices,
    // so only the set of places counts.
    std::sort(positions.begin(), positions.end());
    positions.erase(std::unique(positions.begin(), positions.end()), positions.end());
    return positions;
}

std::string Lev_RoadDigest(Bytes lev) {
    static constexpr u8 Name[] = "VEK road v1";  // comes first in the digested data, with its final 0
    return Refusal_Catch(nullptr, [&] {
        Refuse_If(lev.size() > MostLevBytes, "too long");
        const std::vector<Position> positions = roadPositions(LevPointerMap_Parse(lev));
        Sha256 digest;
        digest.add(Name);
        // A Position is three 16-bit numbers without padding, so the vector's memory can be
        // digested directly, 6 bytes for each position.
        digest.add({reinterpret_cast<const u8*>(positions.data()), positions.size() * sizeof(Position)});
        return Sha256_ToHex(digest.finish());
    });
}

// Ignores the pointer map, since the game can also load files whose map `LevPointerMap_Parse` refuses.
static FruitCount countFruit(Bytes file) {
    const char* const refusal = "no instances";
    // Must come first: it lets the length word be read, and keeps `file.size() - 4` from wrapping
    // below zero.
    Refuse_If(file.size() <= 4, refusal);
    const u32 length = LevPayload{file, {}}.get<u32>(0);
    Refuse_If(length < 64 || length > file.size() - 4, refusal);
    // With an empty pointer list only `holds` and `get` may be used here; `isListed` would index
    // an empty vector.
    const LevPayload lev{file.subspan(4, length), {}};
    const u32 instances = lev.get<u32>(offsetof(LevelHeader, instanceCount));
    const u64 table = lev.get<u32>(offsetof(LevelHeader, instances));
    Refuse_If(instances > MostInstances || table >= length || !lev.holds(table, instances * sizeof(InstanceDef)), refusal);

    FruitCount count = {};
    for (u64 at = table; at < table + instances * sizeof(InstanceDef); at += sizeof(InstanceDef)) {
        const u64 model = lev.get<u32>(at + offsetof(InstanceDef, model));
        Refuse_If(!model || !lev.holds(model, offsetof(ModelRecord, id) + sizeof(i16)), refusal);
        const i16 id = lev.get<i16>(model + offsetof(ModelRecord, id));
        count.crates += id == ids::Model::FruitCrate;
        count.loose += id == ids::Model::QuennaFruit;
    }
    // One crate counts as five fruit: 2 crates and 1 loose fruit give 1 + 5 * 2 = 11, which is
    // enough.
    count.guaranteed = count.loose + 5 * count.crates;
    count.isEnough = count.guaranteed >= 10;
    return count;
}

bool Lev_CountGuaranteedFruit(const std::string& path, FruitCount& count) {
    // Cleared first and assigned only after a full count, so a failure leaves zeros and no partial
    // numbers.
    count = {};
    return Refusal_Catch(nullptr, [&] {
        const auto file = File_ReadLinked(path, MostLevBytes);
        Refuse_If(!file, "unreadable");
        count = countFruit(*file);
        return true;
    });
}
