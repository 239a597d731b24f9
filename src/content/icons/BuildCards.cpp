#include "content/icons/BuildCards.h"
#include "content/icons/IconMaker.h"
#include "content/kit/BakedModel.h"
#include "engine/resources/Resources.h"
#include "rules/building/BuildCards.h"
#include "rules/building/FoundationStyles.h"
#include "rules/building/StructureKinds.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "rules/vehicles/GarageOffers.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"

#include <algorithm>
#include <stdexcept>

namespace {

constexpr std::string_view Folder = "BuildMenu/";
// Parts that are left out, so that machines look empty
constexpr std::string_view Left[] = {"Store dust", "Silo dust"};
constexpr IconView FromOutside{{22, -32, 0}}, FromAbove{{38, -32, 0}};

using Kind = VaelFoundationModule::Shape;

/// Machines that look better from another angle, or with a robot on them
struct Pose {
    int kind;
    IconView view;
    const char* guest = nullptr;
};
const Pose Posed[] = {
    {structure::RobotDock, {{30, 148, 0}}, "Vael/Robots/VacuumMk1"},
    {structure::RobotDockMk2, {{30, 148, 0}}, "Vael/Robots/VacuumMk2"},
    {structure::BigSweeperDock, {{20, 148, 0}}, "Vael/Robots/BigSweeper"},
    {structure::Packager, {{20, 148, 0}}},
    {structure::Merger, {{34, 148, 0}}},
    {structure::Splitter, {{34, 148, 0}}},
    {structure::PressureChamber, {{20, -52, 0}}},
    {structure::StonePress, {{20, -32, 0}}},
};

BakedModel ModelAt(const std::string& path) {
    auto model = Resources::Load<BakedModel>(path);
    if (!model) throw std::logic_error("A card shows a model that nobody registers: " + path);
    return *model;
}

/// Makes the picture large, as the cards of machines, belts and vehicles need it.
IconView Large(IconView view) {
    view.pixels = IconView::Large;
    return view;
}

void Put(BakedModel& onto, const BakedModel& guest, Vec3 place) {
    int first = int(onto.parts.size());
    for (BakedModel::Part part : guest.parts) {
        if (part.parent < 0)
            part.position += place;
        else
            part.parent += first;
        onto.parts.push_back(part);
    }
}

/// A railing of one bay with its two posts, as the game would make it.
BakedModel Railing(const BakedModel& kit) {
    BakedModel made;
    BakedModel::Part bay = *kit.Find("Bay"), post = *kit.Find("Post");
    bay.spare = post.spare = false;
    bay.parent = post.parent = -1;
    made.parts = {bay, post, post};
    made.parts[1].position.z = 0.24f;
    made.parts[2].position.z = 2.26f;
    return made;
}

BakedModel Belt() {
    BakedModel made;
    made.parts = {*ModelAt("Vael/Conveyors/Pieces").Find("Sample")};
    made.parts[0].spare = false;
    made.parts[0].parent = -1;
    return made;
}

void Register(const std::string& key, const char* sources, IconView view,
              std::function<BakedModel()> subject) {
    RegisterIcon(std::string(Folder) + key, std::string("icons models/conveyors models/machines ") + sources,
                 [=] { return MakeIcon(subject(), view, Left); });
}

void RegisterPiece(const VaelDepotBuildDefinition& piece) {
    const VaelFoundationModule& module = *piece.module;
    if (module.shape == Kind::Corner) return; // the game adds these automatically
    const char* folder = module.shape == Kind::Catwalk ? "Catwalks/"
                         : module.buildingKit          ? "Architecture/"
                                                       : "Foundations/";
    bool flat = module.Deck() || module.shape == Kind::Roof;
    IconView view = flat ? FromAbove : FromOutside;
    auto load = [](const std::string& path) { return [path] { return ModelAt(path); }; };
    if (module.shape == Kind::EdgeRail)
        return Register(folder + module.assetId, "models/building", {{16, 60, 0}},
                        [path = piece.modelTemplate] { return Railing(ModelAt(path)); });
    Register(folder + module.assetId, "models/building", view, load(piece.modelTemplate));
    for (size_t style = 0; style < piece.skinTemplates.size(); style++)
        Register("FoundationSkins/" + module.assetId + "__" + FoundationStyles[style + 1].key,
                 "models/building", view, load(piece.skinTemplates[style]));
}

} // namespace

void RegisterBuildCards() {
    for (const BuildCard& card : BuildCard::All()) {
        const VaelDepotBuildDefinition* machine = BuildCatalogue::Find(card.kind);
        if (!machine || machine->module) continue;
        auto pose = std::ranges::find(Posed, card.kind, &Pose::kind);
        bool posed = pose != std::end(Posed);
        Register(card.picture, "models/vehicles models/robots", Large(posed ? pose->view : FromOutside),
                 [path = machine->modelTemplate, guest = posed ? pose->guest : nullptr] {
                     BakedModel subject = ModelAt(path);
                     if (guest) Put(subject, ModelAt(guest), {0, 0.06f, 0});
                     return subject;
                 });
    }
    for (const GarageOffer& offer : GarageOffer::All()) {
        std::string path(VaelPrototypeCatalog::AuthoredPrefab(offer.vehicle));
        Register(offer.Picture().substr(Folder.size()), "models/vehicles", Large({{20, -38, 0}}),
                 [path] { return ModelAt(path); });
    }
    Register("conveyor_belt", "", Large({{26, -58, 0}}), Belt);
    for (int kind = 1; kind <= BuildCatalogue::LargestKind(); kind++) {
        const VaelDepotBuildDefinition* piece = BuildCatalogue::Find(kind);
        if (piece && piece->module) RegisterPiece(*piece);
    }
}
