#include "screens/menus/CrewScreen.h"
#include "screens/onboarding/contract/VaelNewHire.h"
#include "services/crew/VaelLobby.h"
#include "services/text/VaelLoc.h"
#include "world/save/VaelSaveSlots.h"

#include <algorithm>

namespace {

constexpr float FirstSeat = 160, SeatStep = 62, SeatHeight = 56, Width = 1086, ColumnGap = 24;

using Privacy = VaelLobby::Privacy;
// The choices under WHO CAN JOIN, from left to right.
constexpr std::array Choices{Privacy::CodeOnly, Privacy::Closed, Privacy::Public};

} // namespace

bool CrewScreen::Lasts() { return VaelLobby::InLobby(); }

void CrewScreen::Build() {
    VaelSimpleKit kit;
    AddBand(kit);
    title = kit.Title(Frame(), "");
    for (Seat& seat : seats) {
        seat.rect = kit.Rect(Frame(), "Seat", VaelSimpleKit::Inset, FirstSeat, Width, SeatHeight);
        auto text = [&](float size, AlignX align, UiKit::Face face = nullptr) -> Text& {
            Text& label = kit.Text(seat.rect, "", 0, 0, 10, SeatHeight, size, VaelSimpleKit::Faint(), face,
                                   align, AlignY::Midline);
            label.SetWrap(false);
            return label;
        };
        seat.name = text(26, AlignX::Left, kit.bold);
        seat.name->SetTags(false); // a player's name may contain "<"
        seat.tag = text(14, AlignX::Left, kit.bold);
        seat.tag->SetCharacterSpacing(10);
        seat.ready = text(19, AlignX::Right);
    }
    kit.Caption(Frame(), VaelLoc::T("WHO CAN JOIN"), VaelSimpleKit::Inset, 690, 600);
    whoJoins = kit.Segments(Frame(), {VaelLoc::T("CODE ONLY"), VaelLoc::T("CLOSED"), VaelLoc::T("PUBLIC")},
                            VaelSimpleKit::Inset, 728, 60, 19,
                            [](int place) { VaelLobby::SetPrivacy(Choices[size_t(place)]); });
    auto chip = [&](std::string_view label, auto action, bool primary = false) -> SimpleChip& {
        return kit.Chip(Frame(), label, 0, 830, 60, 24, action, {}, primary);
    };
    ready = chip(
        VaelLoc::T("READY"), [this] { ReadyOrStart(); }, true);
    invite = chip(VaelLoc::T("SHARE CODE"), VaelLobby::InviteFriends);
    leave = chip(VaelLoc::T("LEAVE CREW"), [this] {
        VaelLobby::Leave();
        Close();
    });
    AddFoot(kit);
    Refresh();
    BeginAt(*ready->button);
}

void CrewScreen::PlaceSeats(int columns) {
    bool two = columns == 2;
    float width = two ? (Width - ColumnGap) / 2 : Width;
    for (int i = 0; i < Seats; i++) {
        const Seat& seat = seats[size_t(i)];
        float x = VaelSimpleKit::Inset + (width + ColumnGap) * float(i / InColumn);
        seat.rect->SetTopLeft(x, FirstSeat + SeatStep * float(i % InColumn), width, SeatHeight);
        seat.name->GetElement().SetTopLeft(0, 0, two ? 340 : 600, SeatHeight);
        seat.tag->GetElement().SetTopLeft(640, 0, 240, SeatHeight);
        seat.tag->SetEnabled(!two);
        seat.ready->GetElement().SetTopLeft(width - (two ? 170 : 260), 0, two ? 170 : 260, SeatHeight);
    }
}

void CrewScreen::Refresh() {
    auto members = VaelLobby::Members();
    std::string heading = VaelLobby::CrewName().empty() ? std::string(VaelLoc::T("YOUR CREW"))
                                                        : ToUpper(VaelLobby::CrewName(), VaelLoc::Culture());
    if (VaelLobby::InLobby())
        heading += "  <size=60%><color=#FF8A3D>" + std::string(VaelLoc::T("CODE")) + " " + VaelLobby::Code() +
                   "</color></size>";
    title->SetText(heading);

    PlaceSeats(members.size() > InColumn ? 2 : 1);
    for (int i = 0; i < Seats; i++) {
        const Seat& seat = seats[size_t(i)];
        bool taken = i < int(members.size());
        seat.rect->Object().SetActive(taken || i < 2);
        if (!taken) {
            seat.name->SetText(i == 1 ? VaelLoc::T("Invite a friend to fill this seat") : "");
            seat.name->SetColour(VaelSimpleKit::Faint());
            seat.tag->SetText("");
            seat.ready->SetText("");
            continue;
        }
        const VaelLobby::Member& member = members[size_t(i)];
        seat.name->SetText(member.name);
        seat.name->SetColour(member.local ? VaelSimpleKit::Orange() : VaelSimpleKit::Cream());
        seat.tag->SetText(member.host && member.local ? VaelLoc::T("HOST  ·  YOU")
                          : member.host               ? VaelLoc::T("HOST")
                          : member.local              ? VaelLoc::T("YOU")
                                                      : "");
        seat.tag->SetColour(VaelSimpleKit::Orange());
        seat.ready->SetText(member.host    ? VaelLoc::T("HOSTING")
                            : member.ready ? VaelLoc::T("READY")
                                           : VaelLoc::T("NOT READY"));
        seat.ready->SetColour(member.host || member.ready ? VaelSimpleKit::Cream() : VaelSimpleKit::Faint());
    }

    bool host = VaelLobby::IsHost(), started = VaelLobby::ShiftStarted();
    whoJoins->SetEnabled(host);
    invite->SetEnabled(VaelLobby::CurrentPrivacy() != Privacy::Closed);
    whoJoins->chosen = int(std::ranges::find(Choices, VaelLobby::CurrentPrivacy()) - Choices.begin());
    ready->SetLabel(host && started ? VaelLoc::T("RETURN TO GAME")
                    : started       ? VaelLoc::T("ENTER GAME")
                    : !host         ? VaelLobby::LocalReady() ? VaelLoc::T("NOT READY") : VaelLoc::T("READY")
                    : VaelLobby::AllReady() ? VaelLoc::T("START GAME")
                                            : VaelLoc::T("START GAME (NOT ALL READY)"));
    VaelSimpleKit::Line({ready, invite, leave}, VaelSimpleKit::Inset);
}

void CrewScreen::ReadyOrStart() {
    bool starts = VaelLobby::IsHost() && !VaelLobby::ShiftStarted();
    if (starts && VaelNewHire::SignFirst(VaelSaveSlots::Active(), [this] { ReadyOrStart(); }))
        return; // this function runs again once the host has signed the contract or declined it
    if (VaelLobby::ShiftStarted())
        VaelLobby::EnterShift();
    else if (VaelLobby::IsHost())
        VaelLobby::StartShift();
    else
        VaelLobby::SetReady(!VaelLobby::LocalReady());
}
