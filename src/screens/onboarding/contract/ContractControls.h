#pragma once
#include "screens/onboarding/contract/VaelContractClipboard.h"
#include "ui/frontend/VaelSimpleKit.h"

#include <functional>

/// How the contract is read and signed, by mouse, finger, keys or pad: pages, pen, the two answers, and what
/// the player is told about them. Part of the new-hire screen.
class ContractControls {
public:
    ContractControls(VaelContractClipboard& clipboard, const ContractText& contract,
                     std::function<void(bool declined)> answer);
    ~ContractControls() { ShowCursor(true); }

    /// All controls, for the device in use.
    void Build(VaelSimpleKit& kit, Element& window);
    /// Each frame while the contract shows.
    void Place();
    /// Each frame in which the player may act.
    void Read();
    /// The answer is given.
    void End();

    bool Signed() const; ///< there is enough ink for a signature

private:
    struct Pointer {
        Vec2 pixel{-1};
        std::vector<Vec2> way; ///< up to there, of a mouse
        bool touches = false, pressed = false, held = false;
        bool overChip = false;
        std::optional<Vec2> page; ///< the point of the page below it
    };
    Pointer ReadPointer() const;
    int ReadTurn(const Pointer& pointer);
    bool InField(Vec2 page, bool finger) const; ///< near enough to the line to write there
    void Write(const Pointer& pointer);
    void WriteByPad();
    void LayDownPen();
    void ShowCursor(bool on);
    void Answer(bool declined);
    void PlayPen();

    VaelContractClipboard& clipboard;
    std::string labels[2]; ///< of signing and declining
    std::function<void(bool)> answer;

    Ref<Element> window, chips, keys;
    Ref<SimpleChip> sign, decline, clear;
    Ref<Text> hint;
    std::string howToSign, howToTurn;
    float keysWidth = 0;

    Vec2 padPen{0};       ///< on the page
    bool drawing = false; ///< since a press in the field
    bool cursorHidden = false;
    bool fingerSigns = false;              ///< it came down in the field: it turns no page
    double nextWheel = 0, nextScratch = 0; ///< unscaled time
    float scratched = 0;                   ///< the ink that was heard
};
