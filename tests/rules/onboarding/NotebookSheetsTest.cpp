#include "rules/onboarding/NotebookSheets.h"
#include "rules/onboarding/PageCurl.h"

#include <gtest/gtest.h>

using namespace engine;
using Part = NotebookSheets::Part;

namespace {

/// A notebook of eight chapters and its clock.
struct Notebook {
    NotebookSheets sheets{20};
    std::vector<bool> riffles;
    double now = 0;

    Notebook() {
        sheets.Turned.Add([this](bool riffle) { riffles.push_back(riffle); });
    }
    void Play(double seconds, NotebookSheets::Spot pointed = {}) {
        for (double end = now + seconds; now < end;) sheets.Step(now += 1 / 60.0, 1 / 60.0f, pointed);
    }
    int OnTheLeft() const {
        return int(std::ranges::count_if(sheets.All(), [](auto& sheet) { return sheet.turned == 1; }));
    }
    NotebookSheets::Spot At(float x, float z) const { return sheets.Pick({x, 1, z}, -Up); }
};

} // namespace

TEST(NotebookSheets, TurnOneByOneOrRiffle) {
    Notebook book;
    book.sheets.TurnTo(1, book.now);
    book.Play(0.5);
    EXPECT_EQ(book.OnTheLeft(), 0) << "a page takes its time";
    book.Play(0.2);
    EXPECT_EQ(book.OnTheLeft(), 1);
    book.sheets.TurnTo(6, book.now);
    book.Play(0.7);
    EXPECT_EQ(book.OnTheLeft(), 6);
    EXPECT_EQ(book.riffles, (std::vector{false, true, true, true, true, true}));

    // A reader who changes their mind halfway turns the same sheet back.
    book.sheets.TurnTo(5, book.now);
    book.Play(0.3);
    book.sheets.TurnTo(6, book.now);
    book.Play(0.4);
    EXPECT_EQ(book.OnTheLeft(), 6);
    EXPECT_EQ(book.riffles.size(), 7u);
    book.sheets.TurnTo(99, book.now);
    EXPECT_EQ(book.sheets.Spread(), 10);
}

// White pages that turn one after another flash, which is dangerous for some readers.
TEST(NotebookSheets, AHastyReaderTurnsSeveralPagesTogether) {
    Notebook book;
    int turns = 0;
    double last = -1;
    book.sheets.Turned.Add([&](bool) {
        turns += book.now - last > 0.1;
        last = book.now;
    });
    for (int spread = 1; spread <= 10; spread++) {
        book.sheets.TurnTo(spread, book.now);
        book.Play(0.1);
        EXPECT_NE(book.sheets.All()[size_t(spread - 1)].bend, 0) << "each page answers at once";
    }
    book.Play(1);
    EXPECT_EQ(book.OnTheLeft(), 10);
    EXPECT_LE(turns, 3);
}

TEST(NotebookSheets, ThePointerFindsPagesAndTabsWhereTheyLie) {
    Notebook book;
    EXPECT_EQ(book.At(-0.05f, 0).part, Part::None) << "nothing lies left of a closed notebook";
    EXPECT_EQ(book.At(0.05f, 0).part, Part::Right);
    constexpr float Tab = 0.162f, Second = notebook::FirstTab - notebook::TabStep;
    EXPECT_EQ(book.At(Tab, Second), (NotebookSheets::Spot{Part::Tab, 2}));
    book.sheets.LieAt(NotebookSheets::SpreadOf(2));
    EXPECT_EQ(book.At(Tab, Second).part, Part::Right);
    EXPECT_EQ(book.At(-Tab, Second), (NotebookSheets::Spot{Part::Tab, 2})) << "it went over with its sheet";
    book.sheets.LieAt(10);
    EXPECT_EQ(book.At(0.05f, 0).part, Part::None);
    EXPECT_EQ(book.At(0.05f, 0.2f).part, Part::None);

    // Only the page under the pointer lifts its corner.
    book.sheets.LieAt(3);
    book.Play(0.5, {Part::Right});
    for (int i = 0; i <= 10; i++) EXPECT_EQ(book.sheets.All()[size_t(i)].bend != 0, i == 3) << i;
}

// Paper bends but doesn't stretch.
TEST(PageCurl, KeepsItsLengthHoweverItLies) {
    for (float turn : {0.0f, 0.8f, 1.57f, 2.6f, 3.14159f}) {
        for (float bend : {-0.55f, 0.0f, 0.4f}) {
            PageCurl curl({0.005f, 0}, turn, bend);
            float length = 0;
            for (int i = 0; i < 50; i++) {
                length += Distance(curl.Find(notebook::PageWidth * float(i) / 50, 0.05f).at,
                                   curl.Find(notebook::PageWidth * float(i + 1) / 50, 0.05f).at);
            }
            EXPECT_NEAR(length, notebook::PageWidth, 1e-4f) << turn << " " << bend;
        }
    }
    PageCurl over({0.005f, 0}, 3.14159265f, 0);
    Vec3 corner = over.Carry({notebook::PageWidth, notebook::PageThickness / 2, 0.1f});
    EXPECT_NEAR(corner.x, 0.005f - notebook::PageWidth, 1e-5f);
    EXPECT_LT(corner.y, 0) << "what was its front lies below";
}
