#pragma once
#include "engine/maths/Bounds.h"
#include "engine/ui/Group.h"
#include "engine/ui/Text.h"
#include "rules/onboarding/ContractText.h"
#include "screens/onboarding/paper/PagePrinter.h"
#include "ui/graphics/VaelUiInk.h"

#include <string>
#include <vector>

/// The employment contract on paper: divides its text into pages and prints one after another. The last page
/// is printed again whenever its signature or stamp changes.
class VaelContractPages {
public:
    class Layout;
    /// The pages' size in units for layout; y counts from the top.
    static constexpr float Width = 1024, Height = 1448;

    VaelContractPages(SceneObject& parent, ContractText contract, std::string employee);

    int Count() const { return int(pages.size()); }
    /// The picture of a page, which is blank until the page has been printed.
    std::shared_ptr<Texture> Page(int page) const { return prints[size_t(page)]; }
    std::shared_ptr<Texture> Flag() const { return flag; } ///< the flag that says "SIGN HERE"
    bool Printed() const { return next > Count(); }
    /// Call this once a frame.
    void Step();

    VaelUiInk& Ink() const { return *ink; }
    engine::Rect SignArea() const { return signArea; } ///< x and y are its upper left corner
    float LineY() const { return lineY; }              ///< where the line for signing is
    /// Shows the stamp over the signature, `scale` times its normal size.
    void Stamp(std::string_view words, float scale, float alpha);

    /// For each page, the indices of its blocks in the contract.
    const std::vector<std::vector<size_t>>& Pages() const { return pages; }

private:
    void Paginate();
    float Room(size_t block) const;
    Element& Set(int page);

    ContractText contract;
    std::string employee;
    std::vector<std::vector<size_t>> pages;
    PagePrinter printer, flagPrinter;
    std::vector<std::shared_ptr<RenderTexture>> prints;
    std::shared_ptr<RenderTexture> flag;
    int next = 0;       ///< the page to print next; after the last one, the flag
    Ref<Element> sheet; ///< the page or flag that has been laid out but not printed yet
    Ref<Element> last;  ///< the page to be signed, which is kept to be printed again
    bool dirty = false; ///< the last page has changed since it was printed

    Ref<VaelUiInk> ink;
    engine::Rect signArea;
    float lineY = 0;
    Ref<Group> stamp;
    Ref<Text> stampText;
};
