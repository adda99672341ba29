// Makes the rows of a scan's report from everything that the patch changed.
#pragma once
#include "tracks/import/archive_pieces.h"
#include "tracks/import/scan_report.h"

struct ScannedDisc {
    RetailDisc& retail;
    ImportScratch& scratch;
    const PatchedDisc& patched;
};
// Adds the rows to `report`. pack: the patch's descriptor, or null; isReviewedPack: this descriptor came with the program. Throws if the job has to stop, or if
// the disc or the scratch file can't be read.
void XdeltaImport_BuildScanRows(const ScannedDisc& disc, const PackDescriptor* pack, bool isReviewedPack, ScanReport& report);
