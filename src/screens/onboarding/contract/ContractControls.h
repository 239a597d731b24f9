#pragma once
#include "screens/onboarding/contract/VaelContractClipboard.h"
#include "ui/frontend/VaelSimpleKit.h"

#include <functional>

/// Reading and signing the contract with mouse, finger, keys or pad: pages, pen, the two answers, and the
/// hints for the player. Part of the new-hire screen.
class ContractControls {
public:
    ContractControls(VaelContractClipboard& clipboard, const ContractText& contract,
                     std::function<void(bool declined)> answer);
    ~ContractControls() { ShowCursor(true); }

    /// Builds all controls for the device in use.
    void Build(VaelSimpleKit& kit, Element& window);
    /// Call this every frame while the contract is visible.
    void Place();
    /// Call this every frame in which the player may act.
    void Read();
    /// Call this once the player has answered.
    void End();

    bool Signed() const; ///< whether there is enough ink for a signature

private:
    struct Pointer {
        Vec2 pixel{-1};
        std::vector<Vec2> way; ///< the mouse's path up to there
        bool touches = false, pressed = false, held = false;
        bool overChip = false;
        std::optional<Vec2> page; ///< the point on the page under it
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
    std::string labels[2]; ///< for signing and declining
    std::function<void(bool)> answer;

    Ref<Element> window, chips, keys;
    Ref<SimpleChip> sign, decline, clear;
    Ref<Text> hint;
    std::string howToSign, howToTurn;
    float keysWidth = 0;

    Vec2 padPen{0};       ///< position on the page
    bool drawing = false; ///< since the button went down in the field
    bool cursorHidden = false;
    bool fingerSigns = false;              ///< the finger came down in the field, so it doesn't turn the page
    double nextWheel = 0, nextScratch = 0; ///< unscaled time
    float scratched = 0;                   ///< length of ink for which the pen has been heard
};
