#include "engine/graphics/FrameContents.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Graphics.h"

namespace engine {

FrameContents& FrameContents::Current() {
    static FrameContents contents;
    return contents;
}

void FrameContents::Clear() {
    singles.clear();
    groups.clear();
    lists.clear();
    matrices.clear();
    colours.clear();
    canvases.clear();
}

void DrawMesh(std::shared_ptr<Mesh> mesh, int part, std::shared_ptr<Material> material, const DMat4& matrix,
              const DrawOptions& options, const ShaderValues* values, const Camera* only) {
    if (!mesh || !material) return;
    FrameContents::Current().singles.push_back({std::move(mesh), part, std::move(material), matrix, options,
                                                values ? *values : ShaderValues(),
                                                only ? only->Number() : 0});
}

void DrawInstances(const Instances& instances) {
    if (!instances.mesh || !instances.material || instances.matrices.empty()) return;
    FrameContents& contents = FrameContents::Current();
    size_t count = instances.matrices.size();
    contents.groups.push_back({instances, contents.matrices.size(), contents.colours.size(), count,
                               instances.colours.size() == count});
    contents.matrices.insert(contents.matrices.end(), instances.matrices.begin(), instances.matrices.end());
    contents.colours.insert(contents.colours.end(), instances.colours.begin(), instances.colours.end());
    contents.groups.back().instances.matrices = {};
    contents.groups.back().instances.colours = {};
}

void DrawInstances(std::shared_ptr<const std::vector<Instances>> list) {
    if (list) FrameContents::Current().lists.push_back(std::move(list));
}

void UploadTexture(std::shared_ptr<Texture> texture) {
    if (Graphics::Drawing() && texture->Changed())
        FrameContents::Current().paints.push_back(
            {.kind = FrameContents::Paint::Kind::Upload, .target = std::move(texture)});
}

void ShowCanvas(CanvasDraw draw) {
    if (draw.mesh) FrameContents::Current().canvases.push_back(std::move(draw));
}

} // namespace engine
