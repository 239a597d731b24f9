#include "engine/ui/Image.h"
#include "engine/graphics/Texture.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/SpriteAtlas.h"
#include "engine/ui/VertexCode.h"

#include <algorithm>

namespace engine {
namespace {

// If a sprite's `texelsPerUnit` has this value, its borders and tiles are drawn at one texel per canvas unit.
constexpr float ReferenceTexels = 100;

// The most tiles along an axis. If there would be more, they are drawn larger.
constexpr float MostTiles = 64;

void AddCorner(GraphicMesh& mesh, Vec2 position, Vec2 uv, uint32_t colour, uint32_t code) {
    mesh.vertices.push_back({Vec3(position, 0), uv, Vec4(0), colour, code});
}

void AddQuad(GraphicMesh& mesh, const Rect& at, const Rect& uv, uint32_t colour, uint32_t code) {
    if (at.width <= 0 || at.height <= 0) return;
    uint32_t first = mesh.Count();
    AddCorner(mesh, {at.x, at.y}, {uv.x, uv.y}, colour, code);
    AddCorner(mesh, {at.x, at.Top()}, {uv.x, uv.Top()}, colour, code);
    AddCorner(mesh, {at.Right(), at.Top()}, {uv.Right(), uv.Top()}, colour, code);
    AddCorner(mesh, {at.Right(), at.y}, {uv.Right(), uv.y}, colour, code);
    mesh.AddTriangle(first, first + 1, first + 2);
    mesh.AddTriangle(first, first + 2, first + 3);
}

// A piece of one axis: where it begins and ends on the element, and in texture coordinates.
struct Piece {
    float from, to, uvFrom, uvTo;
};

// Cuts an axis into lower border, middle and upper border. If `tile` isn't 0, the middle is cut into tiles of
// this size.
std::vector<Piece> CutAxis(float start, float length, float lowBorder, float highBorder, float uvStart,
                           float uvLength, float uvLow, float uvHigh, float tile) {
    std::vector<Piece> pieces;
    float low = start + lowBorder, high = start + length - highBorder;
    float uvMiddle = uvStart + uvLow, uvEnd = uvStart + uvLength - uvHigh;
    if (lowBorder > 0) pieces.push_back({start, low, uvStart, uvMiddle});
    if (tile <= 0) {
        if (high > low) pieces.push_back({low, high, uvMiddle, uvEnd});
    } else {
        tile = std::max(tile, (high - low) / MostTiles);
        for (float at = low; at < high - 1e-3f; at += tile) {
            float to = std::min(at + tile, high);
            pieces.push_back({at, to, uvMiddle, uvMiddle + (uvEnd - uvMiddle) * (to - at) / tile});
        }
    }
    if (highBorder > 0) pieces.push_back({high, start + length, uvEnd, uvStart + uvLength});
    return pieces;
}

} // namespace

// Settings

void Image::SetSprite(std::shared_ptr<const Sprite> value) {
    if (sprite == value) return;
    sprite = std::move(value);
    Redraw();
}

void Image::SetMode(Mode value) {
    if (mode == value) return;
    mode = value;
    Redraw();
}

void Image::SetBorderScale(float divisor) {
    if (borderScale == divisor) return;
    borderScale = divisor;
    Redraw();
}

void Image::SetKeepAspect(bool on) {
    if (keepAspect == on) return;
    keepAspect = on;
    Redraw();
}

void Image::SetFill(float amount, FillFrom side) {
    amount = Clamp01(amount);
    if (mode == Mode::Filled && fill == amount && from == side) return;
    mode = Mode::Filled;
    fill = amount;
    from = side;
    Redraw();
}

void Image::SetTexture(std::shared_ptr<Texture> value, engine::Rect part) {
    if (texture == value && window == part) return;
    texture = std::move(value);
    window = part;
    Redraw();
}

// Drawing

std::shared_ptr<Texture> Image::MainTexture() const {
    if (texture) return texture;
    return sprite && SpriteAtlas::Find(*sprite->texture).layer < 0 ? sprite->texture : nullptr;
}

Image::Source Image::FindSource() const {
    if (texture) return {window, VertexCode::Make(VertexCode::Texture)};
    if (!sprite) return {};
    float width = float(sprite->texture->Width()), height = float(sprite->texture->Height());
    engine::Rect area{sprite->area.x / width, sprite->area.y / height, sprite->area.width / width,
                      sprite->area.height / height};
    const SpriteAtlas::Place& place = SpriteAtlas::Find(*sprite->texture);
    if (place.layer < 0) return {area, VertexCode::Make(VertexCode::Texture)};
    return {{place.area.x + area.x * place.area.width, place.area.y + area.y * place.area.height,
             area.width * place.area.width, area.height * place.area.height},
            VertexCode::Make(VertexCode::Sprite, place.layer)};
}

// The element's rectangle, or with `keepAspect` the largest part of it that has the picture's proportions.
// The pivot decides where in the rectangle that part lies.
engine::Rect Image::DrawnRect() const {
    engine::Rect rect = Rect();
    Vec2 picture = sprite    ? Vec2(sprite->area.width, sprite->area.height)
                   : texture ? Vec2(texture->Width(), texture->Height()) * Vec2(window.width, window.height)
                             : Vec2(0);
    if (!keepAspect || picture.x <= 0 || picture.y <= 0 || rect.width <= 0 || rect.height <= 0) return rect;
    Vec2 pivot = GetElement().Place().pivot,
         size = picture * std::min(rect.width / picture.x, rect.height / picture.y);
    return {rect.x + (rect.width - size.x) * pivot.x, rect.y + (rect.height - size.y) * pivot.y, size.x,
            size.y};
}

void Image::Fill(GraphicMesh& mesh) {
    Source source = FindSource();
    engine::Rect rect = DrawnRect();
    bool hasBorder = sprite && sprite->border != Vec4(0);
    if (mode == Mode::Filled)
        FillPart(mesh, source, rect);
    else if (sprite && (mode == Mode::Tiled || (mode == Mode::Sliced && hasBorder)))
        FillSlices(mesh, source, Rect());
    else
        AddQuad(mesh, rect, source.area, ColourBytes(GetColour()), source.code);
}

void Image::FillSlices(GraphicMesh& mesh, const Source& source, engine::Rect rect) const {
    float unit = ReferenceTexels / sprite->texelsPerUnit / std::max(borderScale, 0.001f);
    Vec4 border = sprite->border * unit;
    // On a small element all borders shrink by the same factor, so that round corners stay round.
    border *= std::min({1.0f, rect.width / std::max(border.x + border.z, 1e-3f),
                        rect.height / std::max(border.y + border.w, 1e-3f)});
    Vec2 texels(sprite->area.width, sprite->area.height);
    Vec2 perTexel = Vec2(source.area.width, source.area.height) / texels;
    Vec2 tile(0);
    if (mode == Mode::Tiled)
        tile =
            (texels - Vec2(sprite->border.x + sprite->border.z, sprite->border.y + sprite->border.w)) * unit;
    auto columns = CutAxis(rect.x, rect.width, border.x, border.z, source.area.x, source.area.width,
                           sprite->border.x * perTexel.x, sprite->border.z * perTexel.x, tile.x);
    auto rows = CutAxis(rect.y, rect.height, border.y, border.w, source.area.y, source.area.height,
                        sprite->border.y * perTexel.y, sprite->border.w * perTexel.y, tile.y);
    uint32_t colour = ColourBytes(GetColour());
    for (const Piece& row : rows) {
        for (const Piece& column : columns) {
            AddQuad(mesh, {column.from, row.from, column.to - column.from, row.to - row.from},
                    {column.uvFrom, row.uvFrom, column.uvTo - column.uvFrom, row.uvTo - row.uvFrom}, colour,
                    source.code);
        }
    }
}

void Image::FillPart(GraphicMesh& mesh, const Source& source, engine::Rect rect) const {
    uint32_t colour = ColourBytes(GetColour());
    if (fill <= 0) return;
    if (from != FillFrom::Clockwise && from != FillFrom::CounterClockwise) {
        bool across = from == FillFrom::Left || from == FillFrom::Right;
        Vec2 size = across ? Vec2(fill, 1) : Vec2(1, fill);
        Vec2 start(from == FillFrom::Right ? 1 - fill : 0, from == FillFrom::Top ? 1 - fill : 0);
        auto part = [&](const engine::Rect& of) {
            return engine::Rect{of.x + start.x * of.width, of.y + start.y * of.height, of.width * size.x,
                                of.height * size.y};
        };
        AddQuad(mesh, part(rect), part(source.area), colour, source.code);
        return;
    }
    // A fan of triangles round the centre. Its outline starts at the middle of the top edge and follows the
    // edges until the filled share is reached.
    auto onEdge = [](float turn) {
        float angle = turn * 2 * Pi;
        Vec2 along(std::sin(angle), std::cos(angle));
        return along / std::max(std::abs(along.x), std::abs(along.y));
    };
    std::vector<Vec2> points{Vec2(0), onEdge(0)};
    for (float corner : {0.125f, 0.375f, 0.625f, 0.875f}) {
        if (corner < fill) points.push_back(onEdge(corner));
    }
    points.push_back(onEdge(fill));
    float side = from == FillFrom::Clockwise ? 1 : -1;
    for (Vec2 point : points) {
        Vec2 share = Vec2(point.x * side, point.y) * 0.5f + 0.5f;
        AddCorner(mesh, {rect.x + rect.width * share.x, rect.y + rect.height * share.y},
                  {source.area.x + source.area.width * share.x, source.area.y + source.area.height * share.y},
                  colour, source.code);
    }
    for (uint32_t i = 2; i < points.size(); i++) mesh.AddTriangle(0, i - 1, i);
}

} // namespace engine
