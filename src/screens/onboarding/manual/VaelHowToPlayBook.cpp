#include "screens/onboarding/manual/VaelHowToPlayBook.h"
#include "engine/graphics/Material.h"
#include "engine/maths/Scalar.h"
#include "engine/resources/Resources.h"
#include "engine/resources/Template.h"
#include "rules/onboarding/PageCurl.h"
#include "screens/onboarding/manual/VaelHowToPlayContent.h"

using namespace notebook;
using Sheet = NotebookSheets::Sheet;

namespace {

constexpr Colour PaperColour = Colour::Bytes(247, 243, 231), Endpaper = Colour::Bytes(226, 214, 188),
                 Board = Colour::Bytes(38, 54, 74), Rim = Colour::Bytes(237, 232, 214);
constexpr float Glued = 0.0004f; // metres between a print and its cover
constexpr float ShadowBelow = 0.013f;

/// The position of a sheet's inner edge while it turns about the rings.
Vec2 Hinge(const Sheet& sheet, float angle) {
    float c = std::cos(angle), s = std::sin(angle);
    return {c * sheet.inner - s * sheet.height, s * sheet.inner + c * sheet.height};
}

/// How far a sheet is in the air, from 0 to 1. It is 0 for a page that only lifts its corner.
float InTheAir(const Sheet& sheet) { return Clamp01((std::sin(Pi * sheet.turned) - 0.05f) * 6); }

void Carry(Mesh& mesh, const std::vector<Vec3>& rest, const PageCurl& curl, float lift = 0) {
    std::vector<Vec3> positions(rest.size());
    for (size_t i = 0; i < rest.size(); i++) positions[i] = curl.Carry(rest[i], lift);
    mesh.SetPositions(std::move(positions));
    mesh.RecalculateNormals();
    mesh.RecalculateBox();
}

void Print(MeshRenderer& on, size_t part, const std::shared_ptr<Texture>& texture) {
    ShaderValues& values = on.PartValues(part);
    if (values.GetTexture("_BaseMap") == texture) return;
    if (texture)
        values.Set("_BaseMap", texture);
    else
        values.Remove("_BaseMap");
}

} // namespace

VaelHowToPlayBook::VaelHowToPlayBook(SceneObject& parent, int layer)
    : sheets(int(VaelHowToPlayContent::Pages().size())) {
    root = SceneObject::Create("Notebook", &parent);
    if (auto made = Resources::Load<Template>("Vael/HowToPlay/Notebook")) model = made->Create(root);
    for (const Sheet& sheet : sheets.All()) {
        Leaf& leaf = leaves.emplace_back();
        if (sheet.cover) {
            bool front = leaves.size() == 1;
            leaf.object = Part(front ? "Notebook_FrontCover" : "Notebook_BackCover", *root);
            leaf.page =
                Paper(*leaf.object, PageCurl::FlatPage(CoverThickness + 2 * Glued), front ? Board : Endpaper);
            leaf.page->PartValues(front ? 1 : 0).Set("_BaseColor", Endpaper);
            leaf.page->PartValues(front ? 0 : 1).Set("_BaseColor", Board);
            leaf.page->materials[2] = nullptr; // no rim: so thin a line would break up into dashes
            continue;
        }
        leaf.page = Paper(*root, PageCurl::FlatPage(), PaperColour);
        leaf.page->materials[0]->Set("_Paper", 1.0f);
        leaf.pageRest = leaf.page->mesh->Data().positions;
        leaf.face = leaf.page->materials[0];
        if (sheet.chapter) AddTab(leaf, sheet);
    }
    Part("Notebook_Binding", *root);
    Part("Notebook_Pen", *root);
    if (model) model->DestroyNow();

    SceneObject& shadow = SceneObject::Create("Shadow", root);
    shadow.SetLocalPose({0, -double(ShadowBelow), 0}, Euler({90, 0, 0}), Vec3(0.5f, 0.36f, 1));
    auto soft = std::make_shared<Material>("Line");
    soft->Set("_MainTex", Resources::Load<Texture>("Vael/HowToPlay/Pages/soft_shadow"));
    soft->Set("_Color", Colour(0, 0, 0, 0.55f));
    shadow.Add<MeshRenderer>(Mesh::Quad(), soft);

    root->SetLayerOfTree(layer);
    for (MeshRenderer* renderer : root->AllInChildren<MeshRenderer>())
        renderer->options.castShadows = CastShadows::Off;
}

/// Moves a part of the model to `parent`, or adds an empty object if there is no such part.
SceneObject& VaelHowToPlayBook::Part(const char* name, SceneObject& parent) {
    SceneObject* part = model ? model->FindDeep(name) : nullptr;
    if (!part) return SceneObject::Create(name, &parent);
    part->SetParent(&parent, Keep::LocalPose);
    return *part;
}

MeshRenderer& VaelHowToPlayBook::Paper(SceneObject& parent, MeshData shape, const Colour& colour) {
    auto& renderer =
        SceneObject::Create("Page", &parent)
            .Add<MeshRenderer>(std::make_shared<Mesh>("Notebook page", std::move(shape)), nullptr);
    renderer.mesh->RecalculateNormals();
    auto paper = std::make_shared<Material>("Vael/Notebook");
    paper->Set("_BaseColor", colour);
    paper->Set("_Gloss", 12.0f);
    paper->Set("_Specular", 0.02f);
    paper->Set("_Holes", 1.0f);
    auto edge = std::make_shared<Material>(*paper);
    edge->Set("_BaseColor", Rim);
    renderer.materials = {paper, paper, edge};
    for (size_t side : {0, 1})
        renderer.PartValues(side).Set("_Plate",
                                      Vec4(PageWidth, PageHeight, PageCorner, side == 0 ? 1.0f : -1.0f));
    return renderer;
}

void VaelHowToPlayBook::AddTab(Leaf& leaf, const Sheet& sheet) {
    constexpr float Wide = TabGlued + TabOut, Numbers = 9; // the texture's numbers, from 1 at the top to 9
    const Colour& colour = VaelHowToPlayContent::ColourOf(sheet.chapter);
    leaf.tab = Paper(*root, PageCurl::FlatTab(sheet.tabAt), colour);
    leaf.tab->materials[0]->Set("_BaseMap", Resources::Load<Texture>("Vael/HowToPlay/tab_icons"));
    leaf.tab->materials[0]->Set("_Specular", 0.08f);
    leaf.tab->materials[0]->Set("_Holes", 0.0f);
    leaf.tab->materials[2]->Set("_BaseColor", colour);
    for (size_t side : {0, 1}) {
        // The number is on the part that sticks out, whichever way the sheet is turned.
        float from = side == 0 ? -TabGlued / TabOut : 0.0f;
        ShaderValues& values = leaf.tab->PartValues(side);
        values.Set("_Plate", Vec4(Wide, TabHeight, TabCorner, side == 0 ? 1.0f : -1.0f));
        values.Set("_Window",
                   Vec4(Wide / TabOut, 1 / Numbers, from, (Numbers - float(sheet.chapter)) / Numbers));
    }
    leaf.tabRest = leaf.tab->mesh->Data().positions;
}

void VaelHowToPlayBook::Show(const VaelHowToPlayPages& pages) {
    float slides = InTheAir(sheets.All().front()); // the whole notebook does while its cover turns
    for (size_t i = 0; i < leaves.size(); i++) {
        Pose(leaves[i], sheets.All()[i]);
        if (leaves[i].face) Cover(i);
        float rush = std::max(InTheAir(sheets.All()[i]), slides);
        if (i > 0) leaves[i].page->PartValues(0).Set("_Rush", rush); // the title on the cover stays readable
        leaves[i].page->PartValues(1).Set("_Rush", rush);
        // The front cover's outside has a page number of its own; nothing is printed on the back cover's
        // outside.
        int front = i == 0 ? VaelHowToPlayPages::Cover : 2 * int(i) - 1;
        Print(*leaves[i].page, 0, pages.Get(front));
        Print(*leaves[i].page, 1, i + 1 < leaves.size() ? pages.Get(2 * int(i)) : nullptr);
    }
}

/// For a sheet that is covered on both sides, only the rim is drawn.
void VaelHowToPlayBook::Cover(size_t i) {
    const auto& all = sheets.All();
    auto lies = [&](size_t at, float side) {
        return !all[at].Moving() && std::round(all[at].turned) == side;
    };
    bool covered = (lies(i, 0) && lies(i - 1, 0)) || (lies(i, 1) && lies(i + 1, 1));
    auto& materials = leaves[i].page->materials;
    materials[0] = materials[1] = covered ? nullptr : leaves[i].face;
}

void VaelHowToPlayBook::Pose(Leaf& leaf, const Sheet& sheet) const {
    bool still = leaf.turned == sheet.turned && leaf.bend == sheet.bend;
    if (still && leaf.tabLift == sheet.tabLift) return;
    leaf.turned = sheet.turned;
    leaf.bend = sheet.bend;
    leaf.tabLift = sheet.tabLift;
    float angle = Pi * sheet.turned;
    Vec2 hinge = Hinge(sheet, angle);
    if (leaf.object) {
        leaf.object->SetLocalPose({hinge.x, hinge.y, 0}, AxisTurn(Forward, angle * RadiansToDegrees));
        return;
    }
    PageCurl curl(hinge, angle, sheet.bend);
    if (!still) Carry(*leaf.page->mesh, leaf.pageRest, curl);
    if (leaf.tab) Carry(*leaf.tab->mesh, leaf.tabRest, curl, sheet.tabLift);
}
