/*
 * Exercises an editor that works directly on a paragraph text or a single line, and the reader
 * that turns file contents into letters or formatted text. A test wraps a text in an editor,
 * selects or moves by letter places, makes a change, and compares the codes that are written back.
 * Places count what is seen, so a formatting code has none, while a paragraph end or a whole
 * fraction takes one. The editor refers to the caller's text, which has to outlive it. Other
 * checks cover steps of undo, the look of letters, and where the layout puts them.
 */
#include "database/text_editing.h"
#include "database/text/written_paragraphs.h"
#include "database/text_files.h"

#include "database/ZrDbMText.h"
#include "database/ZrDbText.h"
#include "drawing.h"

#include <chrono>

namespace
{
// Holds the text for as long as the test needs it, since the editor works on this very object. A
// text height of 1 lets sizes in the codes be compared directly with the heights the editor
// reports.
struct Edited {
    explicit Edited(const wchar_t* contents)
    {
        text.setTextHeight(1);
        text.setContents(contents);
    }
    ZrDbMText text;
};
} // namespace

TEST(TextEditing, LeavesCodesAsTheyAre)
{
    Edited edited(L"{\\H2;a\\{b}\\PC%%dx\\S1/2;");
    TextEditor editor(edited.text);
    EXPECT_EQ(editor.length(), 8); // a { b, end, C degrees x, fraction
    editor.select(0, 8);
    EXPECT_EQ(editor.get_selection_text(), L"a{b\nC\u00B0x1/2");
    // Place 3 is the end of the first paragraph, behind the closing brace of the group. The new
    // letter still goes inside, in the look of the letter before it, and a typed brace is escaped
    // so that it doesn't close the group.
    editor.moveTo(3, false);
    editor.new_char(L'}');
    EXPECT_EQ(edited.text.contents(), L"{\\H2;a\\{b\\}}\\PC%%dx\\S1/2;"); // as large as its neighbour
    // Removes the letter at place 1, the written brace, and the new letters go in at the same
    // spot. A line break among them becomes a paragraph code.
    editor.erase(1, 2);
    editor.insert_string(L"u\nv");
    EXPECT_EQ(edited.text.contents(), L"{\\H2;au\\Pvb\\}}\\PC%%dx\\S1/2;");
    editor.select_all();
    // With all letters gone, their look stays behind for what comes next: the new letter is
    // written at size 2 again.
    editor.delete_selection();
    editor.insert_string(L"n");
    EXPECT_EQ(edited.text.contents(), L"{\\H2;n}");
}

TEST(TextEditing, HasAPlaceForEachLetterOfUnfinishedCodes)
{
    // Codes without an end, with half a fraction, or with too few digits. The editor and the
    // layout read them separately, and must agree on how many letters they make.
    for (const wchar_t* const contents : {L"\\S;a", L"\\S ^ ;a", L"\\Sab;a", L"\\U+12\\pi1;a",
                                          L"\\U+00e9\\H;a", L"{\\S1/2\\P", L"\\p\\P\\N;a\\N"}) {
        Edited edited(contents);
        TextEditor editor(edited.text);
        zr::WrittenParagraphs written;
        edited.text.show(written);
        // There is one place more than there are letters: the one behind the last, where the caret
        // can stand.
        EXPECT_EQ(written.letters().places.size(), static_cast<std::size_t>(editor.length()) + 1) << contents;
        editor.moveTo(editor.length(), false);
        // Only has to get through at the very end of such a text; its result isn't needed.
        editor.paragraph();
        editor.new_char(L'!');
        EXPECT_TRUE(edited.text.text().ends_with(L"!"));
    }
}

TEST(TextEditing, ParagraphsHaveTheirOwnDistanceOfLines)
{
    Edited edited(L"a\\Pb\\Pc");
    TextEditor editor(edited.text);
    editor.select(2, 2);
    // Place 2 is the "b" between two paragraph ends. A paragraph code holds until the next one, so
    // "c" gets a code of its own that sets the spacing back.
    editor.changeParagraphs([](zr::ParagraphForm& form) { form.spacing = 2; });
    EXPECT_EQ(edited.text.contents(), L"a\\P\\pi0,l0,r0,tz,sm2,q*;b\\P\\pi0,l0,r0,tz,s*,q*;c");
    const auto& places = editor.letters().places;
    // The places 0, 2 and 4 are a, b and c. The spacing of a paragraph counts for the distance to
    // the line above it, so the step from a to b is twice the one from b to c.
    EXPECT_NEAR(places[0].start.y - places[2].start.y, 2 * (places[2].start.y - places[4].start.y), 1e-9);
    // With a spacing of 0 the paragraph has nothing of its own any more, and both codes vanish,
    // also the one that was written for "c".
    editor.changeParagraphs([](zr::ParagraphForm& form) { form.spacing = 0; });
    EXPECT_EQ(edited.text.contents(), L"a\\Pb\\Pc");
}

TEST(TextEditing, FractionsAreSmallerThanTheirText)
{
    Edited edited(L"{\\C1;a 1/2 b}");
    TextEditor editor(edited.text);
    editor.select(2, 5);
    // The three letters of "1/2" become one fraction at 0.75 of the text height with alignment 1.
    // It remains selected, so the calls below work on it without a new selection.
    EXPECT_TRUE(editor.stack({0.75, 1}));
    EXPECT_NEAR(editor.look().height, 0.75, 1e-9);
    EXPECT_EQ(editor.look().alignment, 1);
    EXPECT_TRUE(editor.update_stack_type(L'#'));
    EXPECT_EQ(editor.get_selection_text(), L"1#2");
    EXPECT_TRUE(editor.update_stack_type(L'/'));
    // It has this form already, so nothing changes and no step is recorded. That is why four undos
    // suffice below: for stacking, for the two changes of form, and for unstacking.
    EXPECT_FALSE(editor.update_stack_type(L'/'));
    EXPECT_TRUE(editor.unstack());
    EXPECT_NEAR(editor.look().height, 1, 1e-9);
    EXPECT_EQ(edited.text.text(), L"a 1/2 b");
    for (int i = 0; i < 4; ++i)
        editor.undo();
    EXPECT_EQ(edited.text.contents(), L"{\\C1;a 1/2 b}");
}

TEST(TextEditing, TakesStepsBack)
{
    ZrDbText line;
    line.setTextString(L"ab");
    TextEditor editor(line);
    editor.moveTo(2, false);
    // Letters typed one after another count as one step. With the erased letter and the inserted
    // string that makes three, undone as "bcd", "abcd" and "ab".
    for (const wchar_t letter : {L'c', L'd'})
        editor.new_char(letter); // typed in one go
    editor.erase(0, 1);
    editor.insert_string(L"x\ny"); // a line stays one
    EXPECT_EQ(line.textString(), L"x ybcd");
    for (const wchar_t* const step : {L"bcd", L"abcd", L"ab"}) {
        editor.undo();
        EXPECT_EQ(line.textString(), step);
    }
    EXPECT_FALSE(editor.can_undo());
    editor.redo();
    EXPECT_EQ(line.textString(), L"abcd");
    // A change after an undo ends the way forward: the steps that were taken back can't be redone
    // any more.
    editor.new_char(L'!');
    EXPECT_FALSE(editor.can_redo());
}

TEST(TextEditing, PlacesEachLetterOfALongLineOnce)
{
    constexpr int count = 200000;
    ZrDbText line;
    line.setTextString(ZrString(count, L'x') + L"%%uy%%dz");
    const TextEditor editor(line);
    const auto start = std::chrono::steady_clock::now();
    // Measuring the line anew for each letter would take about 200000 * 200000 / 2 = 2 * 10^10
    // steps, far beyond the limit, while one pass takes 200000. The generous limit leaves room for
    // slow machines.
    const auto& places = editor.letters().places;
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10)); // it takes less than one
    // Behind the x letters come y, the degree sign and z, which makes three; the fourth is the
    // place behind the last letter. The codes themselves have no place.
    ASSERT_EQ(places.size(), count + 4U);                                          // and behind them
    // Adding up many widths adds up rounding errors, so the tolerance grows with the count: 1e-6 *
    // 200000 = 0.2.
    EXPECT_NEAR(places[count].start.x, places[0].width * count, 1e-6 * count);
    EXPECT_NEAR(places[count + 2].start.x + places[count + 2].width, places.back().start.x, 1e-9);
    EXPECT_GT(places[count + 1].width, 0);
}

TEST(TextEditing, ChangesHowLettersLook)
{
    using Format = TextEditor::Format;
    Edited edited(L"one two");
    TextEditor editor(edited.text);
    editor.select(0, 3);
    EXPECT_TRUE(editor.toggle(Format::Underline));
    EXPECT_EQ(edited.text.contents(), L"{\\Lone} two");
    editor.select(2, 5); // some have it: all get it
    editor.toggle(Format::Underline);
    // The end of a selection is exclusive: of 2 to 5, the letter at 4 is changed and the one at 5
    // is not.
    EXPECT_TRUE(editor.has(Format::Underline, 4));
    EXPECT_FALSE(editor.has(Format::Underline, 5));
    editor.select_all();
    // After the mixed selection the first toggle gives the line to all letters, and only the
    // second takes it from all of them.
    editor.toggle(Format::Underline);
    editor.toggle(Format::Underline);
    for (int i = 0; i < editor.length(); ++i)
        EXPECT_FALSE(editor.has(Format::Underline, i)) << i;
    Edited odd(L"a}b{\\C1;c"); // braces that close nothing, or are never closed
    TextEditor changed(odd.text);
    // The brace that closes nothing counts as a letter: a, }, b and c. On the first change it is
    // escaped, and the group left open gets its closing brace.
    EXPECT_EQ(changed.length(), 4);
    changed.select(0, 2);
    changed.toggle(Format::Underline);
    EXPECT_EQ(odd.text.contents(), L"{\\La\\}}b{\\C1;c}");
    editor.moveTo(editor.length(), false);
    editor.toggle(Format::StrikeThrough); // what is typed next
    editor.set_height(3);
    EXPECT_TRUE(editor.togglesNext(Format::StrikeThrough));
    EXPECT_EQ(editor.look().height, 3);
    // A look chosen without a selection belongs to the caret where it was chosen. Moving away
    // drops it, even when the caret comes back to the same place.
    editor.moveTo(0, false);
    editor.moveTo(editor.length(), false);
    EXPECT_FALSE(editor.togglesNext(Format::StrikeThrough)) << "only there";
    EXPECT_NE(editor.look().height, 3);
    editor.toggle(Format::StrikeThrough);
    editor.insert_string(L"!");
    EXPECT_TRUE(editor.has(Format::StrikeThrough, 7));
    EXPECT_FALSE(editor.has(Format::StrikeThrough, 6));
}

TEST(TextEditing, KnowsWhereLettersStand)
{
    Edited edited(L"first line\\Pi\\P\\Plast");
    edited.text.setLocation({5, 5, 0});
    TextEditor editor(edited.text);
    // "first line" takes the places 0 to 9 and its end 10; "i" is at 11 with its end at 12, the
    // empty paragraph has only its end at 13, and "last" begins at 14.
    EXPECT_EQ(editor.endOfLine(2), 10);
    EXPECT_EQ(editor.beginningOfLine(12), 11);
    EXPECT_EQ(editor.lineAbove(11, 1), 0);
    // A direction of 1 goes up and -1 goes down. Place 9 is far to the right, so in the line with
    // the single "i" the nearest place is its end at 12.
    EXPECT_EQ(editor.lineAbove(9, -1), 12);  // the line below is shorter
    EXPECT_EQ(editor.lineAbove(13, -1), 14); // an empty one
    // The blank behind a word belongs to the step: from 0 it goes past "first" and the blank to 6,
    // where "line" begins.
    EXPECT_EQ(editor.find_end_of_word(0), 6);
    EXPECT_EQ(editor.find_beginning_of_word(10), 6);
    const auto& places = editor.letters().places;
    ASSERT_EQ(places.size(), 19u);
    // From one place to the next, either a new line begins or the letter stands further right.
    // placeAt() relies on places that differ, and leads from a position back to its letter.
    for (std::size_t i = 1; i < places.size(); ++i)
        EXPECT_TRUE(places[i].line > places[i - 1].line || places[i].start.x > places[i - 1].start.x) << i;
    EXPECT_EQ(editor.placeAt(places[7].start), 7);
}

TEST(TextEditing, GivesLettersTheirLook)
{
    Edited edited(L"one two\\Pthree");
    TextEditor editor(edited.text);
    editor.select(0, 3);
    EXPECT_TRUE(editor.set_height(2));
    EXPECT_TRUE(editor.set_color(ZrCmEntityColor::fromIndex(1)));
    // The second height takes the place of the first in the same group, but it is a step of its
    // own, so undo returns to height 2.
    EXPECT_TRUE(editor.set_height(3)); // in place of the first
    EXPECT_EQ(edited.text.contents(), L"{\\C1;\\H3;one} two\\Pthree");
    EXPECT_EQ(editor.look().height, 3);
    editor.undo();
    EXPECT_EQ(editor.look().height, 2);
    // The places 2 to 8 are the last letter of the group, the blank, "two", the paragraph end and
    // the "t" of "three". The colour must reach across group and paragraph without touching the
    // height on either side, which the check at place 3 shows.
    editor.select(2, 9); // in both paragraphs, and in the group
    EXPECT_TRUE(editor.set_color(ZrCmEntityColor(1, 2, 3)));
    EXPECT_EQ(editor.get_selection_text(), L"e two\nt");
    for (int place = 0; place < editor.length(); ++place)
        EXPECT_EQ(editor.letters().places[static_cast<std::size_t>(place)].look.color.isByRGB(),
                  place >= 2 && place < 9)
            << place;
    EXPECT_EQ(editor.letters().places[3].look.height, 1);
    // Values that can't be written are refused: a height below zero, and a font name with a
    // semicolon, which would end its own code too early.
    EXPECT_FALSE(editor.set_height(-1));
    EXPECT_FALSE(editor.set_font(L"a;b"));
    Edited files(L"{\\H2x;a}");
    TextEditor other(files.text);
    other.select_all();
    // The second font replaces the first, while the relative height before it stays: the code is
    // searched for its own kind only.
    for (const wchar_t* const file : {L"one.shx", L"two.shx"})
        EXPECT_TRUE(other.set_font(file));
    EXPECT_EQ(files.text.contents(), L"{\\H2x;\\Ftwo.shx;a}");
    // Height set at the caret, then two letters. A single undo removes all of it, back to 7 + 1 +
    // 5 = 13 letters.
    editor.moveTo(editor.length(), false);
    editor.set_height(5);
    for (const wchar_t letter : {L'x', L'y'})
        editor.new_char(letter);
    EXPECT_EQ(editor.look().height, 5);
    editor.undo();
    EXPECT_EQ(editor.get_selection_text(), L"");
    EXPECT_EQ(editor.length(), 13); // letters and their look were one step
}

TEST(TextEditing, MakesFractions)
{
    Edited edited(L"a 1/2;x");
    TextEditor editor(edited.text);
    editor.select(0, 1);
    // A selection with nothing to divide, here only "a", can't be stacked.
    EXPECT_FALSE(editor.stack());
    editor.select(2, 6);
    EXPECT_TRUE(editor.stack());
    // The semicolon is part of the selection and so of the lower half. There it has to be escaped,
    // since a plain one would end the fraction.
    EXPECT_EQ(edited.text.contents(), L"a \\S1/2\\;;x");
    EXPECT_EQ(edited.text.text(), L"a 1/2;x");
    EXPECT_FALSE(editor.can_stack());
    editor.select_all();
    EXPECT_TRUE(editor.unstack());
    EXPECT_EQ(edited.text.contents(), L"a 1/2;x");
    EXPECT_EQ(editor.get_selection_text(), L"a 1/2;x");
}

TEST(TextEditing, FractionsKeepTheirLookWhenTheyAreEdited)
{
    for (const wchar_t* const contents : {L"x\\S3/4;y", L"x{\\H0.7x;\\S3/4;}y",
                                          L"x{\\A1;\\H0.5x;\\C1;\\S3/4;}y", L"x{\\H2;\\W0.8x;\\S3/4;}y"}) {
        Edited edited(contents);
        TextEditor editor(edited.text);
        editor.select(1, 2);
        // Collects what must survive an edit: the height, width and colour as shown, and the size
        // and alignment that belong to the fraction itself. value() needs the fraction to be
        // selected.
        const auto looks = [&] {
            const zr::LetterLook look = editor.look();
            const TextEditor::StackLook own = editor.fraction().value().look;
            return std::tuple(look.height, look.widthFactor, look.color, own.size, own.alignment);
        };
        // The same fraction is written in four ways, with relative or fixed heights in front of
        // it. Writing it back must not apply its size a second time, which would make it smaller
        // with each edit.
        const auto before = looks();
        TextEditor::Fraction fraction = editor.fraction().value();
        fraction.upper = L"5/6"; // the second line is the one between them
        EXPECT_TRUE(editor.setFraction(fraction));
        EXPECT_EQ(editor.fraction().value().upper, L"5/6");
        EXPECT_EQ(editor.fraction().value().lower, L"4");
        EXPECT_EQ(looks(), before);
    }
    Edited tolerance(L"60\\S+0.1^ 0;");
    TextEditor editor(tolerance.text);
    editor.select(2, 3);
    // The lower half is given as "0" and comes back as "^ 0": the blank that keeps it level with
    // the signed number above is written again.
    EXPECT_TRUE(editor.setFraction({L"+0.2", L"0", L'^', {}}));
    EXPECT_EQ(tolerance.text.contents(), L"60\\S+0.2^ 0;") << "it would read 600";
}

// Paragraphs that stay keep their lines: they must stand where a new layout puts them.
TEST(TextEditing, PlacesLettersAsIfTheTextWereNew)
{
    struct Edit {
        int from, to;
        const wchar_t* letters;
    };
    // Each row is a range and the letters that replace it. Ranges count in the text as the rows
    // above have left it, so the order of the rows matters.
    const Edit edits[] = {{0, 0, L"a longer beginning "},
                          {21, 21, L"\n"},
                          {30, 45, L""},
                          {5, 5, L"\n\n"},
                          {40, 41, L"and some more words"},
                          {3, 4, L""},
                          {60, 60, L"x"},
                          {61, 61, L" y"},
                          {20, 30, L""},
                          {12, 12, L"\t"},
                          {70, 71, L"longer"},
                          {2, 40, L"s"}};
    // With text held at its middle or bottom, a new line moves all the others as well, so lines
    // that are kept still need new places. The two widths add layouts with different line breaks.
    for (const auto attachment : {ZrDbMText::kTopLeft, ZrDbMText::kMiddleCenter, ZrDbMText::kBottomRight})
        for (const double width : {0.0, 9.0}) {
            Edited edited(
                L"one two three and so on with many words, until there are lines enough, \\S1/2; of "
                L"which stay as they are while others {\\C1;change and} move on to make "
                L"place\\P\\pqj;{\\H2;four} five six\\P\\S1/2; seven eight\\Pnine");
            edited.text.setAttachment(attachment);
            edited.text.setWidth(width);
            TextEditor editor(edited.text);
            for (const Edit& edit : edits) {
                // Forces a layout before the edit, so that there are lines to keep. Without it the
                // edited text would be laid out from nothing, like the fresh one, and the
                // comparison would prove little.
                editor.letters();
                editor.select(edit.from, edit.to);
                editor.insert_string(edit.letters);
                // A second editor on the same text has no earlier layout and gives the places to
                // compare with.
                const TextEditor fresh(edited.text);
                const auto &places = editor.letters().places, &expected = fresh.letters().places;
                ASSERT_EQ(places.size(), expected.size());
                for (std::size_t i = 0; i < places.size(); ++i) {
                    EXPECT_TRUE(places[i].start.isEqualTo(expected[i].start)) << attachment << ' ' << i;
                    EXPECT_EQ(places[i].line, expected[i].line) << i;
                }
            }
        }
}

TEST(TextEditing, FindsAndReplaces)
{
    Edited edited(L"One {\\H2;on}e\\Pno\\{ne");
    TextEditor editor(edited.text);
    // Case doesn't count, and a word is found across the edge of a group: "on" lies in it and "e"
    // behind it, at 4 to 6. From 5 on nothing matches, because a written brace splits the last
    // word, and the empty range has 0 as its end.
    EXPECT_EQ(editor.find_text(L"ONE", 1).from, 4);
    EXPECT_EQ(editor.find_text(L"one", 5).to, 0);
    // The new letters take the look of the first one they replace, so the second match lands
    // wholly inside the group. Both replacements are one step to undo.
    EXPECT_EQ(editor.replaceAll(L"one", L"{x"), 2);
    EXPECT_EQ(edited.text.contents(), L"\\{x {\\H2;\\{x}\\Pno\\{ne");
    editor.undo();
    EXPECT_FALSE(editor.can_undo());
    ZrDbText line;
    line.setTextString(L"%%uaaa");
    TextEditor single(line);
    // Replacing all letters by nothing would leave a line that can't be seen, so nothing is done
    // and the count is 0.
    EXPECT_EQ(single.replaceAll(L"a", L""), 0); // nobody could pick it any more
    // What has been put in isn't searched again: three letters give three replacements and six
    // letters, not an endless row.
    EXPECT_EQ(single.replaceAll(L"a", L"aa"), 3);
    EXPECT_EQ(line.textString(), L"%%uaaaaaa");
}

TEST(TextEditing, ChangesParagraphs)
{
    Edited edited(L"{\\C1;one\\Ptwo}\\P\\pqr;three\\P");
    TextEditor editor(edited.text);
    // The selection begins in the first paragraph and ends in the second, and both are changed as
    // a whole. The selected letters stay the same.
    editor.select(1, 5);
    EXPECT_TRUE(editor.changeParagraphs([](zr::ParagraphForm& form) {
        form.alignment = zr::ParagraphForm::Centre;
        form.tabs = {{3}, {6.5, zr::TabStop::End}};
    }));
    EXPECT_EQ(editor.get_selection_text(), L"ne\nt");
    editor.moveTo(5, false);
    EXPECT_EQ(editor.paragraph().tabs, (std::vector<zr::TabStop>{{3}, {6.5, zr::TabStop::End}}));
    // Place 8 begins "three" and 14 is the empty paragraph at the end. Both were aligned right by
    // the code in front of "three", which must still hold for them.
    for (const int place : {8, 14}) { // the others are as they were
        editor.moveTo(place, false);
        EXPECT_EQ(editor.paragraph().alignment, zr::ParagraphForm::Right) << place;
        EXPECT_TRUE(editor.paragraph().tabs.empty());
    }
    editor.select_all();
    EXPECT_TRUE(editor.remove_para_formatting());
    EXPECT_TRUE(editor.remove_char_formatting());
    EXPECT_EQ(edited.text.contents(), L"one\\Ptwo\\Pthree\\P");
    // The paragraph end within the selection becomes a blank, so the words don't run together.
    editor.select(0, 5);
    EXPECT_TRUE(editor.combine_paragraphs());
    EXPECT_EQ(edited.text.contents(), L"one two\\Pthree\\P");
}

TEST(TextFiles, GiveTheirLetters)
{
    // Bytes are a string with a length because UTF-16 contains zeros: the 8 given there counts
    // them, where a plain literal would end at the first. Its marker is a literal of its own,
    // since the "a" behind it would otherwise be read as part of the hexadecimal number.
    const struct {
        std::string bytes;
        const wchar_t* text;
    } cases[] = {
        {"a\r\n\xC3\xA9", L"a\r\n\u00E9"},
        {"\xEF\xBB\xBFx", L"x"},
        {"caf\xE9 \x80", L"caf\u00E9 \u20AC"}, // no UTF-8
        {std::string("\xFF\xFE"
                     "a\0\x3D\xD8\x00\xDE",
                     8),
         L"a\U0001F600"},
        {"{\\rtf1\\ansi{\\fonttbl{\\f0 Arial;}}{\\*\\generator x;}\\f0\\fs24 a\\b  "
         "b\\b0\\par\r\n\\{\\'e9\\u945?}",
         L"a b\n{\u00E9\u03B1"},
        {"{\\rtf1\\'", L""}, // cut off
    };
    // The kind of file is told from its first bytes. Without a marker the bytes are read as UTF-8,
    // and if they don't fit, as single-byte letters.
    for (const auto& each : cases)
        EXPECT_EQ(zr::textOfFile(each.bytes), each.text);
}

TEST(TextFiles, BringTheirFormats)
{
    // Sizes are written relative to the most frequent one: 40 against 20 gives a factor of 2, and
    // the usual letters need no code. Black is left to the text's own colour, and a paragraph end
    // at the very end adds no empty line.
    const struct {
        const char* formatted;
        const wchar_t* contents;
    } cases[] = {
        {"\\f0\\fs20 usual {\\b bold}\\i  lean\\i0  {\\fs40 large}", // the most letters are usual
         L"usual {\\fArial|b1|i0|c0|p0;bold}{\\fArial|b0|i1|c0|p0; lean} {\\H2x;large}"},
        {"as {\\cf1 black} {\\cf2\\ul red}", L"as black {\\c255;\\Lred}"},
        {"m{\\super 2}{\\sub i}", L"m{\\H0.75x;\\S2^ ;}{\\H0.75x;\\S^ i;}"},
        {"a\\{\\par b\\par", L"a\\{\\Pb"},
        {"\\u-10179?\\u-8704?", L"\U0001F600"},
    };
    for (const auto& each : cases) {
        Edited edited(L"");
        // The editor is a temporary. What it inserts is in the text at once, so it needn't live on
        // for the comparison.
        TextEditor(edited.text)
            .insertFile(std::string("{\\rtf1{\\fonttbl{\\f0 Arial;}}{\\colortbl;\\red0\\green0\\blue0;"
                                    "\\red255\\green0\\blue0;}") +
                        each.formatted + "}");
        EXPECT_EQ(edited.text.contents(), each.contents);
    }
}

TEST(TextFiles, StandOutFromTheirHeadingsWhateverTheyReplace)
{
    Edited edited(L"{\\fLiberation Sans|b1|i0;old}");
    TextEditor editor(edited.text);
    editor.select_all();
    // The new letters land where bold ones stood. The heading agrees with that, but the body has
    // to switch bold off, or it would take over the look of what it replaces.
    editor.insertFile("{\\rtf1{\\b Head} body}");
    EXPECT_TRUE(editor.has(TextEditor::Format::Bold, 0));
    EXPECT_FALSE(editor.has(TextEditor::Format::Bold, 6));
}

TEST(TextEditing, TellsTheLookOfWhatIsTypedIntoNothing)
{
    Edited edited(L"one {\\fLiberation Sans|b1|i0;two}");
    TextEditor editor(edited.text);
    editor.select_all();
    editor.delete_selection();
    // Asked while the text is empty: the look told here has to be the one the next typed letter
    // really gets.
    const zr::LetterLook told = editor.look();
    editor.new_char(L'n');
    EXPECT_EQ(editor.look(), told);
}

TEST(TextEditing, GivesOthersWhatTheyCanShow)
{
    const wchar_t* const contents =
        L"20 m{\\H0.75x;\\S2^ ;} {\\fArial|b1|i0|c0|p0;bold} \\S1/2;{\\c255;red}\\Pnext";
    Edited edited(contents), other(L"");
    TextEditor editor(edited.text);
    editor.select_all();
    // Gives the selection twice: as plain letters, where the raised 2 becomes a letter of its own
    // and the fraction reads 1/2, and as formatted text that insertFile() can read. On the way
    // back all looks return, but the fraction stays plain letters.
    const TextEditor::ForOthers given = editor.selectionForOthers();
    EXPECT_EQ(given.letters, L"20 m\u00B2 bold 1/2red\nnext");
    TextEditor(other.text).insertFile(given.formatted);
    EXPECT_EQ(other.text.contents(),
              L"20 m{\\H0.75x;\\S2^ ;} {\\fArial|b1|i0|c0|p0;bold} 1/2{\\c255;red}\\Pnext");
}

TEST(TextEditing, TakesLooksFromOnePlaceToOthers)
{
    Edited edited(L"\\pqc;{\\C1;\\H2;one} two\\Pa \\{three four");
    TextEditor editor(edited.text);
    editor.select(1, 4);
    EXPECT_EQ(editor.get_selection_mtext(), L"{\\C1;\\H2;ne} ");
    const TextEditor::Pattern pattern = editor.pattern();
    // Place 13 is the "r" in "three". Without a selection the look goes to the whole word, but not
    // to the written brace before it, and the alignment goes to the paragraph. Both together are
    // one step.
    editor.moveTo(13, false); // in a word of the next paragraph
    EXPECT_TRUE(editor.match(pattern));
    EXPECT_EQ(edited.text.contents(), L"\\pi0,l0,r0,tz,qc;{\\C1;\\H2;one} two\\Pa \\{{\\C1;\\H2;three} four");
    editor.undo();
    EXPECT_FALSE(editor.can_undo());
    editor.moveTo(0, false);
    editor.insert_mtext(L"{\\C2;x\\Py}");
    // The inserted x, paragraph end and y are three places, and the caret stands behind them with
    // nothing selected.
    EXPECT_EQ(editor.caret(), 3);
    EXPECT_EQ(editor.get_selection_text(), L"");
}

TEST(TextEditing, TextsOfACallerAreOneLetter)
{
    Edited edited(L"a");
    TextEditor editor(edited.text);
    // A number stands for two strings: the one that is stored and the one that is shown. The text
    // itself holds what is shown, "width", while contents() gives the stored string with its
    // braces escaped.
    editor.set_custom_string(3, {L"{=w1}", L"width"});
    editor.moveTo(1, false);
    EXPECT_TRUE(editor.insert_custom(3));
    // Nothing has been set for the number 4, so nothing is inserted.
    EXPECT_FALSE(editor.insert_custom(4));
    editor.new_char(L'b');
    EXPECT_EQ(editor.length(), 3);
    EXPECT_EQ(editor.find_custom(3), 1);
    EXPECT_EQ(edited.text.contents(), L"awidthb");
    EXPECT_EQ(editor.contents(), L"a\\{=w1\\}b");
    const auto& places = editor.letters().places;
    // One place, but as wide as the whole word: more than four times the "a" before it.
    EXPECT_GT(places[2].start.x - places[1].start.x, 4 * (places[1].start.x - places[0].start.x));
    // Setting the strings again also changes the letter that is already in the text.
    editor.set_custom_string(3, {L"5", L"5"});
    editor.select(1, 3);
    EXPECT_EQ(editor.get_selection_text(), L"5b");
    editor.erase(1, 2);
    EXPECT_EQ(editor.contents(), L"ab");
    editor.undo();
    // The custom letter, brought back by the undo, turns into the ordinary letters it shows. Here
    // that is the single 5, so the length stays 3.
    editor.remove_all_custom_strings();
    EXPECT_EQ(editor.length(), 3);
    EXPECT_EQ(editor.contents(), L"a5b");
}

TEST(TextEditing, RaisesAndLowersLetters)
{
    using Script = TextEditor::Script;
    Edited edited(L"m2 x");
    TextEditor editor(edited.text);
    editor.select(1, 2);
    // A raised letter is a fraction with an empty lower half, and a lowered one has its upper half
    // empty. Changing from one to the other moves the letter across and keeps the size, instead of
    // stacking it twice.
    EXPECT_TRUE(editor.toggleScript(Script::Raised, {0.5}));
    EXPECT_EQ(editor.contents(), L"m{\\H0.5x;\\S2^ ;} x");
    EXPECT_TRUE(editor.isScript(Script::Raised));
    EXPECT_TRUE(editor.toggleScript(Script::Lowered, {0.5}));
    EXPECT_EQ(editor.contents(), L"m{\\H0.5x;\\S^ 2;} x");
    editor.undo();
    EXPECT_EQ(editor.contents(), L"m{\\H0.5x;\\S2^ ;} x");
    editor.select(1, 2);
    // Raising what is raised already takes the script away, along with the group and the size made
    // for it.
    EXPECT_TRUE(editor.toggleScript(Script::Raised, {0.5}));
    EXPECT_EQ(editor.contents(), L"m2 x");
    editor.select_all();
    editor.insert_string(L"1/2");
    editor.select_all();
    editor.stack();
    // Both halves of a real fraction are filled, so it can't be raised and is left alone.
    EXPECT_FALSE(editor.toggleScript(Script::Raised, {0.5})); // a fraction
}

TEST(TextEditing, WritesOnBehindTypedCodesAndRaisedLetters)
{
    ZrDbText line;
    line.setTextString(L"abc");
    TextEditor writer(line);
    writer.moveTo(3, false);
    // Typed one by one, "%%u" becomes a code only with its third character and then has no place
    // of its own. The caret has to follow, so that the next letter goes behind the code and not
    // into it.
    for (const wchar_t letter : std::wstring_view(L" %%utitle%%u x%%c y"))
        writer.new_char(letter);
    EXPECT_EQ(line.textString(), L"abc %%utitle%%u x%%c y");

    Edited edited(L"20 m2");
    TextEditor editor(edited.text);
    editor.select(4, 5);
    editor.toggleScript(TextEditor::Script::Raised, {0.75, 0});
    editor.moveTo(editor.length(), false);
    // Behind a raised letter the text goes on in the normal look: the x lands outside the group,
    // although the letter before it stands inside.
    editor.new_char(L'x');
    EXPECT_EQ(edited.text.contents(), L"20 m{\\H0.75x;\\S2^ ;}x");
}

TEST(TextEditing, KnowsLettersOfOtherLanguages)
{
    Edited edited(L"caf\u00E9 \u03C9");
    TextEditor editor(edited.text);
    editor.moveTo(1, false);
    // The accented letter belongs to the word, which is selected from its middle in both
    // directions.
    editor.select_word();
    EXPECT_EQ(editor.get_selection_text(), L"caf\u00E9");
    editor.select_all();
    editor.change_case(true);
    EXPECT_EQ(edited.text.contents(), L"CAF\u00C9 \u03A9");
}
