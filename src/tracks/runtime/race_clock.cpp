#include "tracks/runtime/race_clock.h"

#include "core/log.h"
#include "core/types.h"

#include <ctime>

static struct {
    i64 chosen, line, end;  // seconds since 1970 when the track was chosen or restarted, and when its race began and ended; 0: not yet, or not measured
} s_marks;

static void set(i64& mark, i64 before) {
    if (!before || mark) return;
    mark = std::time(nullptr);
    if (mark < before) s_marks = {};  // the computer's clock was set back, so this race isn't measured
}

void RaceClock_Begin() { s_marks = {std::time(nullptr), 0, 0}; }
void RaceClock_MarkLine() { set(s_marks.line, s_marks.chosen); }
void RaceClock_Clear() { s_marks = {}; }

void RaceClock_OnRestart() {
    if (!s_marks.line) return;
    RaceClock_Begin();
    RaceClock_MarkLine();
}

void RaceClock_OnFinish() {
    if (s_marks.end) return;
    set(s_marks.end, s_marks.line);
    if (s_marks.end)
        ApLog_Print("[CustomTracks] race over after %lld s, begun %lld s after its track was chosen\n", static_cast<long long>(s_marks.end - s_marks.line),
                    static_cast<long long>(s_marks.line - s_marks.chosen));
}
