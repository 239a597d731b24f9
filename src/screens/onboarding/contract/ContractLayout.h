#pragma once
#include "screens/onboarding/contract/VaelContractPages.h"
#include "screens/onboarding/paper/PaperKit.h"

/// Lays out the contract: each call places something at `y` and moves `y` down.
class VaelContractPages::Layout : public PaperKit {
public:
    static constexpr float Left = 84, Wide = 856, Top = 150, End = Height - 116;
    /// Space for signature and last remark at the bottom of the last page.
    static constexpr float SignatureRoom = 490, FirstPageRoom = 180 + 277.777771f;

    explicit Layout(Element& page) : page(page) {}

    float y = Top;

    void Paper(); ///< behind everything else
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

    /// Fills a separate sheet.
    static void Flag(Element& sheet);

private:
    void Caps(std::string_view text, float x, float top);
    void Rule(float x, float top, float width, float height, float alpha = 1);
    void StampAt(Vec2 middle, Signing& signing);

    Ref<Element> page;
};
