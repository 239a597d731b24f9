#include "screens/onboarding/contract/VaelContractClipboard.h"
#include "engine/core/Application.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/maths/Random.h"
#include "engine/maths/Scalar.h"
#include "engine/resources/Resources.h"
#include "engine/resources/Template.h"
#include "services/audio/VaelOneShot.h"

using namespace clipboard;

namespace {

constexpr DVec3 StagePlace{0, -60, 0}; // away from everything else in the scene
constexpr float FieldOfView = 24, Lean = 15 * DegreesToRadians;
constexpr float RiseSeconds = 0.8f, TurnSeconds = 0.75f, LongestFrame = 0.05f;
constexpr int Blanks = 2; // sheets under the pages

// The point of the board's z axis that the camera looks at, and the camera's shortest distance from it, in
// metres. The second values are for `roomAtFoot`.
constexpr float Aim[] = {0.002f, -0.036949f}, Nearest[] = {0.9461533f, 1.0778961f};
// The same for wide windows on phones: the page fills their height, so that its text is large enough to read.
constexpr float PhoneAim = -0.009f, PhoneNearest = 0.66f;
constexpr float WidthShown = 0.28f;

constexpr float FlagWidth = 0.046f, FlagHeight = 0.013f, FlagOut = 0.027f, FlagAbove = 0.00008f,
                FlagUpThePage = 0.0035f;
// The direction from the pen's tip to its end while it writes.
const Vec3 Writing = Normalize(Vec3(0.42f, 0.78f, -0.46f));

/// Goes from 0 to 1, and a little beyond 1 on the way.
float Arrive(float t) {
    float left = 1 - t;
    return 1 - left * left * (2.2f * left - 1.2f);
}

/// Converts a point of a page to one on the board.
Vec2 OnBoard(Vec2 point) {
    return {(point.x / VaelContractPages::Width - 0.5f) * PaperWidth,
            PaperTop - point.y / VaelContractPages::Height * PaperHeight};
}

std::shared_ptr<Material> Paper(std::shared_ptr<Texture> print) {
    auto paper = std::make_shared<Material>("Vael/Notebook");
    paper->Set("_Specular", 0.03f);
    paper->Set("_Gloss", 12.0f);
    paper->Set("_BaseMap", std::move(print));
    return paper;
}

} // namespace

// Its parts

VaelContractClipboard::VaelContractClipboard(ContractText contract, std::string employee)
    : stage("Contract", FieldOfView), pages(*stage.root, std::move(contract), std::move(employee)) {
    stage.root->SetPosition(StagePlace);
    stage.eye->SetEnabled(false);
    board = SceneObject::Create("Clipboard", stage.root);
    AddModel();
    AddSheets();
    AddFlag();
    AddShadow({0.006f, -0.008f, -0.01f}, {0.36f, 0.462f}, 0.6f);
    float top = StackHeight(0) + 0.00025f;
    jawShadow = AddShadow({0, top, 0.1315f}, {0.122f, 0.017f}, 0);
    turnShadow = AddShadow({0, top, 0.13f}, {0.214f, 0.018f}, 0);
    board->SetLayerOfTree(PaperStage::Layer);
    for (MeshRenderer* renderer : board->AllInChildren<MeshRenderer>())
        renderer->options.castShadows = CastShadows::Off;
    PenHome();
    penAt = penWanted;
    Present();
}

VaelContractClipboard::~VaelContractClipboard() {
    if (stage.root) stage.root->Destroy();
}

void VaelContractClipboard::AddModel() {
    auto model = Resources::Load<Template>("Vael/Contract/Clipboard");
    if (!model) return LogWarning("The contract clipboard's model is missing (Vael/Contract/Clipboard).");
    SceneObject& made = model->Create(board);
    pen = made.FindDeep("Clipboard_Pen");
    if (pen) pen->SetParent(board, Keep::LocalPose);
}

void VaelContractClipboard::AddSheets() {
    auto blank = Paper(Resources::Load<Texture>("Vael/Contract/paper"));
    for (int i = 0; i < pages.Count() + Blanks; i++) {
        SceneObject& object = SceneObject::Create(i < pages.Count() ? "Page" : "Blank sheet", board);
        object.SetLocalPosition({0, StackHeight(i), 0});
        auto mesh = std::make_shared<Mesh>("Contract sheet", ClipboardCurl::FlatSheet());
        mesh->RecalculateNormals();
        auto& renderer = object.Add<MeshRenderer>(mesh, blank);
        renderer.materials = {blank, blank};
        if (i < pages.Count()) {
            auto back = Paper(pages.Page(i)); // the print shows through
            back->Set("_Wash", 0.92f);
            back->Set("_BaseColor", Colour(0.966f, 0.958f, 0.934f, 1));
            renderer.materials = {Paper(pages.Page(i)), back};
        }
        sheets.push_back({mesh, ClipboardCurl(i)});
    }
}

/// The flag sticks to the last page, beside the line, so that it never covers the signature. Other pages
/// cover it except for the part that sticks out on the left.
void VaelContractClipboard::AddFlag() {
    float middle = OnBoard({0, pages.LineY()}).y + FlagUpThePage, left = -PaperWidth / 2 - FlagOut;
    MeshData flag;
    for (Vec2 corner : {Vec2(0, 0), Vec2(1, 0), Vec2(1, 1), Vec2(0, 1)}) {
        flag.positions.push_back({left + corner.x * FlagWidth, 0, middle + (corner.y - 0.5f) * FlagHeight});
        flag.uvs.push_back(corner);
    }
    flag.indices = {3, 2, 1, 3, 1, 0};
    auto mesh = std::make_shared<Mesh>("Contract flag", std::move(flag));
    mesh->RecalculateNormals();
    auto film = Paper(pages.Flag());
    film->Set("_Cutoff", 0.5f);
    film->Set("_Gloss", 60.0f);
    film->Set("_Specular", 0.25f);
    SceneObject& object = SceneObject::Create("Sign here flag", board);
    object.SetLocalPosition({0, StackHeight(pages.Count() - 1) + FlagAbove, 0});
    object.Add<MeshRenderer>(mesh, film);
}

std::shared_ptr<Material> VaelContractClipboard::AddShadow(Vec3 place, Vec2 size, float alpha) {
    SceneObject& shadow = SceneObject::Create("Shadow", board);
    shadow.SetLocalPose(DVec3(place), Euler({90, 0, 0}), Vec3(size, 1));
    auto soft = std::make_shared<Material>("Line");
    soft->Set("_MainTex", Resources::Load<Texture>("Vael/HowToPlay/Pages/soft_shadow"));
    soft->Set("_Color", Colour(0, 0, 0, alpha));
    shadow.Add<MeshRenderer>(Mesh::Quad(), soft);
    return soft;
}

float VaelContractClipboard::StackHeight(int sheet) const {
    return float(pages.Count() - sheet + Blanks) * SheetThickness;
}

// What the player does with it

void VaelContractClipboard::Open() {
    openedAt = Time::Unscaled();
    stage.eye->SetEnabled(true);
}

void VaelContractClipboard::Turn(int way) {
    int wanted = Clamp(page + way, 0, pages.Count() - 1);
    if (wanted == page) return;
    sheets[size_t(std::min(page, wanted))].wanted = way > 0 ? 1 : 0;
    page = wanted;
    PlaySound(&VaelAudioLibrary::paper, 0.6f);
}

void VaelContractClipboard::PlaySound(VaelAudioLibrary::Sound VaelAudioLibrary::*sound, float volume) {
    if (auto library = VaelOneShot::Library())
        VaelOneShot::Play((*library).*sound, {}, volume, random::Range(0.92f, 1.08f));
}

bool VaelContractClipboard::Turning() const {
    return std::ranges::any_of(sheets, [](const Sheet& sheet) { return sheet.turned != sheet.wanted; });
}

void VaelContractClipboard::PenAt(Vec2 point, bool down) {
    Vec2 at = OnBoard(point);
    penWanted = {{at.x, StackHeight(page) + (down ? 0.0002f : 0.006f), at.y}, Look(Writing, Forward)};
}

void VaelContractClipboard::PenHome() {
    penWanted = {{PenX, PenHeight, PenTop - PenLength}, Quat(1, 0, 0, 0)};
}

std::optional<Vec2> VaelContractClipboard::PagePoint(Vec2 pixel) const {
    Camera::Ray ray = stage.RayThrough(pixel);
    Vec3 from = board->PointToLocal(Vec3(ray.origin)), way = board->DirectionToLocal(ray.direction);
    if (way.y > -1e-6f) return {};
    Vec3 hit = from + way * ((StackHeight(page) - from.y) / way.y);
    Vec2 share((hit.x + PaperWidth / 2) / PaperWidth, (PaperTop - hit.z) / PaperHeight);
    if (share.x < 0 || share.x > 1 || share.y < 0 || share.y > 1) return {};
    return share * Vec2(VaelContractPages::Width, VaelContractPages::Height);
}

Vec2 VaelContractClipboard::Seen(Vec3 point) const {
    return Vec2(stage.eye->WorldToView(DVec3(board->PointToWorld(point))));
}

// In every frame

void VaelContractClipboard::Step() {
    pages.Step();
    if (!Opened()) return;
    float seconds = std::min(Time::UnscaledDelta(), LongestFrame);
    MoveSheets(seconds);
    MovePen(seconds);
    Present();
}

void VaelContractClipboard::MoveSheets(float seconds) {
    for (Sheet& sheet : sheets) {
        if (sheet.turned == sheet.wanted) continue;
        sheet.turned = MoveTowards(sheet.turned, sheet.wanted, seconds / TurnSeconds);
        std::vector<Vec3> positions = sheet.mesh->Data().positions;
        sheet.curl.Pose(sheet.turned, positions);
        sheet.mesh->SetPositions(std::move(positions));
        sheet.mesh->RecalculateNormals();
        sheet.mesh->RecalculateBox();
    }
    // While the first page bends up, the clip's shadow fades out, and one along the bend fades in.
    float bent = Smoothstep(2.5f * sheets[0].turned);
    jawShadow->Set("_Color", Colour(0, 0, 0, 0.5f * (1 - bent)));
    turnShadow->Set("_Color", Colour(0, 0, 0, 0.3f * bent));
}

/// The pen lags a little, and is lifted while it has more than 1 cm to go.
void VaelContractClipboard::MovePen(float seconds) {
    constexpr float Rate = 16, Near = 0.01f;
    float way = Distance(penAt.position, penWanted.position), follows = Ease(Rate, seconds);
    Vec3 lift(0, way > Near ? std::min(0.35f * way, 0.03f) : 0.0f, 0);
    penAt.position += (penWanted.position + lift - penAt.position) * follows;
    penAt.rotation = Slerp(penAt.rotation, penWanted.rotation, follows);
}

void VaelContractClipboard::Present() {
    double now = Time::Unscaled();
    float below = Opened() ? 1 - Arrive(Clamp01(float(now - openedAt) / RiseSeconds)) : 1;
    board->SetLocalPose({0, 0.0012 * std::sin(1.1 * now), -0.42 * below},
                        Euler({-24 * below, 0, 0.25f * float(std::sin(0.7 * now)) - 5 * below}));
    if (pen) pen->SetLocalPose(DVec3(penAt.position), penAt.rotation);

    float aspect = std::max(stage.eye->Aspect(), 0.3f), half = std::tan(FieldOfView / 2 * DegreesToRadians);
    bool phone = Application::Mobile() && !roomAtFoot;
    float distance = std::max(phone ? PhoneNearest : Nearest[roomAtFoot], WidthShown / 2 / (aspect * half));
    Vec3 middle(0, 0, phone ? PhoneAim : Aim[roomAtFoot]),
        eye = middle + Vec3(0, std::cos(Lean), -std::sin(Lean)) * distance;
    stage.eye->Object().SetLocalPose(DVec3(eye), Look(middle - eye, Forward));
}
