#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <span>
#include <string>
#include <string_view>

enum class VaelLandmarkKind : uint8_t { Flag, Site };

/// A flag that hangs tangled round its pole until players free it, or a site with an old lander, rover or
/// wreck to survey. The record itself never changes.
struct VaelLandmark {
    std::string id; ///< "flag/ke", "site/luna-9": in saves and messages
    VaelLandmarkKind kind = VaelLandmarkKind::Flag;
    int index = 0; ///< in `VaelLandmarks::All`

    std::string code; ///< a flag's country (ISO 3166), which names its picture; for a site, the end of its id
    float latitude = 0, longitude = 0;

    // Of flags
    float aspect = 4 / 3.0f; ///< the width of the flag's cloth divided by its height

    // Of sites; the texts are English
    const char *name = "", *nation = "", *date = "", *story = "";
    const char* model = ""; ///< below `VaelLandmarks::SiteModelPath`
    float radius = 0;       ///< metres; how much ground it takes

    bool IsSite() const { return kind == VaelLandmarkKind::Site; }
    std::string_view Year() const { return std::string_view(date).substr(0, 4); } ///< none for flags

    // In the player's language
    std::string Name() const;
    std::string Nation() const; ///< whose site it is; none for flags
    std::string Story() const;
};

/// All flags and survey sites of the moon, and conversions between directions and latitude and longitude.
class VaelLandmarks {
public:
    static constexpr const char *FlagModelPath = "Vael/Landmarks/LunarFlag",
                                *FlagTexturePath = "Vael/Landmarks/Flags/",
                                *SiteModelPath = "Vael/Landmarks/Sites/", *SiteStakeModel = "survey_stake";

    /// First the flags, then the sites.
    static std::span<const VaelLandmark> All();
    /// Null if there is no such landmark.
    static const VaelLandmark* Find(std::string_view id);

    /// The direction from the world's centre, with the same bits on every computer. Angles are in degrees:
    /// north and east are positive, north is +y, and longitude 0 lies towards −z.
    static Vec3 Direction(float latitude, float longitude);
    static void Coordinates(Vec3 direction, float& latitude, float& longitude);
    /// "12° N  34° W"
    static std::string CoordinateText(Vec3 direction);
};

/// Turns a text into a number that is the same on every computer. From it follows, for instance, in which
/// direction a landmark faces.
struct VaelLandmarkHash {
    static uint32_t GetStableHash(std::string_view text);
};
