// Lists within a text that is edited: their marks are letters, and count on by themselves.
#include <algorithm>
#include <utility>

#include "database/text/one_step.h"
#include "database/text/written_paragraphs.h"

using zr::ListKind;
using zr::ListMark;

namespace
{
// In letters, without the tab: a tab may stand at most 8 places behind the beginning of the
// paragraph.
constexpr int longestMark = 8;
constexpr double hang = 3; // of the lines behind a mark, in heights of the text

// Moves the left indent and the first line by opposite amounts, so their sum stays: 0 and 0 become
// 3 and -3. The mark thus keeps its place, and a tab stop at the new left indent puts the first
// letters above those of the following lines.
void hangLines(zr::ParagraphForm& form, bool hangs)
{
    // A paragraph that already has the wanted form is left alone, so repeated calls don't push it
    // further in.
    if (hangs == (form.firstIndent <= -hang))
        return;
    std::erase(form.tabs, zr::TabStop{form.leftIndent});
    form.leftIndent += hangs ? hang : -hang;
    form.firstIndent += hangs ? -hang : hang;
    // Inserted in order, as the search by place relies on sorted tabs.
    if (hangs)
        form.tabs.insert(std::ranges::lower_bound(form.tabs, form.leftIndent, {}, &zr::TabStop::place),
                         {form.leftIndent});
}
} // namespace

struct TextEditor::ListItem { // or a paragraph without a mark
    int start, length;        // of the mark, with its tab
    ListMark mark;
    double indent;
    int before; // the item of the same list; below 0: it is the first one
};

struct TextEditor::MarkChange {
    int start, length; // of the old mark
    ZrString mark;     // with its tab
};

// A place just before a break still belongs to the paragraph which that break ends.
int TextEditor::beginningOfParagraph(int place) const
{
    while (place > 0 && letterAt(place - 1) != L'\n')
        --place;
    return place;
}

bool TextEditor::endsParagraphIn(int from, int to) const
{
    return std::any_of(m_units.begin() + from, m_units.begin() + to,
                       [](const zr::TextUnit& unit) { return unit.letter == L'\n'; });
}

// Counts the tab too, so a mark of two letters gives 3. The answer is 0 without lists, without a
// tab soon enough, or when the letters before it are no mark.
int TextEditor::lengthOfMark(int paragraph) const
{
    std::wstring mark;
    for (int at = paragraph; m_hasLists && at < length() && at - paragraph <= longestMark; ++at) {
        if (letterAt(at) == L'\t')
            return zr::readListMark(mark).isThere() ? at + 1 - paragraph : 0;
        mark += letterAt(at);
    }
    return 0;
}

// An item deeper inside doesn't end the list round it; a paragraph without a mark does.
std::vector<TextEditor::ListItem> TextEditor::listItems() const
{
    letters();
    const std::vector<double> indents = m_paragraphs->leftIndents();
    std::vector<ListItem> items;
    items.reserve(indents.size());
    // The latest item of each list still open, the deepest last. Marked paragraphs with indents 0,
    // 3, 3, 0 get -1, -1, 1, 0 as their items before: the second 3 follows the first, and the last
    // 0 closes the inner list and goes on from the first item.
    std::vector<int> open;
    int start = 0;
    for (const double indent : indents) {
        const int length = lengthOfMark(start);
        std::wstring mark;
        for (int at = start; at < start + length - 1; ++at)
            mark += letterAt(at);
        ListItem item{start, length, zr::readListMark(mark), indent, -1};
        if (!length)
            open.clear();
        while (!open.empty() && items[static_cast<std::size_t>(open.back())].indent > item.indent)
            open.pop_back();
        if (!open.empty() && items[static_cast<std::size_t>(open.back())].indent == item.indent) {
            item.before = open.back();
            open.pop_back();
        }
        if (length)
            open.push_back(static_cast<int>(items.size()));
        // Paragraphs without a mark get an item as well, so the index of an item is the number of
        // its paragraph.
        items.push_back(std::move(item));
        const auto end = std::find_if(m_units.begin() + std::min(start, this->length()), m_units.end(),
                                      [](const zr::TextUnit& unit) { return unit.letter == L'\n'; });
        // One further than the break. Behind the last paragraph this lies beyond the end, hence
        // the limit in the search above.
        start = static_cast<int>(end - m_units.begin()) + 1;
    }
    return items;
}

// Writes the contents anew in one pass. The changes must be in the order of the text and must not
// overlap, and all their places count in the text as it is before the first of them.
void TextEditor::changeMarks(const std::vector<MarkChange>& changes)
{
    if (changes.empty())
        return;
    std::wstring all;
    std::size_t at = 0;
    int caret = m_now.caret, anchor = m_now.anchor;
    for (const MarkChange& each : changes) {
        // A paragraph without a mark has no unit to replace, so the new mark goes to an insertion
        // place.
        const std::size_t from =
            each.length ? m_units[static_cast<std::size_t>(each.start)].from : insertionPlace(each.start);
        all.append(m_now.contents.begin() + at, m_now.contents.begin() + from);
        all += asCodes(each.mark).c_str();
        at = from;
        for (int place = each.start; place < each.start + each.length; ++place) { // codes between them stay
            const zr::TextUnit& unit = m_units[static_cast<std::size_t>(place)];
            all.append(m_now.contents.begin() + at, m_now.contents.begin() + unit.from);
            at = unit.to;
        }
        const int growth = static_cast<int>(each.mark.size()) - each.length;
        // Compares with the old places, so the growth of several marks adds up. A caret within a
        // mark goes behind the new one: with a mark at 10 of length 3 that becomes 4, a caret at
        // 11 moves by 2 + 1 to 14.
        for (const auto& [place, moved] : {std::pair(m_now.caret, &caret), {m_now.anchor, &anchor}})
            if (place >= each.start + each.length)
                *moved += growth;
            else if (place > each.start)
                *moved += each.start + each.length - place + growth;
    }
    all.append(m_now.contents.begin() + at, m_now.contents.end());
    change(std::move(all), caret, Step::New);
    select(anchor, caret);
}

// Those behind a change that counted on before count on from what stands before them now.
void TextEditor::renumber(const std::vector<ListItem>& before, std::size_t paragraphsBehind)
{
    std::vector<ListItem> items = listItems();
    const std::size_t behind = std::min({paragraphsBehind, items.size(), before.size()});
    std::vector<MarkChange> changes;
    for (std::size_t i = items.size() - behind; i < items.size(); ++i) {
        ListItem& item = items[i];
        // Both lists are matched from their ends, since the change may have added or removed
        // paragraphs further up: with 5 items now and 4 before, the last ones are 4 and 3.
        const ListItem* was = &before[before.size() - (items.size() - i)];
        const bool joins = was->before < 0 && item.before >= 0; // what stood between them is gone
        // An item that began its list, or whose number didn't follow from the one before, keeps
        // its mark unless it has joined a list.
        if (!item.length ||
            (!joins &&
             (was->before < 0 || !was->mark.continues(before[static_cast<std::size_t>(was->before)].mark))))
            continue;
        // Goes back to the first item of the old list, whose mark is the one to begin with if
        // nothing stands before the item now. When 1 is deleted from 1, 2, 3, the 2 becomes 1.
        while (was->before >= 0)
            was = &before[static_cast<std::size_t>(was->before)];
        const ListMark wanted =
            item.before >= 0 ? items[static_cast<std::size_t>(item.before)].mark.next() : was->mark;
        if (wanted == item.mark || wanted.kind != item.mark.kind)
            continue;
        changes.push_back({item.start, item.length, wanted.text() + L"\t"});
        // The next item counts on from this one, so it must see the new mark although the text is
        // changed only after the loop.
        item.mark = wanted;
    }
    changeMarks(changes);
}

void TextEditor::renumberAfter(const std::function<void()>& change, int from, int to)
{
    const std::vector<ListItem> before = listItems();
    // If the change begins within a paragraph, the paragraph at its end is joined to that one and
    // isn't counted as lying behind. If it begins at a paragraph's start, one that starts right at
    // its end stays whole and counts.
    const bool joins = beginningOfParagraph(from) != from;
    const auto behind = std::ranges::count_if(
        before, [&](const ListItem& item) { return joins ? item.start > to : item.start >= to; });
    const bool hasLists = std::ranges::any_of(before, [](const ListItem& item) { return item.length > 0; });
    // Must stand before the change, so that the change and the renumbering both fall within its
    // scope.
    const OneStep step(*this);
    change();
    if (hasLists)
        renumber(before, static_cast<std::size_t>(behind));
}

void TextEditor::hangAtMarks(bool hangs)
{
    changeParagraphs([hangs](zr::ParagraphForm& form) { hangLines(form, hangs); });
}

ListKind TextEditor::numbering_type() const
{
    return m_paragraphs ? listItems()[static_cast<std::size_t>(paragraphAt(firstSelected()))].mark.kind
                        : ListKind::None;
}

bool TextEditor::isNumberingMixed() const
{
    const std::vector<ListItem> items = m_paragraphs ? listItems() : std::vector<ListItem>();
    const auto last = static_cast<std::size_t>(paragraphAt(lastSelected()));
    // Neighbours are compared, which is enough to find any difference. One paragraph alone is
    // never mixed.
    for (auto i = static_cast<std::size_t>(paragraphAt(firstSelected())); !items.empty() && i < last; ++i)
        if (items[i].mark.kind != items[i + 1].mark.kind)
            return true;
    return false;
}

bool TextEditor::set_numbering_type(ListKind kind)
{
    if (!m_hasParagraphs)
        return false;
    const std::vector<ListItem> items = listItems();
    const auto first = static_cast<std::size_t>(paragraphAt(firstSelected())),
               last = static_cast<std::size_t>(paragraphAt(lastSelected()));
    // Goes on from the paragraph above when that has the same kind of mark; otherwise the list
    // begins anew.
    ListMark mark = first > 0 && kind != ListKind::None && items[first - 1].mark.kind == kind
                        ? items[first - 1].mark.next()
                        : zr::firstMark(kind);
    std::vector<MarkChange> changes;
    for (std::size_t i = first; i <= last; ++i, mark = mark.next())
        changes.push_back(
            {items[i].start, items[i].length, mark.isThere() ? mark.text() + L"\t" : ZrString()});
    const OneStep step(*this);
    changeMarks(changes);
    hangAtMarks(mark.isThere());
    // New marks add no paragraphs, so the old items still tell how many lie behind: of 5, with the
    // last changed one at 2, there are 2.
    renumber(items, items.size() - 1 - last);
    return true;
}

bool TextEditor::set_numbering_restart(bool restarts)
{
    if (!m_hasParagraphs)
        return false;
    const std::vector<ListItem> items = listItems();
    const auto at = static_cast<std::size_t>(paragraphAt(firstSelected()));
    ListMark mark = items[at].mark;
    mark.number = 1;
    // Looks upwards for the nearest item of the same kind and indent, also past paragraphs without
    // a mark. If there is none, the number stays 1.
    for (std::size_t i = at; !restarts && i-- > 0;)
        if (items[i].mark.kind == mark.kind && items[i].indent == items[at].indent) {
            mark.number = items[i].mark.next().number;
            break;
        }
    // Answers false without a step when there is no mark or its number is already the wanted one.
    if (!mark.isThere() || mark == items[at].mark)
        return false;
    const OneStep step(*this);
    changeMarks({{items[at].start, items[at].length, mark.text() + L"\t"}});
    renumber(items, items.size() - 1 - at);
    return true;
}

bool TextEditor::new_paragraph()
{
    const int start = m_hasParagraphs ? beginningOfParagraph(firstSelected()) : 0;
    const int length = m_hasParagraphs ? lengthOfMark(start) : 0;
    // At the beginning of an item or within its mark, a plain break is enough: the mark, or what
    // is left of it, moves down with the letters.
    if (!length || firstSelected() < start + length)
        return new_char(L'\n');
    const int behind = start + length;
    // In an item without letters, a new paragraph ends the list instead of adding another empty
    // item. The end of the text is tested first, as there is no letter to read there.
    if (!hasSelection() && (behind == this->length() || letterAt(behind) == L'\n'))
        return removeListMark();
    return insert_string(
        L"\n" + listItems()[static_cast<std::size_t>(paragraphAt(start))].mark.next().text() + L"\t");
}

bool TextEditor::removeListMark()
{
    const int start = m_hasParagraphs && !hasSelection() ? beginningOfParagraph(caret()) : caret();
    // Works only with the caret right behind the mark. With a selection, start equals the caret
    // and the first comparison fails.
    return start < caret() && caret() == start + lengthOfMark(start) && set_numbering_type(ListKind::None);
}

bool TextEditor::beginTypedList()
{
    // Expects the caret behind the blank just typed: the letter before it isn't checked, and
    // becomes the tab of the mark.
    const int start = m_hasParagraphs ? beginningOfParagraph(caret()) : caret(), blank = caret() - 1;
    // A paragraph whose first line already hangs is left as it is, and longer marks are refused
    // because lengthOfMark wouldn't find them again.
    if (blank <= start || blank - start > longestMark || paragraph().firstIndent < 0)
        return false;
    std::wstring mark;
    for (int at = start; at < blank; ++at)
        mark += letterAt(at);
    if (!zr::readListMark(mark).isThere())
        return false;
    const OneStep step(*this);
    changeMarks({{start, blank + 1 - start, mark + L"\t"}});
    hangAtMarks(true);
    return true;
}

bool TextEditor::takeBackTypedList()
{
    const int start = m_hasParagraphs ? beginningOfParagraph(firstSelected()) : 0;
    const int length = m_hasParagraphs ? lengthOfMark(start) : 0;
    if (!length)
        return false;
    const OneStep step(*this);
    // The reverse of beginTypedList: the letters of the mark stay, its tab becomes a blank again,
    // and the lines no longer hang.
    changeMarks({{start, length, lettersBetween(start, start + length - 1) + L" "}});
    hangAtMarks(false);
    return true;
}
