// Functions that read the pads of a seed's plan.
#pragma once
#include "ap/contract/reader_tables.h"

struct PadReading {
    ReaderTables& tables;
    const Json& record;
    const Json& entry;
    PlanPad& pad;
    const std::string& id;  // for example "pad:3"

    const std::string& entryId() const { return entry.at("id").get_ref<const std::string&>(); }
};
void ReadCupEntry(PadReading& at);
void ReadTrackEntry(PadReading& at);  // a single track, raced in up to three modes
void ReadArenaEntry(PadReading& at);

void ReadTrackChecks(PadReading& at, RacedTrack& track);
void ReadTrackBoxes(PadReading& at, const RacedTrack& track);
void SeatBoxesOnCrates(PadReading& at, const PlanPackage& package);  // if no box spots were picked: boxes replace weapon crates or stand at reviewed places

void ReadPadlessTracks(ReaderTables& tables);  // call after all pads: checks tracks without a pad of their own, and adds the checks for won cup legs

struct ModeGate {
    const char* mode;
    i32 stage;
    std::string requirement;
};
std::string PadRequirement(const ReaderTables& tables, i32 pad);  // id of the pad's own requirement, besides the Keys for its hub; "free": none
void RequireGates(const PadReading& at, const std::vector<ModeGate>& gates);
