#include "engine/maths/Bounds.h"
#include "engine/maths/Colour.h"
#include "engine/maths/Rotation.h"
#include "engine/maths/Scalar.h"

#include <cmath>

namespace engine {

Vec3 ProjectOnPlane(Vec3 v, Vec3 normal) {
    float square = Dot(normal, normal);
    return square == 0 ? v : v - normal * (Dot(v, normal) / square);
}

float Angle(Vec3 a, Vec3 b) {
    double lengths = std::sqrt(double(Dot(a, a)) * double(Dot(b, b)));
    if (lengths < 1e-15) return 0;
    return float(std::acos(Clamp(double(Dot(a, b)) / lengths, -1.0, 1.0)) * 180 / 3.141592653589793);
}

float SignedAngle(Vec3 a, Vec3 b, Vec3 axis) {
    float angle = Angle(a, b);
    return Dot(axis, Cross(a, b)) < 0 ? -angle : angle;
}

Vec3 MoveTowards(Vec3 from, Vec3 target, float step) {
    Vec3 way = target - from;
    float length = Length(way);
    return length <= step || length == 0 ? target : from + way * (step / length);
}

Vec3 Slerp(Vec3 a, Vec3 b, float t) {
    t = Clamp01(t);
    float lengthA = Length(a), lengthB = Length(b);
    if (lengthA < ShortestLength || lengthB < ShortestLength) return Lerp(a, b, t);
    Vec3 from = a / lengthA, to = b / lengthB;
    Vec3 turned = AxisTurn(Cross(from, to), Angle(from, to) * t) * from;
    if (Dot(from, to) < -0.99999f) turned = Slerp(Quat(1, 0, 0, 0), FromTo(from, to), t) * from;
    if (Dot(from, to) > 0.99999f) turned = Normalize(Lerp(from, to, t));
    return turned * Lerp(lengthA, lengthB, t);
}

Vec3 RotateTowards(Vec3 from, Vec3 target, float degrees) {
    float angle = Angle(from, target);
    if (angle <= degrees) return Normalize(target) * Length(from);
    return Normalize(Slerp(Normalize(from), Normalize(target), degrees / angle)) * Length(from);
}

Quat Euler(Vec3 degrees) {
    return AxisTurn(Up, degrees.y) * AxisTurn(Right, degrees.x) * AxisTurn(Forward, degrees.z);
}

Vec3 EulerDegrees(Quat q) {
    Vec3 forward = q * Forward, up = q * Up;
    float x = std::asin(Clamp(-forward.y, -1.0f, 1.0f)), y, z;
    if (std::abs(forward.y) > 0.99999f) { // looking straight up or down, y and z can't be told apart
        y = std::atan2(-(q * Right).z, (q * Right).x);
        z = 0;
    } else {
        y = std::atan2(forward.x, forward.z);
        z = std::atan2((q * Right).y, up.y);
    }
    auto wrap = [](float radians) { return FloorMod(radians * RadiansToDegrees, 360.0f); };
    return {wrap(x), wrap(y), wrap(z)};
}

Quat AxisTurn(Vec3 axis, float degrees) {
    axis = Normalize(axis);
    float half = degrees * DegreesToRadians / 2, s = std::sin(half);
    return axis == Vec3(0) ? Quat(1, 0, 0, 0) : Quat(std::cos(half), axis.x * s, axis.y * s, axis.z * s);
}

Quat Look(Vec3 forward, Vec3 up) {
    Vec3 z = Normalize(forward);
    if (z == Vec3(0)) return Quat(1, 0, 0, 0);
    Vec3 x = Normalize(Cross(up, z));
    if (x == Vec3(0)) return FromTo(Forward, z);
    return glm::quat_cast(Mat3(x, Cross(z, x), z));
}

Quat FromTo(Vec3 from, Vec3 to) {
    from = Normalize(from);
    to = Normalize(to);
    float cosine = Dot(from, to);
    if (cosine > 0.9999999f || from == Vec3(0) || to == Vec3(0)) return Quat(1, 0, 0, 0);
    if (cosine < -0.999999f) {
        Vec3 side = Cross(Right, from);
        return AxisTurn(LengthSquared(side) < 1e-4f ? Cross(Up, from) : side, 180);
    }
    Vec3 axis = Cross(from, to);
    return Normalize(Quat(1 + cosine, axis.x, axis.y, axis.z));
}

Quat Slerp(Quat a, Quat b, float t) { return Normalize(glm::slerp(a, b, Clamp01(t))); }

Quat RotateTowards(Quat from, Quat target, float degrees) {
    float angle = Angle(from, target);
    return angle == 0 ? target : Slerp(from, target, degrees / angle);
}

float Angle(Quat a, Quat b) {
    float dot = std::min(std::abs(glm::dot(a, b)), 1.0f);
    return dot > 0.999999f ? 0 : std::acos(dot) * 2 * RadiansToDegrees;
}

Quat Inverse(Quat rotation) { return glm::inverse(rotation); }

Quat Normalize(Quat q) {
    float length = std::sqrt(glm::dot(q, q));
    return length > 1e-10f && std::isfinite(length) ? q / length : Quat(1, 0, 0, 0);
}

Mat4 Compose(Vec3 position, Quat rotation, Vec3 scale) {
    Mat3 turn = glm::mat3_cast(rotation);
    return Mat4(Vec4(turn[0] * scale.x, 0), Vec4(turn[1] * scale.y, 0), Vec4(turn[2] * scale.z, 0),
                Vec4(position, 1));
}

Mat4 Inverse(const Mat4& matrix) { return glm::inverse(matrix); }

Bounds Bounds::Transformed(const Mat4& m) const {
    if (Empty()) return *this;
    Vec3 centre = TransformPoint(m, Centre()), e = Extents();
    Vec3 reach = glm::abs(Vec3(m[0])) * e.x + glm::abs(Vec3(m[1])) * e.y + glm::abs(Vec3(m[2])) * e.z;
    return {centre - reach, centre + reach};
}

float SmoothDamp(float current, float target, float& speed, float smoothSeconds, float seconds,
                 float maximumSpeed) {
    smoothSeconds = std::max(0.0001f, smoothSeconds);
    float omega = 2 / smoothSeconds, x = omega * seconds;
    float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
    float limit = maximumSpeed * smoothSeconds, change = Clamp(current - target, -limit, limit);
    float step = (speed + omega * change) * seconds;
    float result = current - change + (change + step) * decay;
    speed = (speed - omega * step) * decay;
    if ((target > current) == (result > target)) { // never past the target
        result = target;
        speed = 0;
    }
    return result;
}

float ToLinear(float x) { return x <= 0.04045f ? x / 12.92f : std::pow((x + 0.055f) / 1.055f, 2.4f); }
float ToShown(float x) { return x <= 0.0031308f ? x * 12.92f : 1.055f * std::pow(x, 1 / 2.4f) - 0.055f; }

Vec4 Colour::Linear() const { return {ToLinear(r), ToLinear(g), ToLinear(b), a}; }
Colour Colour::FromLinear(Vec4 c) { return {ToShown(c.r), ToShown(c.g), ToShown(c.b), c.a}; }

bool Colour::operator==(const Colour& o) const {
    Vec4 d = Vector() - o.Vector();
    return glm::dot(d, d) < 1e-10f;
}

std::optional<Colour> Colour::Parse(std::string_view text) {
    if (text.empty() || text[0] != '#') return {};
    text.remove_prefix(1);
    bool shortForm = text.size() == 3 || text.size() == 4;
    if (!shortForm && text.size() != 6 && text.size() != 8) return {};
    int parts[8] = {}, values[4] = {0, 0, 0, 255};
    for (size_t i = 0; i < text.size(); i++) {
        char c = text[i];
        if (c >= '0' && c <= '9')
            parts[i] = c - '0';
        else if (c >= 'a' && c <= 'f')
            parts[i] = c - 'a' + 10;
        else if (c >= 'A' && c <= 'F')
            parts[i] = c - 'A' + 10;
        else
            return {};
    }
    size_t count = shortForm ? text.size() : text.size() / 2;
    for (size_t i = 0; i < count; i++)
        values[i] = shortForm ? parts[i] * 17 : parts[2 * i] * 16 + parts[2 * i + 1];
    return Bytes(values[0], values[1], values[2], values[3]);
}

Colour Colour::Hsv(float hue, float saturation, float value) {
    auto part = [&](float shift) {
        float k = FloorMod(shift + hue * 6, 6.0f);
        return value - value * saturation * std::max(0.0f, std::min({k, 4 - k, 1.0f}));
    };
    return {part(5), part(3), part(1), 1};
}

Vec3 Colour::ToHsv() const {
    float high = std::max({r, g, b}), range = high - std::min({r, g, b});
    if (range == 0) return {0, 0, high};
    float hue = high == r ? (g - b) / range : high == g ? 2 + (b - r) / range : 4 + (r - g) / range;
    return {FloorMod(hue / 6, 1.0f), range / high, high};
}

uint32_t ColourBytes(const Colour& c) {
    auto byte = [](float part) { return uint32_t(Clamp01(part) * 255 + 0.5f); };
    return byte(c.r) | byte(c.g) << 8 | byte(c.b) << 16 | byte(c.a) << 24;
}

Colour Lerp(Colour a, Colour b, float t) {
    t = Clamp01(t);
    return a * (1 - t) + b * t;
}

} // namespace engine
