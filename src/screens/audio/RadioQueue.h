#pragma once
#include "rules/records/VaelRadioState.h"
#include "screens/audio/RadioKit.h"

#include <array>
#include <span>

class VaelRadioMenu;
class VaelUiSpectrum;

/// The radio's queue as a list. It has only a few more rows than can be seen, and uses them again while the
/// list scrolls.
class RadioQueue {
public:
    void Build(VaelRadioMenu& menu, RadioKit& kit, UiParent card);
    void Show(const VaelRadioState& radio, int playing);
    void Animate(std::span<const float> spectrum);

private:
    static constexpr int Rows = 12;
    struct Row {
        int32_t uid = 0; ///< number of the queue's entry that the row shows; 0: none
        Ref<Element> place;
        Ref<VaelHudPanel> back;
        Ref<engine::Text> number, title, detail, length;
        Ref<VaelUiSpectrum> bars;
        std::array<Ref<engine::Button>, 4> buttons; ///< the row itself, up, down, remove
    };

    void MakeRow(RadioKit& kit, Row& row, int number);
    void Move(int32_t uid, int by);
    void ShowRow(Row& row, const VaelRadioState& radio, int index, int playing);
    void FollowSelection(const VaelRadioState& radio, int32_t uid, size_t button);

    VaelRadioMenu* menu = nullptr;
    Ref<engine::ScrollView> scroll;
    Ref<engine::Text> summary;
    std::array<Row, Rows> rows;
    int first = 0; ///< the first entry that has a row
};
