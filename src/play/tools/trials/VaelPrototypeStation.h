#pragma once
#include "play/player/prompts/Interaction.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"

class VaelPrototypeCargo;
class VaelPrototypeEquipment;
namespace engine {
class Light;
}

/// A station on trial, such as a rack for capsules or a workbench. It stands until the player clears their
/// trials, or places another of the same row. On the root of its model.
class VaelPrototypeStation final : public Interaction {
    COMPONENT(VaelPrototypeStation, Interaction);

public:
    static constexpr int Crate = 20; ///< the folding crate, whose row comes after those in the table
    static const VaelPrototypeCatalog::Item& SpecOf(int row);

    VaelPrototypeStation() { reach = 6; }
    void SetUp(VaelPrototypeEquipment& owner, int row);
    /// Puts its capsules on the ground and removes the station.
    void Remove();

    void Offer(Prompts& prompts) override;
    void Update();

private:
    void Use(bool otherwise);
    void UseStore(bool unload);
    void UseLight();
    void UseBay();
    void Sort();
    void FillSilo();

    Ref<VaelPrototypeEquipment> owner;
    Ref<VaelPrototypeCargo> cargo;
    Ref<Light> light;
    int row = 0;
    float energy = 100; ///< percent of charge that the station holds
};
