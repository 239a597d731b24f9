#include "content/kit/Shapes.h"
#include "content/models/trials/TrialParts.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"

using namespace material;

// A tool's head stands on the ground. It is about as wide and deep as the area that it cleans.

namespace {

void AddHandle(TrialParts& tool, float reach) {
    tool.Bar(Metal, {0, 0.13f, -0.04f}, {0, 0.62f, reach}, 0.028f);
    tool.Bar(Orange, {0, 0.54f, -0.69f}, {0, 0.66f, -0.91f}, 0.046f);
}

void AddDiscs(Model& model, TrialParts& tool, int count) {
    for (int i = 0; i < count; i++) {
        float x = (float(i) - float(count - 1) / 2) * 0.58f;
        TrialParts disc(model.Part("Powered disc " + std::to_string(i + 1), {x, 0.06f, 0}));
        disc.Can(Dark, Vec3(0), 0.31f, 0.1f);
        disc.Block(Orange, {0, 0.055f, 0}, {0.59f, 0.01f, 0.062f});
        tool.Can(White, {x, 0.18f, 0}, 0.16f, 0.18f);
    }
}

void AddNozzle(TrialParts& tool, float width, float depth) {
    tool.Block(Dark, {0, 0.045f, 0}, {width, 0.09f, depth});
    tool.Can(White, {0, 0.23f, -0.1f}, std::min(0.4f * width, 0.18f), 0.3f);
    tool.Can(Orange, {0, 0.34f, -0.1f}, std::min(0.44f * width, 0.2f), 0.065f);
    tool.Bar(Rubber, {0, 0.25f, -0.16f}, {0.1f, 0.46f, -0.65f}, 0.065f);
}

void AddGrabber(TrialParts& tool) {
    tool.Bar(Metal, {0, 0.1f, -0.7f}, {0, 0.1f, 0.06f}, 0.04f);
    for (float side : {-1.0f, 1.0f}) {
        tool.Bar(Orange, {0, 0.1f, 0.06f}, {0.18f * side, 0.08f, 0.23f}, 0.035f);
        tool.Bar(Dark, {0.18f * side, 0.08f, 0.23f}, {0.11f * side, 0.06f, 0.35f}, 0.03f);
    }
}

void AddHead(TrialParts& tool, int row, float width, float depth) {
    tool.Block(White, {0, 0.07f, 0}, {width, 0.09f, depth});
    if (row == 9) return tool.Block(Metal, {0, 0.018f, 0.35f * depth}, {width, 0.035f, 0.45f * depth});
    if (row == 18) {
        for (int k = -3; k <= 3; k++)
            tool.Block(Metal, {0.125f * width * float(k), 0.015f, 0}, {0.015f, 0.025f, depth});
        for (int k = -2; k <= 2; k++)
            tool.Block(Metal, {0, 0.017f, depth * float(k) / 6}, {width, 0.025f, 0.015f});
        return;
    }
    bool rake = row == 8;
    for (int k = -4; k <= 4; k++)
        tool.Block(rake ? Metal : Bristle, {width * float(k) / 10, 0.015f, rake ? 0.35f * depth : 0},
                   {0.06f * width, 0.05f, (rake ? 0.8f : 0.75f) * depth});
}

} // namespace

void MakeTrialTool(Model& model, int row) {
    const auto& spec = *VaelPrototypeCatalog::Get(0, row);
    float width = spec.width, depth = spec.depth;
    TrialParts tool(model.Root());
    if (row == 6) tool.turn = Turned(Up, 22); // the edge brush is angled
    if (row == 10 || row == 11) {
        AddDiscs(model, tool, row - 9);
    } else if (row >= 12 && row <= 16) {
        AddNozzle(tool, width, depth);
        for (float side : {-0.32f, 0.32f}) {
            if (row == 16) tool.Block(Orange, {side * width, 0.13f, 0.14f}, {0.075f, 0.17f, 0.19f});
        }
    } else if (row == 17) {
        tool.Block(White, {0, 0.1f, 0}, {0.21f, 0.08f, 0.33f});
        tool.Block(Screen, {0, 0.148f, 0}, {0.16f, 0.012f, 0.22f});
        tool.Bar(Orange, {0, 0.12f, 0.16f}, {0, 0.12f, 0.26f}, 0.06f);
    } else if (row == 19) {
        return AddGrabber(tool);
    } else {
        AddHead(tool, row, width, depth);
    }
    AddHandle(tool, row == 7 ? -1.5f : -0.85f);
}

// Makes equipment that is worn. It hangs behind the middle of the astronaut's body.
void MakeTrialGear(Model& model, int row) {
    TrialParts gear(model.Root());
    if (row == 5 || row == 13 || row == 14) {
        gear.Block(Dark, {0, -0.24f, 0.15f}, {0.65f, 0.1f, 0.38f});
        for (float x : {-0.32f, 0.32f}) gear.Block(Orange, {x, -0.31f, 0.05f}, {0.14f, 0.23f, 0.2f});
    } else if (row == 6 || row == 12 || row == 18) {
        gear.Block(Metal, Vec3(0), {0.49f, 0.7f, 0.22f});
        gear.Block(White, {0, 0, -0.09f}, {0.43f, 0.61f, 0.28f});
        gear.Block(Orange, {0, -0.12f, -0.26f}, {0.33f, 0.25f, 0.1f});
        for (float x : {-0.2f, 0.2f}) gear.Bar(Dark, {x, 0.3f, 0.05f}, {x, -0.25f, 0.15f}, 0.03f);
    } else if (row == 16 || row == 19) {
        gear.Block(White, Vec3(0), {0.48f, 0.38f, 0.18f});
        for (float x : {-0.17f, 0.17f}) gear.Block(Orange, {x, 0, -0.1f}, {0.045f, 0.4f, 0.03f});
    } else {
        float height = row == 10 ? 0.8f : 0.48f;
        gear.Can(row == 15 ? Orange : White, Vec3(0), 0.16f, height);
        gear.Can(Metal, {0, height / 2, 0}, 0.17f, 0.06f);
        gear.Can(Orange, {0, -height / 4, 0}, 0.172f, 0.055f);
        if (row == 9) gear.Can(Metal, {0, height / 4, 0}, 0.185f, 0.08f);
    }
}
