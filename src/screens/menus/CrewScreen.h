#pragma once
#include "ui/frontend/FrontScreen.h"

#include <array>

/// The crew's page in the main menu: who is there and ready, who may join, and the code with which friends
/// join.
class CrewScreen final : public FrontScreen {
    COMPONENT(CrewScreen, FrontScreen);

protected:
    void Build() override;
    void Refresh() override;
    bool Lasts() override;

private:
    static constexpr int Seats = 16, InColumn = 8;
    struct Seat {
        Ref<Element> rect;
        Ref<Text> name, tag, ready;
    };
    void PlaceSeats(int columns);
    void ReadyOrStart();

    std::array<Seat, Seats> seats;
    Ref<Text> title;
    Ref<SimpleSegments> whoJoins;
    Ref<SimpleChip> ready, invite, leave;
};
