#pragma once
#include "screens/onboarding/contract/VaelContractPages.h"
#include "screens/onboarding/paper/PaperKit.h"

/// Lays out a page of the contract from top to bottom: most calls place something at `y` and move `y` down.
class VaelContractPages::Layout : public PaperKit {
public:
    static constexpr float Left = 84, Wide = 856, Top = 150, End = Height - 116;
    /// Heights to keep free: on the last page for the signature and the last remark, and on the first one for
    /// the letterhead and the employee's details.
    static constexpr float SignatureRoom = 490, FirstPageRoom = 180 + 277.777771f;

    explicit Layout(Element& page) : page(page) {}

    float y = Top;

    void Paper(); ///< the background, so call this first
    void Letterhead(const ContractText& contract);
    void Employee(std::string_view name);
    void Add(const ContractText::Block& block);
    void Closing(std::string_view footer);
    void Foot(int number, int count);

    struct Signing {
        engine::Rect area;
        float line;
        Ref<VaelUiInk> ink;
        Ref<Group> stamp;
        Ref<Text> stampText;
    };
    Signing Signature(const ContractText& contract);

    /// Fills a separate sheet with the flag that says "SIGN HERE".
    static void Flag(Element& sheet);

private:
    void Caps(std::string_view text, float x, float top);
    void Rule(float x, float top, float width, float height, float alpha = 1);
    void StampAt(Vec2 middle, Signing& signing);

    Ref<Element> page;
};
