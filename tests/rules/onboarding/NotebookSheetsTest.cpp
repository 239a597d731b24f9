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
    double now = 0, frame = 1 / 60.0;

    Notebook() {
        sheets.Turned.Add([this](bool riffle) { riffles.push_back(riffle); });
    }
    void Play(double seconds, NotebookSheets::Spot pointed = {}) {
        for (double end = now + seconds; now < end;) {
            sheets.Step(now += frame, float(frame), pointed);
            float block = 0; // how far the pages that are in the air have turned
            for (auto& sheet : sheets.All()) {
                if (sheet.turned < 0.03f || sheet.turned > 0.97f) continue;
                if (block == 0) block = sheet.turned;
                ASSERT_NEAR(sheet.turned, block, 0.02f)
                    << "pages follow each other instead of turning as one";
            }
        }
    }
    int OnTheLeft() const {
        return int(std::ranges::count_if(sheets.All(), [](auto& sheet) { return sheet.turned == 1; }));
    }
    NotebookSheets::Spot At(float x, float z) const { return sheets.Pick({x, 1, z}, -Up); }
};

} // namespace

TEST(NotebookSheets, TurnOneByOneOrRiffle) {
    Notebook book;
    book.sheets.TurnTo(1);
    book.Play(0.5);
    EXPECT_EQ(book.OnTheLeft(), 0) << "a page takes its time";
    book.Play(0.2);
    EXPECT_EQ(book.OnTheLeft(), 1);
    book.sheets.TurnTo(6);
    book.Play(0.7);
    EXPECT_EQ(book.OnTheLeft(), 6);
    EXPECT_EQ(book.riffles, (std::vector{false, true, true, true, true, true}));

    // A reader who changes their mind halfway turns the same sheet back.
    book.sheets.TurnTo(5);
    book.Play(0.3);
    book.sheets.TurnTo(6);
    book.Play(0.4);
    EXPECT_EQ(book.OnTheLeft(), 6);
    EXPECT_EQ(book.riffles.size(), 7u);
    book.sheets.TurnTo(99);
    EXPECT_EQ(book.sheets.Spread(), 10);
}

// White pages that turn one after another flash, which is dangerous for some readers.
TEST(NotebookSheets, AHastyReaderTurnsSeveralPagesTogether) {
    Notebook book;
    double last = -1;
    book.sheets.Turned.Add([&](bool) {
        if (book.now != last) EXPECT_GT(book.now - last, 0.6) << "the next turn begins too early";
        last = book.now;
    });
    for (int spread = 1; spread <= 10; spread++) {
        book.sheets.TurnTo(spread);
        book.Play(0.1);
    }
    book.Play(1);
    EXPECT_EQ(book.OnTheLeft(), 10);

    // Somebody who leafs back and then clicks a tab turns all that are left as one block.
    book.sheets.TurnTo(9);
    book.Play(0.1);
    book.sheets.TurnTo(8);
    book.Play(0.1);
    book.sheets.TurnTo(2);
    book.Play(0.7);
    for (size_t i = 2; i < 8; i++) EXPECT_EQ(book.sheets.All()[i].turned, book.sheets.All()[8].turned);
    book.Play(0.5);
    EXPECT_EQ(book.OnTheLeft(), 2);

    // Pages that are in the air together also stay together when the reader turns some of them back, even on
    // a slow computer.
    for (double frame : {1 / 60.0, 0.1}) {
        book.frame = frame;
        for (int tab : {3, 4, 6, 7, 9, 5, 2}) {
            book.sheets.TurnTo(tab);
            book.Play(0.15);
        }
        book.Play(3);
        EXPECT_EQ(book.OnTheLeft(), 2);
    }
}

TEST(NotebookSheets, PressingBackAndForthDoesNotMakeAPageFlicker) {
    Notebook book;
    book.sheets.LieAt(4);
    const NotebookSheets::Sheet& page = book.sheets.All()[4];
    int changes = 0; // how often the page begins to rise or to sink
    bool rising = false;
    for (int frame = 0; frame < 600; frame++) {
        if (frame % 8 == 0) book.sheets.TurnTo(frame % 16 ? 4 : 5);
        float before = page.turned;
        book.Play(book.frame);
        if (page.turned == before || (page.turned > before) == rising) continue;
        rising = !rising;
        changes++;
    }
    EXPECT_LT(changes, 10 * 6) << "more than three times a second";
    EXPECT_GT(changes, 10) << "the page no longer answers";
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
