#include "ui/graphics/VaelSlant.h"
#include "engine/maths/Scalar.h"

namespace {
struct Sides {
    float left, right;
};
Sides SidesAt(const VaelSlant::Band& band, float y) {
    float down = Clamp01((y - band.top) / (band.bottom - band.top));
    return {Lerp(band.leftTop, band.leftBottom, down), Lerp(band.rightTop, band.rightBottom, down)};
}
} // namespace

void VaelSlant::SetLook(Look value) {
    if (look == value) return;
    look = std::move(value);
    Redraw();
}

void VaelSlant::SetBand(const Band& band) {
    if (look.band == band) return;
    look.band = band;
    Redraw();
}

float VaelSlant::Shade(float y) const {
    const std::vector<Stop>& stops = look.stops;
    if (stops.empty()) return 1;
    for (size_t i = 0; i < stops.size(); i++) {
        if (y > stops[i].y) continue;
        if (i == 0) return stops[0].shade;
        return Lerp(stops[i - 1].shade, stops[i].shade, InverseLerp(stops[i - 1].y, stops[i].y, y));
    }
    return stops.back().shade;
}

void VaelSlant::Fill(GraphicMesh& mesh) {
    const Band& band = look.band;
    if (band.top >= band.bottom) return;
    std::vector<float> levels{band.top};
    for (const Stop& stop : look.stops) {
        if (stop.y > band.top && stop.y < band.bottom) levels.push_back(stop.y);
    }
    levels.push_back(band.bottom);

    const Colour& colour = GetColour();
    for (float y : levels) {
        auto [left, right] = SidesAt(band, y);
        float shade = Shade(y);
        auto add = [&](float x, float alpha) {
            Vec2 uv = look.tile > 0 ? Vec2(x, -y) / look.tile + look.offset : Vec2(0);
            mesh.AddVertex({x, -y}, {colour.r * shade, colour.g * shade, colour.b * shade, colour.a * alpha},
                           uv);
        };
        uint32_t before = mesh.Count();
        if (look.feather > 0) add(left - look.feather, 0);
        add(left, look.fadeLeft);
        add(right, look.fadeRight);
        if (look.feather > 0) add(right + look.feather, 0);
        if (before == 0) continue;
        uint32_t across = mesh.Count() - before;
        for (uint32_t below = before, above = before - across; below + 1 < mesh.Count(); below++, above++) {
            mesh.AddTriangle(above, above + 1, below + 1);
            mesh.AddTriangle(above, below + 1, below);
        }
    }
}

bool VaelSlant::Hits(Vec2 point) const {
    float y = -point.y;
    if (y < look.band.top || y > look.band.bottom || look.band.top >= look.band.bottom) return false;
    auto [left, right] = SidesAt(look.band, y);
    return left <= point.x && point.x <= right;
}
