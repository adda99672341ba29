// Nobody was asked yet.
#include "tracks/registry/consent.h"

// Every query gets the same answer, Undecided, without being looked at.
ConsentDecision Consent_IsDownloadAllowed(const ConsentQuery&) { return ConsentDecision::Undecided; }
std::string Consent_StatusText() { return "Permission list not loaded, so download is off."; }
