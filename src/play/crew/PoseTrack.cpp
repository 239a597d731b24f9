#include "play/crew/PoseTrack.h"
#include "engine/maths/Scalar.h"

namespace {

constexpr double LongestGuess = 0.25;   // seconds for which the crewmate moves on after the newest pose
constexpr double CorrectSeconds = 0.15; // in which the error of such a guess fades
constexpr float Jump = 80;              // metres between two poses; more is a jump to another place
constexpr size_t Most = 24;
constexpr double LateShare = 0.05; // how much each message changes the average `late`
// Seconds by which the average `late` may differ from the newest pose's own value. After one of the computers
// was suspended, it would differ by more.
constexpr double MostWrong = 0.25;

} // namespace

void PoseTrack::Add(double sent, double now, const Pose& pose) {
    bool overtaken = !poses.empty() && sent <= poses.back().time;
    if (!overtaken && !poses.empty() && Distance(poses.back().position, pose.position) > double(Jump))
        Clear();
    double way = now - sent;
    late = late == -1 ? way : late + (way - late) * LateShare;
    if (overtaken) return;
    late = Clamp(late, way - MostWrong, way + MostWrong);
    DVec3 shown = poses.empty() ? pose.position : At(now).position;
    poses.push_back({pose, sent});
    if (poses.size() > Most) poses.pop_front();
    error = Vec3(shown - Along(now - late - delay).position);
    errorAt = now;
}

PoseTrack::Pose PoseTrack::At(double now) const {
    Pose pose = Along(now - late - delay);
    float left = 1 - Smoothstep(Clamp01(float((now - errorAt) / CorrectSeconds)));
    pose.position += DVec3(error * left);
    return pose;
}

PoseTrack::Pose PoseTrack::Along(double time) const {
    size_t next = 0;
    while (next < poses.size() && poses[next].time < time) next++;
    if (next == 0) return poses.front();
    const Sent& a = poses[next - 1];
    if (next == poses.size()) {
        Pose guess = a;
        guess.position += DVec3(a.velocity) * std::min(time - a.time, LongestGuess);
        return guess;
    }
    // A curve that begins and ends with the speeds of the two poses
    const Sent& b = poses[next];
    double length = b.time - a.time, t = (time - a.time) / length, u = 1 - t;
    Pose pose;
    pose.position = a.position * (u * u * (1 + 2 * t)) + b.position * (t * t * (3 - 2 * t)) +
                    (DVec3(a.velocity) * (u * u * t) - DVec3(b.velocity) * (t * t * u)) * length;
    pose.velocity = Lerp(a.velocity, b.velocity, float(t));
    pose.carried = Lerp(a.carried, b.carried, float(t));
    pose.rotation = Slerp(a.rotation, b.rotation, float(t));
    return pose;
}
