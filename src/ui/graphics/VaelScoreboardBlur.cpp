#include "ui/graphics/VaelScoreboardBlur.h"
#include "Game.h"
#include "engine/core/Ref.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/GlobalValues.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/RenderTexture.h"
#include "services/session/VaelSession.h"
#include "ui/screen/Screen.h"

#include <array>

namespace {

constexpr int Downs = 4; // steps, each of which halves the picture's size
constexpr int Up = 1;    // the shader pass that doubles the picture's size

struct Pictures {
    std::array<std::shared_ptr<RenderTexture>, Downs> down;
    std::array<std::shared_ptr<RenderTexture>, 2> up;
    std::shared_ptr<RenderTexture> output;
    Ref<Camera> camera; ///< the one whose picture is blurred
};
Pictures& Get() {
    static Pictures pictures;
    return pictures;
}

bool Wanted(const Camera& camera) { return camera.main && (Screen::TakesAll() || VaelSession::InMenu()); }

std::shared_ptr<RenderTexture> Make(std::string name, IVec2 size) {
    return std::make_shared<RenderTexture>(std::move(name),
                                           RenderTextureInfo{.width = size.x, .height = size.y});
}

void MakePictures(Pictures& pictures, IVec2 size) {
    for (int i = 0; i < Downs; i++) {
        size = glm::max(size / 2, IVec2(1));
        pictures.down[size_t(i)] = Make("Scoreboard blur down " + std::to_string(i + 1), size);
        if (i == 0) pictures.output = Make("Scoreboard blurred scene", size);
        if (i == 1 || i == 2)
            pictures.up[size_t(i - 1)] = Make("Scoreboard blur up " + std::to_string(i), size);
    }
}

void Release(Pictures& pictures) {
    pictures = {};
    GlobalValues().Set("_VaelScoreboardBlurReady", 0.0f);
    GlobalValues().Set("_VaelScoreboardBlur", Texture::Black());
}

void Blur(Camera& camera, const std::shared_ptr<Texture>& scene) {
    Pictures& pictures = Get();
    if (!Wanted(camera)) {
        if (pictures.camera == &camera || (pictures.output && !pictures.camera)) Release(pictures);
        return;
    }
    IVec2 half = glm::max(IVec2(scene->Width(), scene->Height()) / 2, IVec2(1));
    if (!pictures.output || pictures.output->Width() != half.x || pictures.output->Height() != half.y)
        MakePictures(pictures, {scene->Width(), scene->Height()});
    pictures.camera = camera;

    static Material blur("Vael/ScoreboardBlur");
    std::shared_ptr<Texture> from = scene;
    for (auto& down : pictures.down) {
        // Only the scene holds display colours; the smaller pictures hold linear light.
        blur.Set("_FromShown", from == scene);
        down->Copy(from, blur);
        from = down;
    }
    blur.Set("_FromShown", false);
    pictures.up[1]->Copy(pictures.down[3], blur, Up);
    pictures.up[0]->Copy(pictures.up[1], blur, Up);
    pictures.output->Copy(pictures.up[0], blur, Up);
    GlobalValues().Set("_VaelScoreboardBlur", std::shared_ptr<Texture>(pictures.output));
    GlobalValues().Set("_VaelScoreboardBlurReady", 1.0f);
}

} // namespace

void VaelScoreboardBlur::Install() {
    static EventToken hook;
    Graphics::AfterCamera().Remove(hook);
    hook = Graphics::AfterCamera().Add(Blur);
    Release(Get());
}
