// Name look-ups that hang, like those of a dead name server: look-ups of hosts that end in ".stuck" wait until the `StuckLookups` object is destroyed, and then
// fail.
#pragma once

class StuckLookups {
public:
    StuckLookups();
    ~StuckLookups();
    int waiting() const;
};
