/*
 * Replaces or nudges the pose of camera 0 as environment variables demand. The variables are
 * parsed into one shared Switches object, on first use or whenever Dev_ReadCameraSwitches builds
 * it anew. A tour stop that is due in the current frame wins over the fixed camera, and its
 * position is added to the last known position of a mover. The nudge changes one component in
 * place, so it has to run after the code that writes the camera.
 */
#include "game/world/dev/dev_camera.h"

#include "core/dev_switches.h"
#include "platform/plat.h"
#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <iterator>
#include <optional>

i32 g_devObjectPositions[DevObjectCount][3];

// Limit for stops taken from the tour file; the lines after them stay unread.
static constexpr std::size_t MostStops = 1024;

namespace {
struct Pose {
    i16 position[3], angles[3];
};
struct Stop {
    i32 object;
    Pose pose;  // position: relative to the mover with the index `object`
};

// An unset or empty variable gives `unset`. Text that is not a number gives 0, since atoi reports
// no error.
int numberOf(const char* name, int unset) {
    const char* text = std::getenv(name);
    return text && *text ? std::atoi(text) : unset;
}

Pose poseOf(const int (&n)[6]) { return {{i16(n[0]), i16(n[1]), i16(n[2])}, {i16(n[3]), i16(n[4]), i16(n[5])}}; }

struct Switches {
    int component = -1, nudgeBy, nudgeFrame, nudgedFrame = -1;
    bool isFixed = false;
    Pose fixed;
    std::vector<Stop> tour;
    int tourFrom, tourEvery;

    Switches() {
        readNudge();
        readFixed();
        readTour();
    }

private:
    void readNudge() {
        static constexpr const char* Names[] = {"pitch", "yaw", "roll", "x", "y", "z"};
        if (const char* name = std::getenv("VEK_DEV_NUDGE")) {
            // The index in Names is the component's number: 0 to 2 are angles, 3 to 5 are
            // positions. An unknown name leaves -1, which turns the nudge off.
            const auto found = std::find_if(std::begin(Names), std::end(Names), [&](const char* known) { return !std::strcmp(name, known); });
            if (found != std::end(Names)) component = int(found - Names);
        }
        nudgeBy = numberOf("VEK_DEV_NUDGE_BY", 1);
        nudgeFrame = numberOf("VEK_DEV_NUDGE_FRAME", Dev_Switches().dumpFrame);
    }

    void readFixed() {
        const char* text = std::getenv("VEK_DEV_CAMERA");
        int n[6];
        isFixed = text && std::sscanf(text, "%d,%d,%d,%d,%d,%d", n, n + 1, n + 2, n + 3, n + 4, n + 5) == 6;
        if (isFixed) fixed = poseOf(n);
    }

    void readTour() {
        const char* path = std::getenv("VEK_DEV_CAMERA_TOUR");
        std::FILE* file = path ? Plat_Open(path, "r") : nullptr;
        if (!file) return;
        int object, n[6];
        // Reading ends at the first entry without seven numbers; the stops before it are kept.
        while (tour.size() < MostStops && std::fscanf(file, "%d %d %d %d %d %d %d", &object, n, n + 1, n + 2, n + 3, n + 4, n + 5) == 7)
            tour.push_back({object, poseOf(n)});
        std::fclose(file);
        tourFrom = numberOf("VEK_DEV_CAMERA_TOUR_FROM", 1500);
        // At least 1, because stopNow divides by it.
        tourEvery = std::max(numberOf("VEK_DEV_CAMERA_TOUR_EVERY", 20), 1);
    }
};

std::optional<Switches> s_switches;

Switches& switches() {
    if (!s_switches) s_switches.emplace();
    return *s_switches;
}

const Stop* stopNow(const Switches& s) {
    const int frame = Dev_Switches().frameCounter - s.tourFrom;
    if (s.tour.empty() || frame < 0) return nullptr;
    // With a start at 1500 and 20 frames for each stop, frame 1545 gives 45 / 20 = stop 2. After
    // the last stop the result is null, and the fixed camera applies again if there is one.
    const std::size_t index = std::size_t(frame / s.tourEvery);
    return index < s.tour.size() ? &s.tour[index] : nullptr;
}
}  // namespace

void Dev_ReadCameraSwitches() { s_switches.emplace(); }

int Dev_CameraOverride(i32 camera, i16 position[3], i16 angles[3]) {
    const Switches& s = switches();
    const Stop* stop = stopNow(s);
    if (camera != 0 || (!stop && !s.isFixed)) return 0;
    const Pose& pose = stop ? stop->pose : s.fixed;
    for (int i = 0; i < 3; ++i) {
        // The unsigned remainder keeps any index from the file inside the table: -1 becomes 1023.
        const i32 origin = stop ? g_devObjectPositions[u32(stop->object) % DevObjectCount][i] : 0;
        position[i] = i16(origin + pose.position[i]);
        angles[i] = pose.angles[i];
    }
    return 1;
}

int Dev_ApplyNudge(i32 camera, i16 position[3], i16 angles[3]) {
    Switches& s = switches();
    const int frame = Dev_Switches().frameCounter;
    // `nudgedFrame` keeps a second call in the same frame from adding the nudge twice. The
    // component's index is returned even if nothing was changed.
    if (camera != 0 || s.component < 0 || frame != s.nudgeFrame || frame == s.nudgedFrame) return s.component;
    s.nudgedFrame = frame;
    i16& component = s.component < 3 ? angles[s.component] : position[s.component - 3];
    component = i16(component + s.nudgeBy);
    return s.component;
}
