#pragma once
#include "screens/onboarding/contract/VaelContractClipboard.h"
#include "ui/frontend/VaelSimpleKit.h"

#include <functional>

/// Lets the player read, sign and answer the contract with mouse, finger, keys or gamepad, and shows them
/// how. Part of `VaelNewHire`.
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
    /// Locks the signature and lays down the pen. Call this once the player has answered or left.
    void End();

    bool Signed() const; ///< whether there is enough ink for a signature

private:
    struct Pointer {
        Vec2 pixel{-1};
        std::vector<Vec2> way; ///< pixels that the mouse has passed since the last frame
        bool touches = false, pressed = false, held = false;
        bool overChip = false;
        /// The point of the page under the pointer. None beside the page, over a button, and while a page
        /// turns.
        std::optional<Vec2> page;
    };
    Pointer ReadPointer() const;
    int ReadTurn(const Pointer& pointer);
    /// Whether a signature may be written at a point of the page. The field is larger for fingers.
    bool InField(Vec2 page, bool finger) const;
    void Write(const Pointer& pointer);
    void WriteByPad();
    void LayDownPen();
    void ShowCursor(bool on);
    void Answer(bool declined);
    void PlayPen();

    VaelContractClipboard& clipboard;
    std::string labels[2]; ///< of the buttons for signing and declining
    std::function<void(bool)> answer;

    Ref<Element> window, chips, keys;
    Ref<SimpleChip> sign, decline, clear;
    Ref<Text> hint;
    std::string howToSign, howToTurn;
    float keysWidth = 0;

    Vec2 padPen{0};       ///< the pen's position on the page while a gamepad moves it
    bool drawing = false; ///< the mouse button or finger came down in the signature's field and is still down
    bool cursorHidden = false;
    bool fingerSigns = false; ///< the finger came down in the field, so it doesn't turn the page
    /// From when the wheel may turn another page, and the pen's sound may play again, in unscaled time.
    double nextWheel = 0, nextScratch = 0;
    float scratched = 0; ///< length of ink for which the pen's sound has already played
};
