#pragma once
#include "engine/maths/Bounds.h"
#include "engine/ui/Group.h"
#include "engine/ui/Text.h"
#include "rules/onboarding/ContractText.h"
#include "screens/onboarding/paper/PagePrinter.h"
#include "ui/graphics/VaelUiInk.h"

#include <string>
#include <vector>

/// The employment contract on paper: how its text falls into pages, and their prints, one a frame. The last
/// page is signed and stamped: it is printed again whenever something new stands on it.
class VaelContractPages {
public:
    class Layout;
    /// In these units pages are laid out; y counts from the page's upper edge.
    static constexpr float Width = 1024, Height = 1448;

    VaelContractPages(SceneObject& parent, ContractText contract, std::string employee);

    int Count() const { return int(pages.size()); }
    /// Empty until it is printed.
    std::shared_ptr<Texture> Page(int page) const { return prints[size_t(page)]; }
    std::shared_ptr<Texture> Flag() const { return flag; } ///< "SIGN HERE"
    bool Printed() const { return next > Count(); }
    /// Once a frame.
    void Step();

    VaelUiInk& Ink() const { return *ink; }
    engine::Rect SignArea() const { return signArea; } ///< x and y are its upper left corner
    float LineY() const { return lineY; }              ///< of the line to sign on
    /// Shows it over the signature, so many times its size.
    void Stamp(std::string_view words, float scale, float alpha);

    /// Which blocks stand on which page.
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
    int next = 0;       ///< the page that is printed next; after the last one the flag
    Ref<Element> sheet; ///< what is set, until it is printed
    Ref<Element> last;  ///< the page to be signed stays
    bool dirty = false; ///< more stands on it than was printed

    Ref<VaelUiInk> ink;
    engine::Rect signArea;
    float lineY = 0;
    Ref<Group> stamp;
    Ref<Text> stampText;
};
