// One pad of the hubs while it is read. Each kind of entry has a file of its own.
#pragma once
#include "ap/contract/reader_tables.h"

struct PadReading {
    ReaderTables& tables;
    const Json& record;
    const Json& entry;
    PlanPad& pad;
    const std::string& id;  // "pad:" and its number

    const std::string& entryId() const { return entry.at("id").get_ref<const std::string&>(); }
};
void ReadCupEntry(PadReading& at);
void ReadTrackEntry(PadReading& at);  // one track alone, raced in up to three modes
void ReadArenaEntry(PadReading& at);

void ReadTrackChecks(PadReading& at, RacedTrack& track);
void ReadTrackBoxes(PadReading& at, const RacedTrack& track);
void SeatBoxesOnCrates(PadReading& at, const PlanPackage& package);  // where no spots are given, boxes take the places of the track's own crates

void ReadPadlessTracks(ReaderTables& tables);  // when all pads are read: what only cups race, and what their legs check

struct ModeGate {
    const char* mode;
    i32 stage;
    std::string requirement;
};
std::string PadRequirement(const ReaderTables& tables, i32 pad);  // of its first stage; "free" when it asks for nothing
void RequireGates(const PadReading& at, const std::vector<ModeGate>& gates);
