#include "engine/graphics/gl/GlReflections.h"
#include "engine/maths/Rotation.h"

#include <algorithm>
#include <bit>

namespace engine {
namespace {

constexpr int Levels = std::bit_width(unsigned(ReflectionProbe::Pixels));
constexpr size_t MostRooms = 8; // rooms whose reflections are kept: one more replaces the oldest

GLuint MakeCube(int pixels, int levels) {
    GLuint texture;
    glCreateTextures(GL_TEXTURE_CUBE_MAP, 1, &texture);
    glTextureStorage2D(texture, levels, GL_RGBA16F, pixels, pixels);
    glTextureParameteri(texture, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_LINEAR);
    return texture;
}

} // namespace

GlReflections::~GlReflections() {
    for (Room& room : rooms) glDeleteTextures(1, &room.texture);
    glDeleteTextures(1, &nothing);
}

GlReflections::Room& GlReflections::Find(const ReflectionProbe& probe) {
    for (Room& room : rooms) {
        if (room.probe == probe.Number()) return room;
    }
    if (rooms.size() == MostRooms) {
        glDeleteTextures(1, &rooms[0].texture);
        rooms.erase(rooms.begin());
    }
    return rooms.emplace_back(Room{probe.Number(), MakeCube(ReflectionProbe::Pixels, Levels)});
}

void GlReflections::DrawNext(FunctionRef<GLuint(Camera&)> draw) {
    ReflectionProbe* next = nullptr;
    ForEachRunning<ReflectionProbe>([&](ReflectionProbe& probe) {
        if (!next && Find(probe).sides < 6) next = &probe;
    });
    if (!next) return;
    Room& room = Find(*next);
    GLuint from = draw(next->LookTo(room.sides)), to;
    if (!from) return;
    glCreateFramebuffers(1, &to);
    glNamedFramebufferTextureLayer(to, GL_COLOR_ATTACHMENT0, room.texture, 0, room.sides);
    // The picture is turned upside down, as cube maps begin at the top.
    constexpr int Size = ReflectionProbe::Pixels;
    glBlitNamedFramebuffer(from, to, 0, 0, Size, Size, 0, Size, Size, 0, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    glDeleteFramebuffers(1, &to);
    if (++room.sides == 6) glGenerateTextureMipmap(room.texture);
}

void GlReflections::Bind(GLuint unit, DVec3 eye, ViewData& view) {
    if (!nothing) nothing = MakeCube(1, 1);
    GLuint shown = nothing;
    ForEachRunning<ReflectionProbe>([&](ReflectionProbe& probe) {
        const Room& room = Find(probe);
        Quat turn = probe.Object().Rotation();
        Vec3 place(probe.Object().ExactPosition() - eye), middle = place + turn * probe.centre;
        Vec3 half = probe.size * 0.5f, inRoom = glm::abs(Inverse(turn) * middle) / half;
        if (room.sides < 6 || std::max({inRoom.x, inRoom.y, inRoom.z}) > 1) return;
        shown = room.texture;
        view.room[0] = Vec4(place, float(Levels - 1));
        for (int i = 0; i < 3; i++) {
            Vec3 axis(0);
            axis[i] = 1 / half[i];
            axis = turn * axis;
            view.room[i + 1] = Vec4(axis, -Dot(axis, middle));
        }
    });
    glBindTextureUnit(unit, shown);
    glBindSampler(unit, 0);
}

} // namespace engine
