#include "world/ground/GroundSurface.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/TextureArray.h"
#include "engine/resources/Resources.h"
#include "rules/regions/VaelRegions.h"
#include "rules/settings/VaelSettings.h"
#include "world/dust/masks/CleanMaskTextures.h"

#include <stdexcept>
#include <utility>

GroundSurface::GroundSurface(const VaelSettings& settings, const VaelRegions& regions,
                             std::span<const VaelRegionState> states) {
    auto authored = Resources::Load<Material>(MaterialPath);
    if (!authored) throw std::runtime_error(Format("The ground's material \"{}\" is missing.", MaterialPath));
    material = std::make_shared<Material>(*authored);

    CleanMaskTextures::BindEmpty(*material);
    material->Set("_TileSize", settings.textureTileSize);
    material->Set("_PatchSize", settings.dustPatchSize);
    material->Set("_Coverage", settings.dustCoverage);
    material->Set("_Density", settings.dustDensity);
    material->Set("_Radius", settings.radius);
    material->Set("_Seed", settings.seed);
    material->Set("_PreviewTrail", settings.showExampleCleanTrail);
    material->Set("_CleanAnimationDuration", settings.cleaningAnimationDuration);
    material->Set("_CompletionSeconds", std::max(settings.regionCompletionSeconds, 0.01f));
    material->Set("_RegionReach", regions.ActualDiameter() * 0.65f / settings.radius);
    ShowRegions(regions, states);
}

void GroundSurface::ShowRegions(const VaelRegions& regions, std::span<const VaelRegionState> states) {
    regionGpu.resize(size_t(regions.Count()));
    for (size_t i = 0; i < regionGpu.size(); i++) {
        bool open = i >= states.size() || states[i] == VaelRegionState::Open;
        regionGpu[i] = Vec4(regions.Centers()[i], open ? -1 : 0);
        finished += !open;
    }
    regionTable.Build(regions, regionGpu);

    constexpr int Size = VaelRegions::LookupSize;
    TextureInfo info{.width = Size,
                     .height = Size,
                     .layers = 6,
                     .format = TextureFormat::R32F,
                     .filter = TextureFilter::Point,
                     .keep = false};
    auto lookup = std::make_shared<TextureArray>("Region look-up", info);
    std::vector<float> layer(size_t(Size * Size));
    for (int face = 0; face < 6; face++) {
        auto ids = regions.Lookup().subspan(size_t(face) * layer.size(), layer.size());
        std::copy(ids.begin(), ids.end(), layer.begin());
        lookup->SetTexels(0, 0, Size, Size, std::span<const float>(layer), face);
    }

    material->Set("_RegionLookup", std::shared_ptr<Texture>(lookup));
    material->Set("_RegionTable", regionTable.Layout());
    material->Set("_RegionState", regionTable.State());
    material->Set("_RegionTableSize", regionTable.Size());
    TellWhetherAnyIsDone();
}

void GroundSurface::CompleteRegion(int region, bool nothingToClean) {
    // 0 means "finished before the world started", so a region that is finished at time 0 gets a slightly
    // later one.
    regionGpu[size_t(region)].w = nothingToClean ? 0 : std::max(float(Time::Now()), 0.0001f);
    finished++;
    old = true;
}

void GroundSurface::OpenRegion(int region) {
    regionGpu[size_t(region)].w = -1;
    finished--;
    old = true;
}

void GroundSurface::Show() {
    if (!std::exchange(old, false)) return;
    regionTable.Sync(regionGpu);
    TellWhetherAnyIsDone();
}

void GroundSurface::TellWhetherAnyIsDone() { material->Set("_Finished", int(finished > 0)); }
