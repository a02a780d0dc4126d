// Paragraphs of a list, and columns, while a text is edited.
#include "database/text_editing.h"

#include "database/ZrDbMText.h"

#include <cmath>

using zr::ListKind;

namespace
{
class Listed : public testing::Test
{
protected:
    Listed() { text.setTextHeight(1); }
    // Starts over with new contents and the cursor at the end, so typed letters are appended. The
    // old editor is deleted here, and references returned earlier dangle.
    TextEditor& edit(const wchar_t* contents)
    {
        text.setContents(contents);
        editor = std::make_unique<TextEditor>(text);
        editor->moveTo(editor->length(), false);
        return *editor;
    }
    void typeLetters(const wchar_t* letters)
    {
        for (; *letters; ++letters) {
            *letters == L'\n' ? editor->new_paragraph() : editor->new_char(*letters);
            // A mark is looked for only once a space follows it, so "1." alone is still plain
            // text.
            if (*letters == L' ')
                editor->beginTypedList();
        }
    }
    std::wstring shown() const { return text.text().c_str(); }

    ZrDbMText text;
    std::unique_ptr<TextEditor> editor;
};
} // namespace

TEST_F(Listed, TypedMarksCountOn)
{
    struct Case {
        const wchar_t *typed, *shown;
    };
    // In the first case, the line break behind b makes an empty item 3; the next one takes that
    // mark away and adds no paragraph, so c follows b directly. Letters count past z to aa, and
    // "I)" goes on with J, so it is read as a letter.
    for (const Case& each : {Case{L"1. a\nb\n\nc", L"1.\ta\n2.\tb\nc"}, // an empty item ends the list
                             {L"(y) a\nb\nc", L"(y)\ta\n(z)\tb\n(aa)\tc"},
                             {L"- a\nb", L"-\ta\n-\tb"},
                             {L"I) a\nb", L"I)\ta\nJ)\tb"},
                             {L"etc. a\nb", L"etc. a\nb"},
                             {L"3 a\nb", L"3 a\nb"},
                             {L"a 1. b\nc", L"a 1. b\nc"}}) {
        edit(L"");
        typeLetters(each.typed);
        EXPECT_EQ(shown(), each.shown);
    }
    edit(L"");
    typeLetters(L"1. ");
    editor->undo(); // of what was made of it alone
    EXPECT_EQ(shown(), L"1. ");
}

TEST_F(Listed, ItemsThatGoLeaveNoTrace)
{
    const auto begin = [&] {
        edit(L"");
        typeLetters(L"1. a\nb\nc");
    };
    begin();
    editor->moveTo(9, false); // behind b
    editor->new_paragraph();
    editor->removeListMark();
    // A range ends before its second place, so this takes only the break behind b; c then counts
    // as 3 again.
    editor->erase(9, 10);
    EXPECT_EQ(shown(), L"1.\ta\n2.\tb\n3.\tc");
    editor->moveTo(9, false);
    EXPECT_LT(editor->paragraph().firstIndent, 0) << "b hangs from its mark as before";
    begin();
    // First the whole of "2.\tb", places 5 to 8, then the break left at place 4, so that no empty
    // paragraph stays.
    editor->erase(5, 9);
    editor->erase(4, 5);
    EXPECT_EQ(shown(), L"1.\ta\n2.\tc");
}

TEST_F(Listed, LettersOfRenumberedItemsStandWhereNewOnesWould)
{
    text.setWidth(12);
    std::wstring items = L"1.\tone";
    // Twelve items take the numbers from one digit to two, so a change near the top also alters
    // the width of later marks.
    for (int i = 2; i <= 12; ++i) // with the tab at the mark, behind it, or beyond the next
        items +=
            L"\\P" + std::to_wstring(i) + L".\t" + (i % 3 ? L"two and more lines\tof it" : L"{\\H2;high}");
    edit(items.c_str());
    editor->moveTo(6, false);
    // The plus makes function pointers of the lambdas, as a braced list needs one type. The second
    // change works on the outcome of the first.
    for (const auto& change : {+[](TextEditor& each) { each.new_paragraph(); },
                               +[](TextEditor& each) { each.erase(0, each.length() / 3); }}) {
        change(*editor);
        // A new editor lays out the same contents from nothing; the places in the edited one must
        // agree with it letter by letter.
        ZrDbMText copy;
        copy.setTextHeight(1);
        copy.setWidth(12);
        copy.setContents(text.contents());
        const TextEditor anew(copy);
        const auto &places = editor->letters().places, &wanted = anew.letters().places;
        ASSERT_EQ(places.size(), wanted.size());
        for (std::size_t i = 0; i < places.size(); ++i) {
            SCOPED_TRACE(i);
            EXPECT_TRUE(places[i].start.isEqualTo(wanted[i].start));
            EXPECT_NEAR(places[i].width, wanted[i].width, 1e-9);
            EXPECT_EQ(places[i].line, wanted[i].line);
        }
    }
}

TEST_F(Listed, ItemsBehindAChangeFollowIt)
{
    constexpr const wchar_t* list = L"1.\ta\\P2.\tb\\P\\pl3;i)\tin\\P\\pl0;3.\tc\\P7.\td\\P8.\te";
    edit(list).moveTo(4, false); // behind a
    // b and c move up by one across the deeper "i)", which keeps a count of its own.
    typeLetters(L"\nx");
    EXPECT_EQ(shown(), L"1.\ta\n2.\tx\n3.\tb\ni)\tin\n4.\tc\n7.\td\n8.\te"); // 7 began anew
    editor->undo();
    editor->undo();
    EXPECT_EQ(text.contents(), list);
    editor->erase(0, 5); // all of the first one
    EXPECT_EQ(shown(), L"1.\tb\ni)\tin\n2.\tc\n7.\td\n8.\te");
    edit(list).erase(4, 5); // what joins another loses its mark
    EXPECT_EQ(shown(), L"1.\tab\ni)\tin\n2.\tc\n7.\td\n8.\te");
    // With numbering off the remaining marks keep their old numbers: b stays 2 although nothing
    // stands before it.
    edit(list).set_numbering_enabled(false);
    editor->erase(0, 5);
    EXPECT_EQ(shown(), L"2.\tb\ni)\tin\n3.\tc\n7.\td\n8.\te");
}

TEST_F(Listed, ParagraphsBecomeAListAndBack)
{
    edit(L"{\\C1;a}\\P\\Pb\\Pc").select_all();
    editor->set_numbering_type(ListKind::CapitalLetters);
    EXPECT_EQ(shown(), L"A.\ta\nB.\t\nC.\tb\nD.\tc");
    EXPECT_EQ(editor->numbering_type(), ListKind::CapitalLetters);
    editor->moveTo(9, false); // the third one
    EXPECT_TRUE(editor->set_numbering_restart(true));
    EXPECT_EQ(shown(), L"A.\ta\nB.\t\nA.\tb\nB.\tc");
    EXPECT_TRUE(editor->set_numbering_restart(false));
    EXPECT_FALSE(editor->set_numbering_restart(false));
    editor->select_all();
    editor->set_numbering_type(ListKind::None);
    EXPECT_EQ(shown(), L"a\n\nb\nc");
    EXPECT_EQ(editor->paragraph(), zr::ParagraphForm());
    // Four steps for five calls: the second set_numbering_restart(false) changed nothing and left
    // no step behind.
    for (int i = 0; i < 4; ++i)
        editor->undo();
    EXPECT_EQ(text.contents(), L"{\\C1;a}\\P\\Pb\\Pc");
    EXPECT_FALSE(editor->can_undo());
}

TEST_F(Listed, TextsRunThroughColumns)
{
    edit(L"a\\Pb\\Pc\\Pd\\Pe");
    const auto columnOf = [&](int place) {
        // A column of 5 and a gap of 1 put the left edges 6 apart, so x / 6 rounds to the column's
        // index.
        return std::lround(editor->letters().places[static_cast<std::size_t>(place)].start.x / 6);
    };
    const auto columns = [&] {
        std::vector<long> all;
        for (int place = 0; place < editor->length(); place += 2)
            all.push_back(columnOf(place));
        return all;
    };
    using All = std::vector<long>;
    TextColumns form{TextColumns::Static, 3, 5, 1, {}};
    editor->setColumns(form);
    // Five lines fall 2, 2 and 1 into three columns, whose full width is 3 * 5 + 2 * 1 = 17.
    EXPECT_EQ(columns(), (All{0, 0, 1, 1, 2}));
    EXPECT_NEAR(text.actualWidth(), 17, 1e-9);
    EXPECT_EQ(editor->placeAt({12, 0}), 8);
    // From e, at the top of the third column, one line up is d at the foot of the second.
    EXPECT_EQ(editor->lineAbove(8, 1), 6);
    form.kind = TextColumns::Dynamic;
    form.heights = {1, 2.8};
    editor->setColumns(form);
    // One line fits the height of 1 and two fit 2.8; d and e run on into a third column, for which
    // no height is given.
    EXPECT_EQ(columns(), (All{0, 1, 1, 2, 2}));
    editor->moveTo(7, false);
    EXPECT_TRUE(editor->breakColumn());
    EXPECT_EQ(columnOf(editor->length()), 3);
    EXPECT_EQ(shown(), L"a\nb\nc\nd\n\ne");
    for (const TextColumns& wrong :
         {TextColumns{TextColumns::Static, 0, 5, 1, {}}, TextColumns{TextColumns::Static, 2, 0, 1, {}},
          TextColumns{TextColumns::Dynamic, 0, 5, -1, {}}, TextColumns{TextColumns::Dynamic, 0, 5, 1, {NAN}}})
        EXPECT_FALSE(editor->setColumns(wrong));
}

TEST_F(Listed, GripsChangeColumns)
{
    text.setContents(L"a\\Pb\\Pc\\Pd");
    const auto gripAt = [&](int grip) {
        ZrArray<ZrGePoint3d> points;
        ZrArray<int> ignored;
        text.getGripPoints(points, ignored, ignored);
        return grip < points.length() ? points[grip] : ZrGePoint3d(NAN, 0, 0);
    };
    const auto move = [&](int grip, const ZrGeVector3d& way) {
        ZrArray<int> grips;
        grips.append(grip);
        const ZrGePoint3d before = gripAt(grip);
        const auto status = text.moveGripPointsAt(grips, way);
        if (status == Zorv::eOk) {
            EXPECT_TRUE(gripAt(grip).isEqualTo(before + way)) << grip;
        }
        return status;
    };
    text.setColumns({TextColumns::Static, 2, 5, 1, {}});
    // Both columns share the pull of 4, so each becomes 5 + 4 / 2 = 7 wide while the gap stays 1.
    EXPECT_EQ(move(1, {4, 0, 0}), Zorv::eOk);
    EXPECT_EQ(text.columns().width, 7);
    EXPECT_EQ(move(2, {0, -2, 0}), Zorv::eOk); // of all columns
    EXPECT_EQ(move(3, {0, -2, 0}), Zorv::eNotApplicable);
    EXPECT_EQ(move(2, {0, 99, 0}), Zorv::eNotApplicable);
    text.setColumns({TextColumns::Dynamic, 0, 5, 1, {1, 1, 1, 1}});
    EXPECT_EQ(move(4, {0, -2, 0}), Zorv::eOk); // of the third alone
    EXPECT_EQ(text.columns().heights, (std::vector<double>{1, 1, 3, 1}));
}
