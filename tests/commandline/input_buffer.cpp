/*
 * Puts a line of text, with its caret and selection anchor, through edits and moves, then compares
 * the text, the caret and the notifications. A small subclass overrides the notification hooks and
 * appends a letter for each call, so a missing, doubled or misplaced notification shows up as a
 * different string. Tables of cases hold the start, the action and the expected end.
 */
#include "commandline/ZrInputBuffer.h"

namespace
{

// Writes down what it is told: c content, p position, s selection.
class Line : public ZrInputBuffer
{
public:
    // A negative anchor puts both ends at the caret, which means no selection. The internal
    // setters notify nobody, so told is still empty when a test begins its edit.
    explicit Line(const wchar_t* text, int caret, int anchor = -1)
    {
        setBufferInternal(text);
        setPositionInternal(caret);
        setSelectPositionInternal(anchor < 0 ? caret : anchor);
    }

    std::string told;

protected:
    void notifyContentChanged() override { told += 'c'; }
    void notifyPositionChanged() override { told += 'p'; }
    void notifySelectionChanged() override { told += 's'; }
    void notifyAccept(bool) override { told += 'a'; }
    void notifyCancel() override { told += 'x'; }
};

TEST(InputBuffer, EditsAndTellsEachChangeOnce)
{
    // The returned function keeps the pointer, not the text, which is enough for literals.
    const auto insert = [](const wchar_t* text, bool insertMode) {
        return [=](Line& line) { line.insert(text, insertMode); };
    };
    // A selection counts as one step of deleting: in "abcdef" with caret 4 and anchor 2,
    // backspace(2) first removes "cd" and then "b", leaving "aef" with the caret at 1. Overwriting
    // with equal letters moves the caret without a content change.
    const struct {
        const char* what;
        Line line;
        std::function<void(Line&)> edit;
        const wchar_t* text;
        int caret;
        // The order counts too: accepting gives "acps", so the listener hears of it before the
        // line is emptied.
        const char* told;
    } cases[] = {
        {"insert in the middle", Line(L"LNE", 1), insert(L"I", true), L"LINE", 2, "cp"},
        {"insert over a selection", Line(L"abcd", 1, 3), insert(L"X", true), L"aXd", 2, "cps"},
        {"overwrite beyond the end", Line(L"abcd", 2), insert(L"VWXYZ", false), L"abVWXYZ", 7, "cp"},
        {"overwrite with the same", Line(L"abcd", 1), insert(L"bc", false), L"abcd", 3, "p"},
        {"backspace more than there is", Line(L"abcd", 2), [](Line& l) { l.backspace(3); }, L"cd", 0, "cp"},
        {"backspace takes the selection first", Line(L"abcdef", 4, 2), [](Line& l) { l.backspace(2); },
         L"aef", 1, "cps"},
        {"delete forwards", Line(L"abcd", 1), [](Line& l) { l.del(2); }, L"ad", 1, "c"},
        {"delete a selection at the end", Line(L"abcd", 4, 2), [](Line& l) { l.del(1); }, L"ab", 2, "cps"},
        {"delete at the end", Line(L"ab", 2), [](Line& l) { l.del(1); }, L"ab", 2, ""},
        {"a shorter text", Line(L"abcd", 4), [](Line& l) { l.setText(L"ab"); }, L"ab", 2, "cps"},
        {"the same text", Line(L"ab", 1), [](Line& l) { l.setText(L"ab"); }, L"ab", 1, ""},
        {"accept", Line(L"ab", 2), [](Line& l) { l.accept(false); }, L"", 0, "acps"},
    };
    for (const auto& test : cases) {
        // The cases are const, so each edit works on a fresh line with the same text, caret and
        // anchor.
        Line line(test.line.text(), test.line.position(), test.line.selectPosition());
        test.edit(line);
        EXPECT_EQ(line.text(), test.text) << test.what;
        EXPECT_EQ(line.position(), test.caret) << test.what;
        EXPECT_EQ(line.told, test.told) << test.what;
    }
}

TEST(InputBuffer, MovesByWords)
{
    // In "ab cd" the stops are 0, 3 and 5: the starts of the words and the end of the text. From
    // 4, one word back is 3, the start of the word the caret is in.
    const struct {
        int from, words, to;
    } cases[] = {{3, -1, 0}, {4, -1, 3}, {5, -1, 3}, {0, 1, 3}, {2, 1, 3}, {3, 1, 5}, {0, 2, 5}, {5, -2, 0}};
    for (const auto& test : cases) {
        Line line(L"ab cd", test.from);
        line.moveWord(test.words);
        EXPECT_EQ(line.position(), test.to) << "from " << test.from << " by " << test.words;
    }
}

TEST(InputBuffer, SelectsWithShiftAndByKeyMessage)
{
    Line line(L"one two", 5);
    // With both ends open, the word around caret 5 is taken.
    line.setSelection(ZrInputBuffer::kOpenEnd, ZrInputBuffer::kOpenEnd);
    EXPECT_EQ(line.selection(), L"two");
    line.setSelection(0, ZrInputBuffer::kOpenEnd);
    EXPECT_EQ(line.selection(), L"one two");
    line.setPosition(3);
    EXPECT_FALSE(line.hasSelection());
    // While selecting is on, a move leaves the anchor where it was, here at 3, and takes just the
    // caret along. Without it, setPosition above dropped the selection.
    line.setSelecting(true);
    line.moveEnd();
    EXPECT_EQ(line.selection(), L" two");
    EXPECT_EQ(line.beforeSelection(), L"one");
}

} // namespace
