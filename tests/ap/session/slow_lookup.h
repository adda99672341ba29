// Name look-ups that hang, as with a dead name server: every host that ends in ".stuck" waits until the object goes, and is then unknown.
#pragma once

class StuckLookups {
public:
    StuckLookups();
    ~StuckLookups();
    int waiting() const;
};
