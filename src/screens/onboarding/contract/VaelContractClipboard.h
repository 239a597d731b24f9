#pragma once
#include "rules/onboarding/ClipboardCurl.h"
#include "screens/onboarding/contract/VaelContractPages.h"
#include "screens/onboarding/paper/PaperStage.h"
#include "services/audio/VaelAudioLibrary.h"

#include <optional>

namespace engine {
class Material;
}

/// The contract as a 3D object: a board with a clip, sheets that turn over the clip, and a pen. It has a
/// stage of its own, which a screen shows. It moves in unscaled time.
class VaelContractClipboard {
    PaperStage stage;

public:
    VaelContractClipboard(ContractText contract, std::string employee);
    ~VaelContractClipboard();

    /// Lifts the clipboard into view. Call this once its pages are printed.
    void Open();
    bool Opened() const { return openedAt >= 0; }
    /// Prints pages and moves all parts. Call this once a frame.
    void Step();
    void ShowOn(Image& view) const { stage.FitTo(view); }

    /// Turns one page forwards (1) or back (−1). Does nothing at the ends.
    void Turn(int way);
    int Page() const { return page; }
    bool OnLastPage() const { return page + 1 == pages.Count(); }
    bool Turning() const;

    /// Moves the pen to a point on the top page.
    void PenAt(Vec2 point, bool down);
    void PenHome();

    /// The point of the top page at a pixel of the window; none outside the paper.
    std::optional<Vec2> PagePoint(Vec2 pixel) const;
    /// Where a point of the board appears, as shares of the picture.
    Vec2 Seen(Vec3 point) const;

    /// Plays the sound of paper, pen or stamp, equally loud in both ears.
    static void PlaySound(VaelAudioLibrary::Sound VaelAudioLibrary::*sound, float volume);

    VaelContractPages pages;
    bool roomAtFoot = false; ///< moves the clipboard up, because the screen has controls below it

private:
    struct Sheet {
        std::shared_ptr<Mesh> mesh;
        ClipboardCurl curl;
        float turned = 0, wanted = 0; ///< 0 on the stack, 1 behind the board
    };
    struct Pose {
        Vec3 position{0};
        Quat rotation{1, 0, 0, 0};
    };
    void AddModel();
    void AddSheets();
    void AddFlag();
    std::shared_ptr<Material> AddShadow(Vec3 place, Vec2 size, float alpha);
    float StackHeight(int sheet) const;
    void MoveSheets(float seconds);
    void MovePen(float seconds);
    void Present();

    Ref<SceneObject> board, pen;
    std::vector<Sheet> sheets; ///< top one first; two blank ones under the pages
    std::shared_ptr<Material> jawShadow, turnShadow;
    Pose penAt, penWanted;
    int page = 0;
    double openedAt = -1;
};
