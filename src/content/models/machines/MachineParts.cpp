#include "content/models/machines/MachineParts.h"

void AddPort(ModelPart& part, const Mat4& at) {
    part.Add(material::Dark, Box({0.96f, 0.7f, 0.1f}, 0.03f), at * At(0, PortHeight + 0.25f, -0.05f));
    part.Add(material::Rubber, Box({0.78f, 0.5f, 0.1f}, 0.01f), at * At(0, PortHeight + 0.27f, -0.04f));
}
