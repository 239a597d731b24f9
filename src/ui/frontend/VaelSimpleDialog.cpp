#include "ui/frontend/VaelSimpleDialog.h"

namespace {
constexpr float BandTop = 330, BandBottom = 750, ChipsY = 612;
}

VaelSimpleDialog::VaelSimpleDialog() {
    shade = 0.8f;
    closesBeside = false;
}

void VaelSimpleDialog::Show(Question question) {
    asked = std::move(question);
    busy = false;
    stays = true; // if an answer's action asks the next question, the dialog stays open
    if (IsOpen()) Rebuild();
    Open();
}

void VaelSimpleDialog::Build() {
    VaelSimpleKit kit;
    Element& stage = Stage();
    kit.Band(stage, BandTop, BandBottom);
    Text& title = kit.Text(stage, asked.question, 160, 392, 1600, 70, 52, VaelSimpleKit::Cream(), kit.bold,
                           AlignX::Centre);
    title.SetCharacterSpacing(2);
    title.SetWrap(false);
    title.SetAutoSize(26, 52);
    meaning = kit.Text(stage, asked.meaning, 360, 472, 1200, 132, 24, VaelSimpleKit::Soft(), nullptr,
                       AlignX::Centre);
    cancel = kit.Chip(stage, asked.cancel, 0, ChipsY, 60, 26, [this] { Answer(false); });
    accept = kit.Chip(stage, asked.accept, 0, ChipsY, 60, 26, [this] { Answer(true); });
    accept->Object().SetActive(!asked.accept.empty()); // a message has only `cancel`
    if (asked.accept.empty()) {
        VaelSimpleKit::Line({cancel}, (UiKit::FrameW - cancel->Width()) / 2);
    } else {
        float width = cancel->Width() + 28 + accept->Width();
        VaelSimpleKit::Line({cancel, accept}, (UiKit::FrameW - width) / 2, 28);
    }
    SetBusy(busy);
    BeginAt(*cancel->button); // so that a careless Enter doesn't accept
}

void VaelSimpleDialog::SetMeaning(std::string_view text) {
    asked.meaning = text;
    if (meaning) meaning->SetText(text);
}

void VaelSimpleDialog::SetBusy(bool on) {
    busy = on;
    for (auto& chip : {accept, cancel}) {
        if (chip) chip->SetEnabled(!on);
    }
}

bool VaelSimpleDialog::Back() {
    if (!busy) Answer(false);
    return true;
}

void VaelSimpleDialog::Answer(bool yes) {
    if (busy || !IsOpen()) return;
    stays = false;
    std::function<void()> action = yes ? asked.yes : asked.no;
    if (action) action();
    if (!stays) Close();
}
