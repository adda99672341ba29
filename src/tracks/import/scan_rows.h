// Makes the rows of a scan's report.
#pragma once
#include "tracks/import/archive_pieces.h"
#include "tracks/import/scan_report.h"

struct ScannedDisc {
    RetailDisc& retail;
    ImportScratch& scratch;
    const PatchedDisc& patched;
};
// pack: the patch's descriptor, or null; isReviewedPack: this descriptor came with the program. Throws if a read fails or the job has to stop.
void XdeltaImport_BuildScanRows(const ScannedDisc& disc, const PackDescriptor* pack, bool isReviewedPack, ScanReport& report);
