#include "rules/map/VaelLandmarks.h"
#include "engine/core/Unicode.h"
#include "engine/text/CountryName.h"
#include "rules/terrain/SphereSteps.h"
#include "services/text/VaelLoc.h"

#include <algorithm>
#include <vector>

namespace {

/// The members and observers of the United Nations, spread evenly over the moon. None stands on steep ground,
/// on a boulder or near a station: a test makes sure of that.
struct Flag {
    const char* country;
    float latitude, longitude;
};
// clang-format off
constexpr Flag Flags[] = {
    {"af", 81.2f, 0}, {"al", 8.8f, 115.6f}, {"dz", -43.4f, -128.8f}, {"ad", 28.2f, 172.9f},
    {"ao", -21.7f, -71.5f}, {"ag", 52.2f, -129.8f}, {"ar", -2.9f, -14.2f}, {"am", -63.2f, 101.4f},
    {"au", 15.5f, 43}, {"at", -35.1f, 158.7f}, {"az", 35.8f, 100.3f}, {"bs", -14.9f, -144.1f},
    {"bh", 64.5f, 157.6f}, {"bd", 7, -84.8f}, {"bb", -51.2f, 28.8f}, {"by", 22.3f, -29.5f},
    {"be", -27.5f, 86.1f}, {"bz", 44.2f, 27.7f}, {"bj", -8.3f, 143.3f}, {"bt", -79.9f, -101},
    {"bo", 12, -159.4f}, {"ba", -41.8f, -43.8f}, {"bw", 29.5f, -102.1f}, {"br", -20.4f, 13.5f},
    {"bn", 54.1f, -44.9f}, {"bg", -1.8f, 70.8f}, {"bf", -60.7f, -173.6f}, {"bi", 16.7f, 128},
    {"cv", -33.6f, -116.4f}, {"kh", 37.2f, -174.7f}, {"cm", -13.6f, -59.1f}, {"ca", 67.4f, -117.4f},
    {"cf", 4.7f, -1.8f}, {"td", -49.4f, 113.8f}, {"cl", 23.6f, 55.4f}, {"cn", -26.2f, 171.1f},
    {"co", 45.9f, 112.7f}, {"km", -7.1f, -131.7f}, {"cg", -74.6f, -16.1f}, {"cd", 11.2f, -74.4f},
    {"cr", -39.3f, 43.5f}, {"ci", 32.9f, -17.1f}, {"hr", -19.2f, 98.5f}, {"cu", 56.2f, 40.1f},
    {"cy", -0.6f, 155.7f}, {"cz", -58.4f, -88.6f}, {"dk", 18.9f, -145.2f}, {"dj", -32.2f, -31.4f},
    {"dm", 38.7f, -89.7f}, {"do", -10.4f, 25.9f}, {"ec", 70.7f, -32.5f}, {"eg", 4.2f, 82.2f},
    {"sv", -47.6f, -161.2f}, {"gq", 24.9f, 140.4f}, {"er", -24.9f, -104}, {"ee", 47.6f, -162.3f},
    {"sz", -5.9f, -46.7f}, {"et", -70.7f, 68.9f}, {"fj", 12.4f, 10.6f}, {"fi", -38.7f, 126.2f},
    {"fr", 32.2f, 67.8f}, {"ga", -17.9f, -176.5f}, {"gm", 58.4f, 125.1f}, {"ge", 0.6f, -119.3f},
    {"de", -56.2f, -3.7f}, {"gh", 19.2f, -62}, {"gr", -30.9f, 53.6f}, {"gd", 40.3f, -4.7f},
    {"gt", -11.2f, 110.9f}, {"gn", 74.6f, 52.5f}, {"gw", 7.1f, 168.1f}, {"gy", -45.9f, -76.2f},
    {"ht", 26.2f, -134.6f}, {"hn", -23.6f, -19}, {"hu", 49.4f, -77.3f}, {"is", -4.7f, 38.3f},
    {"in", -67.4f, 153.9f}, {"id", 13.6f, 95.6f}, {"ir", -37.2f, -148.8f}, {"iq", 33.6f, 152.8f},
    {"ie", -16.7f, -91.6f}, {"il", 60.7f, -149.9f}, {"it", 1.8f, -34.3f}, {"jm", -54.1f, 81.3f},
    {"jp", 20.4f, 23}, {"jo", -29.5f, 138.6f}, {"kz", 41.8f, 80.2f}, {"ke", -10, -164.1f},
    {"ki", 78.9f, 147.4f}, {"kp", 8.3f, -106.9f}, {"kr", -44.2f, 8.8f}, {"kw", 27.5f, -49.6f},
    {"kg", -22.3f, 66}, {"la", 53.2f, 7.7f}, {"lv", -3.5f, 123.3f}, {"lb", -64.5f, -121.1f},
    {"ls", 14.9f, -179.5f}, {"lr", -35.8f, -63.8f}, {"ly", 35.1f, -122.2f}, {"li", -15.5f, -6.6f},
    {"lt", 63.2f, -64.9f}, {"lu", 2.9f, 50.7f}, {"mg", -52.2f, 166.3f}, {"mw", 21.7f, 108},
    {"my", -28.2f, -136.4f}, {"mv", 43.4f, 165.2f}, {"ml", -8.8f, -79.2f}, {"mt", -81.2f, 36.5f},
    {"mh", 9.4f, -21.9f}, {"mr", -42.6f, 93.7f}, {"mu", 28.8f, 35.4f}, {"mx", -21, 151},
    {"fm", 53.1f, 92.6f}, {"md", -2.4f, -151.7f}, {"mc", -61.9f, -36.1f}, {"mn", 16.1f, -94.5f},
    {"me", -34.3f, 21.2f}, {"ma", 34.8f, -36}, {"mz", -14.3f, 78.4f}, {"mm", 67.9f, 20.1f},
    {"na", 4.1f, 135.7f}, {"nr", -50.3f, -108.7f}, {"np", 22.9f, -167.1f}, {"nl", -26.8f, -51.4f},
    {"nz", 45, -109.8f}, {"ni", -7.7f, 5.8f}, {"ne", -77, 121.5f}, {"ng", 10.6f, 63.1f},
    {"mk", -41, 178.7f}, {"no", 30.2f, 120.4f}, {"om", -19.8f, -124}, {"pk", 55.1f, 177.6f},
    {"pw", -1.2f, -66.7f}, {"pa", -59.5f, 48.9f}, {"pg", 17.3f, -9.5f}, {"py", -32.9f, 106.1f},
    {"pe", 38, 47.8f}, {"ph", -13, 163.4f}, {"pl", 69, 105}, {"pt", 5.3f, -139.3f},
    {"qa", -48.5f, -23.7f}, {"ro", 24.2f, -82.1f}, {"ru", -25.5f, 33.6f}, {"rw", 46.7f, -24.8f},
    {"kn", -8, 93.4f}, {"lc", -72.5f, -153.6f}, {"vc", 11.8f, 148.1f}, {"ws", -39.5f, -96.3f},
    {"sm", 31.5f, -154.7f}, {"st", -18.5f, -39}, {"sa", 57.2f, -97.4f}, {"sn", 0, 18.2f},
    {"rs", -57.2f, 133.9f}, {"sc", 18.5f, 75.5f}, {"sl", -31.5f, -168.9f}, {"sg", 39.5f, 132.8f},
    {"sk", -11.8f, -111.6f}, {"si", 72.5f, -170}, {"sb", 6.5f, -54.3f}, {"so", -46.7f, 61.3f},
    {"za", 22.5f, 0}, {"ss", -24.2f, 118.5f}, {"es", 48.5f, 60.2f}, {"lk", -5.3f, 175.8f},
    {"sd", -69, -68.6f}, {"sr", 15, -126.9f}, {"se", -38, -11.3f}, {"ch", 32.9f, -69.7f},
    {"sy", -17.3f, 46}, {"tj", 59.5f, -8.5f}, {"tz", 1.2f, 103.2f}, {"th", -55.1f, -141.2f},
    {"tl", 19.8f, 160.5f}, {"tg", -30.2f, -83.9f}, {"to", 41, -142.2f}, {"tt", -10.6f, -26.6f},
    {"tn", 77, -85}, {"tr", 7.7f, 30.6f}, {"tm", -45, 146.3f}, {"tv", 26.8f, 87.9f},
    {"ug", -22.9f, -156.5f}, {"ua", 50.3f, 145.2f}, {"ae", -4.1f, -99.2f}, {"gb", -65.9f, 16.4f},
    {"us", 14.3f, -41.9f}, {"uy", -36.5f, 73.7f}, {"uz", 34.3f, 15.3f}, {"vu", -16.1f, 130.9f},
    {"ve", 61.9f, 72.6f}, {"vn", 4.4f, -171.8f}, {"ye", -53.1f, -56.2f}, {"zm", 21, -114.5f},
    {"zw", -28.8f, 1.1f}, {"va", 42.6f, -57.3f}, {"ps", -9.4f, 58.4f},
};
// clang-format on

constexpr const char *UnitedStates = VaelLoc::N("United States"), *SovietUnion = VaelLoc::N("Soviet Union"),
                     *China = VaelLoc::N("China"), *India = VaelLoc::N("India"), *Japan = VaelLoc::N("Japan"),
                     *Israel = VaelLoc::N("Israel");

struct Site {
    const char *code, *name, *nation, *date;
    float latitude, longitude;
    const char* model;
    float radius;
    const char* story;
};
constexpr Site Sites[] = {
    {"luna-2", VaelLoc::N("Luna 2"), SovietUnion, "1959-09-13", 29.1f, 0, "wreck", 2.4f,
     VaelLoc::N("The first thing people ever threw at the Moon. It hit.")},
    {"ranger-7", VaelLoc::N("Ranger 7"), UnitedStates, "1964-07-31", -10.63f, -20.68f, "wreck", 2.4f,
     VaelLoc::N("Took 4,308 pictures on the way down. None of the landing.")},
    {"luna-9", VaelLoc::N("Luna 9"), SovietUnion, "1966-02-03", 7.08f, -64.37f, "petals", 1.3f,
     VaelLoc::N("The first soft landing. It proved that the dust would carry a lander, and a cleaner.")},
    {"surveyor-1", VaelLoc::N("Surveyor 1"), UnitedStates, "1966-06-02", -2.47f, -43.34f, "tripod", 2.2f,
     VaelLoc::N("Photographed its own foot in the dust. Nobody wiped it since.")},
    {"surveyor-7", VaelLoc::N("Surveyor 7"), UnitedStates, "1968-01-10", -40.98f, -11.51f, "tripod", 2.2f,
     VaelLoc::N("Dug trenches for science and left them open.")},
    {"apollo-11", VaelLoc::N("Apollo 11"), UnitedStates, "1969-07-20", 0.67f, 23.47f, "descent_stage", 4,
     VaelLoc::N("The first people on the Moon. They took 21 kilograms of dust home: a good start.")},
    {"apollo-12", VaelLoc::N("Apollo 12"), UnitedStates, "1969-11-19", -2.75f, -23.27f, "descent_stage", 4,
     VaelLoc::N("Struck by lightning twice at its launch, then landed within a short walk of its mark.")},
    {"apollo-14", VaelLoc::N("Apollo 14"), UnitedStates, "1971-02-05", -3.65f, -17.47f, "descent_stage", 4,
     VaelLoc::N("Two golf balls are still out here somewhere. Report them to lost property.")},
    {"apollo-15", VaelLoc::N("Apollo 15"), UnitedStates, "1971-07-30", 25.35f, 3.13f, "buggy", 2.1f,
     VaelLoc::N("The first car on the Moon. Parked without a ticket ever since.")},
    {"apollo-16", VaelLoc::N("Apollo 16"), UnitedStates, "1972-04-21", -8.97f, 15.5f, "descent_stage", 4,
     VaelLoc::N("Somebody left a family photograph in the dust here. Sweep with care.")},
    {"apollo-17", VaelLoc::N("Apollo 17"), UnitedStates, "1972-12-11", 20.19f, 30.77f, "buggy", 2.1f,
     VaelLoc::N("Lost a fender, and mended it with maps and tape. The dust got everywhere.")},
    {"luna-16", VaelLoc::N("Luna 16"), SovietUnion, "1970-09-20", -0.51f, 56.36f, "sample_stage", 2.2f,
     VaelLoc::N("The first robot to carry dust off the Moon: 101 grams.")},
    {"lunokhod-1", VaelLoc::N("Lunokhod 1"), SovietUnion, "1970-11-17", 38.32f, -35.01f, "tub_rover", 1.6f,
     VaelLoc::N("Drove ten kilometres with its lid open by day. Its mirror still answers.")},
    {"lunokhod-2", VaelLoc::N("Lunokhod 2"), SovietUnion, "1973-01-15", 26.09f, 31.09f, "tub_rover", 1.6f,
     VaelLoc::N("Scooped up dust with its lid and overheated. Let that be a lesson.")},
    {"change-3", VaelLoc::N("Chang'e 3"), China, "2013-12-14", 44.12f, -19.51f, "panel_rover", 1.5f,
     VaelLoc::N("Its rover is named after a rabbit, and said good night to everybody.")},
    {"change-4", VaelLoc::N("Chang'e 4"), China, "2019-01-03", -45.46f, 177.59f, "panel_rover", 1.5f,
     VaelLoc::N("The first landing on the far side. A cotton seed sprouted on board.")},
    {"change-5", VaelLoc::N("Chang'e 5"), China, "2020-12-01", 43.06f, -51.92f, "box_lander", 2.1f,
     VaelLoc::N("Took 1.7 kilograms home and left the packaging.")},
    {"beresheet", VaelLoc::N("Beresheet"), Israel, "2019-04-11", 32.6f, 19.35f, "wreck", 2.4f,
     VaelLoc::N("Carried a library and a few thousand tiny animals. They are not covered by your contract.")},
    {"chandrayaan-3", VaelLoc::N("Chandrayaan-3"), India, "2023-08-23", -69.37f, 32.32f, "box_lander", 2.1f,
     VaelLoc::N("The first to land near the south pole. It hopped once, to show that it could.")},
    {"slim", VaelLoc::N("SLIM"), Japan, "2024-01-19", -13.32f, 25.25f, "nose_lander", 1.7f,
     VaelLoc::N("Landed within 55 metres of its mark, on its nose. Still counts.")},
};

std::vector<VaelLandmark> Make() {
    std::vector<VaelLandmark> all;
    for (const Flag& flag : Flags)
        all.push_back({.id = "flag/" + std::string(flag.country),
                       .code = flag.country,
                       .latitude = flag.latitude,
                       .longitude = flag.longitude});
    for (const Site& site : Sites)
        all.push_back({.id = "site/" + std::string(site.code),
                       .kind = VaelLandmarkKind::Site,
                       .code = site.code,
                       .latitude = site.latitude,
                       .longitude = site.longitude,
                       .name = site.name,
                       .nation = site.nation,
                       .date = site.date,
                       .story = site.story,
                       .model = site.model,
                       .radius = site.radius});
    for (size_t i = 0; i < all.size(); i++) all[i].index = int(i);
    return all;
}

} // namespace

std::string VaelLandmark::Name() const {
    return IsSite() ? std::string(VaelLoc::T(name)) : CountryName(code, VaelLoc::Culture());
}
std::string VaelLandmark::Nation() const { return std::string(VaelLoc::T(nation)); }
std::string VaelLandmark::Story() const { return std::string(VaelLoc::T(story)); }

std::span<const VaelLandmark> VaelLandmarks::All() {
    static const std::vector<VaelLandmark> all = Make();
    return all;
}

const VaelLandmark* VaelLandmarks::Find(std::string_view id) {
    auto found = std::ranges::find(All(), id, &VaelLandmark::id);
    return found == All().end() ? nullptr : &*found;
}

Vec3 VaelLandmarks::Direction(float latitude, float longitude) {
    float north = latitude * DegreesToRadians, east = longitude * DegreesToRadians;
    return {sphere::Cos(north) * sphere::Sin(east), sphere::Sin(north),
            -sphere::Cos(north) * sphere::Cos(east)};
}

void VaelLandmarks::Coordinates(Vec3 direction, float& latitude, float& longitude) {
    Vec3 d = Normalize(direction);
    latitude = float(exact::Asin(d.y)) * RadiansToDegrees;
    longitude = float(exact::Atan2(d.x, -d.z)) * RadiansToDegrees;
}

std::string VaelLandmarks::CoordinateText(Vec3 direction) {
    float latitude, longitude;
    Coordinates(direction, latitude, longitude);
    int up = RoundToInt(std::abs(latitude)), aside = RoundToInt(std::abs(longitude));
    bool east = longitude >= 0 || aside == 180; // 180° is always called east
    if (latitude >= 0)
        return VaelLoc::F(east ? VaelLoc::N("{0}° N  {1}° E") : VaelLoc::N("{0}° N  {1}° W"), up, aside);
    return VaelLoc::F(east ? VaelLoc::N("{0}° S  {1}° E") : VaelLoc::N("{0}° S  {1}° W"), up, aside);
}

uint32_t VaelLandmarkHash::GetStableHash(std::string_view text) {
    uint32_t hash = 2166136261; // FNV-1a
    ForEachUtf16(text, [&](uint16_t unit) { hash = (hash ^ unit) * 16777619; });
    return hash;
}
