#include "play/robots/cleaning/RobotSweep.h"
#include "engine/core/Time.h"
#include "play/robots/VaelRobotVacuum.h"
#include "play/robots/drive/RobotDrive.h"
#include "world/VaelWorld.h"
#include "world/dust/strokes/ToolStroke.h"
#include "world/dust/strokes/WorldStrokes.h"

namespace {

constexpr double StrokeInterval = 0.4; // seconds
constexpr float EdgeWidth = 0.05f;     // metres, of the soft edge round its strokes

} // namespace

void RobotSweep::Stop(const RobotDrive& drive) {
    if (begun) Stroke(drive, true);
    begun = false;
}

void RobotSweep::Stroke(const RobotDrive& drive, bool last) {
    if (!last && Time::Now() < next) return;
    next = Time::Now() + StrokeInterval;
    Vec3 ahead = drive.Heading(), side = Normalize(Cross(drive.Up(), ahead)),
         there = drive.Position() + ahead * body.cleaningOffset;
    if (!begun || Distance(at, there) > body.travelSpeed * 0.5f + 1) {
        at = there;
        right = side;
    }

    bool laid = Lay({.from = at,
                     .to = there,
                     .fromRight = right,
                     .toRight = side,
                     .push = ahead,
                     .width = body.cleaningWidth,
                     .depth = body.cleaningDepth},
                    0);
    begun = true;
    if (laid) { // otherwise the next stroke begins where this one did
        at = there;
        right = side;
    }
}

bool RobotSweep::Lay(CrewStroke strip, int chain) {
    strip.dose = 1;
    strip.edge = EdgeWidth;
    strip.robot = home.id;
    ToolStroke stroke;
    stroke.source = int(uint32_t(ToolStroke::OfRobot(home.id)) + 0x01010101 * uint32_t(chain));
    stroke.shape = strip;
    stroke.inventory = home.owner;
    stroke.storage = StorageId::Robot(home.id);
    stroke.cleaned = [robot = Ref<VaelRobotVacuum>(body), waiting = waiting, strip](int cells,
                                                                                    double kilograms) {
        --*waiting;
        if (robot && robot->Running() && cells > 0 && kilograms > 0) robot->Puff(strip);
    };
    if (!world.strokes.Queue(stroke)) return false;
    ++*waiting;
    return true;
}
