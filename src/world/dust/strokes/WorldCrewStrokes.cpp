#include "world/dust/strokes/WorldCrewStrokes.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/scene/SceneObject.h"
#include "services/crew/VaelCrew.h"
#include "world/VaelWorld.h"
#include "world/crew/WorldCrew.h"
#include "world/dust/strokes/WorldStrokes.h"
#include "world/ground/WorldGround.h"
#include "world/player/WorldPlaces.h"

#include <algorithm>
#include <bit>
#include <utility>

namespace {

constexpr double SendSeconds = 0.05; // strokes are gathered for this long, then sent
constexpr double JoinSeconds = 0.5;  // distant strokes of crewmates are joined for this long
constexpr float FarAway = 150;       // metres from this player's view beyond which strokes are joined
// In metres: the longest joined stroke, how far its parts may lie off a straight line, and the widest gap
// between two parts.
constexpr float LongestRun = 3, Slack = 0.02f, Touching = 0.01f;
constexpr float MostTurn = 2; // degrees that the head may turn within a joined stroke
// Seconds for which sent strokes are kept, for crewmates who reconnect. They have less time than that to do
// so.
constexpr double RememberSeconds = 150;
constexpr float Reach = 25;        // metres that a stroke may be from its player, who may be driving
constexpr double DoubtSeconds = 3; // for which a stroke waits for news of where its player is
constexpr double HostSeconds = 60; // the same in a guest's world, as its connection may be broken
constexpr double LookAgain = 0.1;
// Strokes that may wait for such news. After a reconnection, all missed ones arrive at once.
constexpr size_t MostDoubted = 20000;
constexpr size_t MostLookedAt = 2000; // of these, checked at once; a modified game could send any number
// While this many strokes wait to be cleaned, those whose player's place was in doubt are added one at a
// time, since this player's own strokes have to wait behind them.
constexpr int MostWaiting = 256;
// In metres. Strokes with a larger head, or farther above or below the moon's radius, are refused.
constexpr float LargestHead = 32, FarthestOff = 400;
constexpr double MostSquareMetres = 200; // a guest's limit per second; no intake cleans even half of that

struct Stroke : CrewStroke {
    static constexpr CrewKind Kind{CrewMessage::Stroke, Way::Crew};
    template <class V> void Visit(V& v) {
        v(from, to, fromRight, toRight, push, width, depth, dose, edge, robot, end.cell, end.dust);
        auto sound = [](Vec3 p) { return LengthSquared(p) < 1e8f; }; // also false for NaN
        v.Check(sound(from) && sound(to) && sound(fromRight) && sound(toRight) && sound(push) && width > 0 &&
                    width <= LargestHead && depth > 0 && depth <= LargestHead && dose > 0 && edge >= -1 &&
                    edge <= LargestHead && end.cell >= 0,
                "Stroke");
    }
};

bool SameTool(const CrewStroke& a, const CrewStroke& b) {
    return a.width == b.width && a.depth == b.depth && a.edge == b.edge && !a.end && !b.end;
}

/// Returns a number for a crewmate's tool or a robot, different from those of this player's own tools.
int ToolOf(Machine from, const CrewStroke& stroke) {
    if (stroke.robot) return ToolStroke::OfRobot(stroke.robot);
    uint32_t hash = uint32_t(from.netId) ^ uint32_t(from.netId >> 32);
    hash = hash * 31 + std::bit_cast<uint32_t>(stroke.width);
    return int((hash * 31 + std::bit_cast<uint32_t>(stroke.depth)) | 0x40000000);
}

} // namespace

void WorldCrewStrokes::Listen() {
    world.strokes.LocalStroke.Add([this](const CrewStroke& stroke) { Tell(stroke); });
    world.crew.Hears<Stroke>([this](auto& from, auto& stroke) {
        float radius = world.settings.radius;
        if (std::abs(Length(stroke.from) - radius) >= FarthestOff ||
            std::abs(Length(stroke.to) - radius) >= FarthestOff)
            return;
        if (stroke.robot) { // the host moves all robots, and they clean for their owners
            PlayerId owner = ownerOf(stroke.robot);
            if (from.machine.netId == VaelCrew::HostId())
                Apply(from.machine, stroke, owner ? owner : from.player);
            return;
        }
        // A guest may send a few large strokes, but can't clean the whole moon with them.
        double cleans = double(stroke.width * (Distance(stroke.from, stroke.to) + stroke.depth));
        if (from.machine.netId != VaelCrew::HostId() && !paces[from.machine].Take(cleans, MostSquareMetres)) {
            LogErrorOnce("A crewmate's message was refused: they clean too much.");
            return;
        }
        double patience = world.crew.IsHost() ? DoubtSeconds : HostSeconds;
        Heard heard{from.machine, from.player, stroke, Time::Unscaled() + patience};
        if (MayBe(heard))
            Apply(from.machine, stroke, from.player);
        else if (doubted.size() < MostDoubted)
            doubted.push_back(heard);
    });
    world.crew.Arrived.Add([this](Machine machine) { TellAgain(machine); });
}

/// Whether the player may have been where the stroke is, as far as this computer knows. A modified game could
/// otherwise earn money for distant ground.
bool WorldCrewStrokes::MayBe(const Heard& heard) const {
    if (heard.from.netId == VaelCrew::HostId()) return true;
    auto been = [&](Vec3 place) {
        return world.crew.IsHost() ? world.places.MayReach(heard.player, place, Reach)
                                   : world.places.WasSeen(heard.player, place, Reach);
    };
    return been(heard.stroke.from) && been(heard.stroke.to);
}

void WorldCrewStrokes::HearDoubted() {
    if (Time::Unscaled() < nextDoubted) return;
    nextDoubted = Time::Unscaled() + LookAgain;
    // Accepts strokes until `MostWaiting` wait to be cleaned. If that many do already, accepts one.
    size_t left = std::min(doubted.size(), MostLookedAt);
    for (bool any = false; left > 0 && (!any || world.strokes.Waiting() < MostWaiting); left--) {
        Heard heard = std::move(doubted.front());
        doubted.pop_front();
        if (MayBe(heard)) {
            Apply(heard.from, heard.stroke, heard.player);
            any = true;
        } else if (Time::Unscaled() < heard.until) {
            doubted.push_back(heard);
        }
    }
}

void WorldCrewStrokes::Step() {
    std::erase_if(pending, [this](auto& one) {
        if (Time::Unscaled() < one.second.sendAt) return false;
        SendPending(one.second);
        return true;
    });
    HearDoubted();
    Flush(false);
}

// Sending

void WorldCrewStrokes::Tell(const CrewStroke& stroke) {
    auto [found, added] = pending.try_emplace(stroke.robot);
    Pending& last = found->second;
    if (!added && Distance(last.stroke.to, stroke.from) < Touching && SameTool(last.stroke, stroke)) {
        last.stroke.to = stroke.to;
        last.stroke.toRight = stroke.toRight;
        last.stroke.push = stroke.push;
        last.stroke.dose = std::min(last.stroke.dose + stroke.dose, 1.0f);
        return;
    }
    if (!added) SendPending(last);
    last = {stroke, Time::Unscaled() + SendSeconds};
}

void WorldCrewStrokes::SendPending(const Pending& last) {
    double now = Time::Unscaled();
    world.crew.Send(Stroke{last.stroke});
    told.push_back({now, last.stroke});
    while (told.front().at < now - RememberSeconds) told.pop_front();
}

/// Sends a reconnected crewmate the strokes that may have been lost. Any that had arrived after all do no
/// harm.
void WorldCrewStrokes::TellAgain(Machine comesBack) {
    auto since = world.crew.MissedSince(comesBack);
    if (!since) return;
    for (const Told& stroke : told) {
        if (stroke.at >= *since) world.crew.SendTo(comesBack, Stroke{stroke.stroke});
    }
}

// Receiving

void WorldCrewStrokes::Apply(Machine from, const CrewStroke& stroke, PlayerId credit) {
    int tool = ToolOf(from, stroke);
    Run& run = runs[tool];
    run.credit = credit;
    if (run.active && Joins(run, stroke)) {
        run.joints.push_back(run.stroke.to);
        run.stroke.to = stroke.to;
        run.stroke.toRight = stroke.toRight;
        run.stroke.push = stroke.push;
        return;
    }
    if (std::exchange(run.active, false)) Clean(tool, run.stroke, credit);
    if (stroke.dose < 1 || !IsFar(stroke.to)) return Clean(tool, stroke, credit);
    run = {true, stroke, Time::Unscaled(), credit, {}};
}

bool WorldCrewStrokes::IsFar(Vec3 point) const { return world.ground.DistanceFromView(point) > FarAway; }

// Strokes are only joined along a straight line, so that the joined one cleans the same ground.
bool WorldCrewStrokes::Joins(const Run& run, const CrewStroke& next) const {
    const CrewStroke& stroke = run.stroke;
    Vec3 way = next.to - stroke.from;
    float length = Length(way), last = 0;
    if (next.dose < 1 || !SameTool(next, stroke) || Distance(next.from, stroke.to) > Touching ||
        Time::Unscaled() - run.since >= JoinSeconds || Angle(stroke.fromRight, next.toRight) > MostTurn ||
        length > LongestRun)
        return false;
    Vec3 along = length > Touching ? way / length : Vec3(0);
    auto onLine = [&](Vec3 point) {
        Vec3 aside = point - stroke.from;
        float t = Dot(aside, along);
        if (t < last - Slack || t > length + Slack) return false;
        last = std::max(last, t);
        return Length(aside - along * t) <= Slack;
    };
    return std::ranges::all_of(run.joints, onLine) && onLine(stroke.to) && IsFar(next.to);
}

void WorldCrewStrokes::Flush(bool all) {
    for (auto& [tool, run] : runs) {
        if (!run.active || (!all && Time::Unscaled() - run.since < JoinSeconds)) continue;
        run.active = false;
        Clean(tool, run.stroke, run.credit);
    }
}

void WorldCrewStrokes::Clean(int tool, const CrewStroke& stroke, PlayerId credit) {
    ToolStroke clean{.source = tool, .shape = stroke};
    Vec3 centre = world.Object().Position();
    clean.shape.from += centre;
    clean.shape.to += centre;
    clean.storage = StorageId::CrewSink();
    clean.inventory = clean.credit = credit;
    if (stroke.robot) {
        clean.cleaned = [this, strip = clean.shape](int, double kilograms) {
            if (kilograms > 0) RobotCleaned(strip);
        };
    }
    world.strokes.Queue(clean);
}
