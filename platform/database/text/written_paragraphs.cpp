/*
 * Keeps a text broken into lines and placed while it is edited, and redoes as little as it can.
 * update() reads the paragraphs, and takeChanged() keeps the blocks that are equal at both ends
 * and tries to save lines of the others. place() then finds where all lines start and lists
 * letters and columns from that. Lines hold places relative to their own start, so a kept line can
 * move without being laid out again. Drawing and the lists rely on the last update().
 */
#include "database/text/written_paragraphs.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <utility>

namespace zr
{

namespace
{
std::size_t lettersIn(const ParagraphPiece& piece)
{
    // Tabs and other pieces that are no letters count as one, as they do in the places of a line.
    return piece.kind == ParagraphPiece::Letters ? piece.letters.size() : 1;
}

// From the begin, or from the end when the view turns them round.
template <class View> std::size_t sameLetters(const Paragraph& a, const Paragraph& b, const View& view)
{
    std::size_t count = 0;
    const auto [first, second] = std::ranges::mismatch(view(a.pieces), view(b.pieces));
    for (auto piece = std::ranges::begin(view(a.pieces)); piece != first; ++piece)
        count += lettersIn(*piece);
    // Inside the first pieces that differ, letters still count if both have the same look: "abcX"
    // and "abcY" share 3 from the begin. A different look makes the whole piece differ.
    if (first == std::ranges::end(view(a.pieces)) || second == std::ranges::end(view(b.pieces)) ||
        first->kind != ParagraphPiece::Letters || second->kind != ParagraphPiece::Letters ||
        !(first->look == second->look))
        return count;
    const auto letters = view(first->letters);
    return count + static_cast<std::size_t>(std::ranges::mismatch(letters, view(second->letters)).in1 -
                                            std::ranges::begin(letters));
}

// Its lines are those of the whole, but for the last ones.
Paragraph slice(const Paragraph& all, std::size_t from, std::size_t to)
{
    Paragraph part;
    static_cast<ParagraphForm&>(part) = all;
    part.end = all.end;
    // A part from the middle begins with a line that is not the first of its paragraph.
    if (from > 0)
        part.firstIndent = 0;
    std::size_t at = 0;
    for (const ParagraphPiece& piece : all.pieces) {
        // Of "Hello", a tab and "world", the slice from 3 to 8 has "lo", the tab and "wo".
        const std::size_t count = lettersIn(piece), low = std::max(from, at), high = std::min(to, at + count);
        if (low < high)
            part.pieces.push_back({piece.kind, piece.look,
                                   piece.kind == ParagraphPiece::Letters
                                       ? piece.letters.substr(low - at, high - low)
                                       : piece.letters,
                                   piece.lower, piece.divider});
        at += count;
    }
    return part;
}
} // namespace

void WrittenParagraphs::update(PlacedParagraphs paragraphs)
{
    // Old lines were broken for the old frame, so none can stay. This comparison has to come
    // before m_text is replaced.
    if (!(paragraphs.frame == m_text.frame))
        m_blocks.clear();
    m_text = std::move(paragraphs);
    takeChanged(readParagraphs(m_text.contents, m_text.look, m_text.drawing));
    place();
}

void WrittenParagraphs::takeChanged(std::vector<Paragraph> paragraphs)
{
    const std::size_t shorter = std::min(m_blocks.size(), paragraphs.size());
    std::size_t head = 0, tail = 0;
    while (head < shorter && m_blocks[head]->paragraph == paragraphs[head])
        ++head;
    // Head and tail must not overlap: when one of two equal paragraphs is removed, the head takes
    // the one that is left and the tail stays 0.
    while (tail < shorter - head &&
           m_blocks[m_blocks.size() - 1 - tail]->paragraph == paragraphs[paragraphs.size() - 1 - tail])
        ++tail;
    const bool isSameCount = m_blocks.size() == paragraphs.size();
    const bool isOne = isSameCount && head + tail + 1 == paragraphs.size();
    std::vector<std::unique_ptr<Block>> changed;
    for (std::size_t i = head; i < paragraphs.size() - tail; ++i) {
        // Blocks are held by pointer because their lines point to the paragraph inside them, whose
        // address must not change when the list does.
        changed.push_back(std::make_unique<Block>());
        Block& block = *changed.back();
        block.paragraph = std::move(paragraphs[i]);
        // An old block belongs to a new one by its index, which needs equal counts. A try that
        // fails leaves the old lines untouched, so the second can follow the first.
        if (!(isOne && keepLines(block, *m_blocks[i])) &&
            !(isSameCount && keepBehindMark(block, *m_blocks[i])))
            block.lines = linesOf(block.paragraph);
    }
    const auto first = m_blocks.begin() + static_cast<std::ptrdiff_t>(head);
    const auto at = m_blocks.erase(first, m_blocks.end() - static_cast<std::ptrdiff_t>(tail));
    m_blocks.insert(at, std::make_move_iterator(changed.begin()), std::make_move_iterator(changed.end()));
}

std::vector<WrittenParagraphs::PlacedLine> WrittenParagraphs::linesOf(const Paragraph& paragraph) const
{
    std::vector<PlacedLine> lines;
    for (Line& line : brokenLines(paragraph, m_text.frame))
        lines.emplace_back().line = std::move(line);
    for (PlacedLine& line : lines)
        place(line);
    return lines;
}

// Lines are broken anew from the one before the change until one begins where an old one did. False: none
// stays.
bool WrittenParagraphs::keepLines(Block& block, Block& before) const
{
    constexpr std::size_t ahead = 4; // lines that are broken at a time
    if (!(static_cast<const ParagraphForm&>(block.paragraph) == before.paragraph) ||
        before.lines.size() <= ahead)
        return false;
    std::vector<std::size_t> starts{0}; // of the old lines, and the end
    for (const PlacedLine& line : before.lines)
        starts.push_back(starts.back() + line.letters());
    std::size_t all = 0;
    for (const ParagraphPiece& piece : block.paragraph.pieces)
        all += lettersIn(piece);
    const std::size_t old = starts.back(), shorter = std::min(old, all);
    const std::size_t head =
        std::min(sameLetters(before.paragraph, block.paragraph, std::views::all), shorter);
    const std::size_t tail =
        std::min(sameLetters(before.paragraph, block.paragraph, std::views::reverse), shorter - head);
    const auto lineAt = [&](std::size_t letter) {
        return static_cast<std::size_t>(std::ranges::upper_bound(starts, letter) - starts.begin()) - 1;
    };
    // One line earlier than the change, because a word that became shorter may now fit there.
    const std::size_t changed = std::min(lineAt(head), before.lines.size() - 1),
                      first = changed ? changed - 1 : 0;
    // If no line meets an old start, the range doubles, until it reaches the end of the paragraph
    // and the loop has to finish.
    for (std::size_t last = lineAt(old - tail) + ahead;; last += last - first) {
        const bool isRest = last >= before.lines.size();
        // Behind the change, positions shift by the difference in length. With 10 lines of 10
        // letters and one letter inserted at 35, first is 2 and last is 7, so letters 20 to 71 are
        // broken.
        const Paragraph part = slice(block.paragraph, starts[first], isRest ? all : starts[last] + all - old);
        std::vector<PlacedLine> lines = linesOf(part);
        std::size_t start = starts[first], kept = before.lines.size(), count = 0;
        // A new line has to begin in the unchanged tail and where an old line began. In that
        // example, a line at 41 meets the old start 40, and the old lines from number 4 on are
        // kept. The last entry of starts is the end and no line, so it does not count.
        for (; count < lines.size(); start += lines[count++].letters())
            if (count > 0 && start >= all - tail) {
                const auto same = std::ranges::lower_bound(starts, start + old - all);
                if (same != starts.end() && *same == start + old - all && same + 1 != starts.end()) {
                    kept = static_cast<std::size_t>(same - starts.begin());
                    break;
                }
            }
        if (kept == before.lines.size() && !isRest)
            continue;
        const auto move = [&](auto from, auto to) {
            block.lines.insert(block.lines.end(), std::make_move_iterator(from), std::make_move_iterator(to));
        };
        move(before.lines.begin(), before.lines.begin() + static_cast<std::ptrdiff_t>(first));
        move(lines.begin(), lines.begin() + static_cast<std::ptrdiff_t>(count));
        move(before.lines.begin() + static_cast<std::ptrdiff_t>(kept), before.lines.end());
        // The new lines still point to the slice, which is gone after this, and the old ones to
        // the old block.
        for (PlacedLine& line : block.lines)
            line.line.paragraph = &block.paragraph;
        return true;
    }
}

// Items of a list get other numbers whenever one comes or goes before them. All that stands behind the tab
// stays. False: it moves.
bool WrittenParagraphs::keepBehindMark(Block& block, Block& before) const
{
    const std::vector<ParagraphPiece>&now = block.paragraph.pieces, &old = before.paragraph.pieces;
    if (now.size() != old.size() || now.size() < 2 || now[1].kind != ParagraphPiece::Tab ||
        now[0].kind != ParagraphPiece::Letters || !std::equal(now.begin() + 1, now.end(), old.begin() + 1) ||
        !(static_cast<const ParagraphForm&>(block.paragraph) == before.paragraph) || dependsOnColumn(block))
        return false;
    const std::size_t length = lettersIn(now[0]) + 1, oldLength = lettersIn(old[0]) + 1; // with the tab
    PlacedLine begin = std::move(linesOf(slice(block.paragraph, 0, length)).front());
    PlacedLine& line = before.lines.front();
    std::vector<LetterPlace>&places = line.layout.places, &newPlaces = begin.layout.places;
    // Another height would move the lines below.
    const auto isAsHigh = [&] {
        return line.line.low == begin.line.low && line.line.high == begin.line.high;
    };
    if (places.size() < oldLength || newPlaces.size() < length || line.layout.letters.empty() ||
        line.layout.letters.front().text != old[0].letters || begin.layout.letters.size() != 1 || !isAsHigh())
        return false;
    const auto endOf = [](const LetterPlace& tab) { return tab.start.x + tab.width; };
    constexpr double near = 1e-9;
    // The tab has to end at the same place, or everything behind it would shift. "9." may become
    // "10." as long as both reach the same stop.
    if (std::fabs(endOf(places[oldLength - 1]) - endOf(newPlaces[length - 1])) > near * m_text.frame.height)
        return false;
    line.layout.letters.front() = std::move(begin.layout.letters.front());
    // From "9." to "10." three places go and four come, the tab included.
    places.erase(places.begin(), places.begin() + static_cast<std::ptrdiff_t>(oldLength));
    places.insert(places.begin(), newPlaces.begin(), newPlaces.begin() + static_cast<std::ptrdiff_t>(length));
    block.lines = std::move(before.lines);
    for (PlacedLine& each : block.lines)
        each.line.paragraph = &block.paragraph;
    return true;
}

void WrittenParagraphs::findStarts()
{
    std::vector<const Line*> lines;
    for (const auto& block : m_blocks)
        for (const PlacedLine& line : block->lines)
            lines.push_back(&line.line);
    m_flow = LineFlow(lines, m_text.frame);
    m_area = TextArea(m_flow, m_text.frame);
}

void WrittenParagraphs::place()
{
    findStarts();
    m_letters.origin = m_text.origin;
    m_letters.x = m_text.x;
    m_letters.y = m_text.y();
    m_letters.places.clear();
    std::size_t number = 0;
    for (const auto& block : m_blocks) {
        // takeChanged() lays out lines before findStarts() knows the new column, so centred or
        // right-aligned ones may have used an old width. Starts are numbered over all blocks, so
        // the new lines have to be as many as the old.
        if (block->lines.front().column != m_area.column && dependsOnColumn(*block))
            block->lines = linesOf(block->paragraph);
        for (PlacedLine& line : block->lines) {
            line.start = m_area.corner + m_flow.starts[number];
            // A copy is moved; the line keeps its relative places for the next update.
            for (LetterPlace letter : line.layout.places) {
                letter.start += line.start;
                letter.line = number;
                m_letters.places.push_back(letter);
            }
            ++number;
        }
    }
    listColumns();
}

void WrittenParagraphs::listColumns()
{
    m_columns.clear();
    const std::vector<LetterPlace>& places = m_letters.places;
    auto from = places.begin();
    for (std::size_t i = 0; i < m_flow.columns.size(); ++i) {
        const std::size_t next = i + 1 < m_flow.columns.size() ? m_flow.columns[i + 1] : m_flow.starts.size();
        // Places are in the order of their lines, so each search can begin where the last column
        // ended.
        const auto to = std::partition_point(from, places.end(),
                                             [&](const LetterPlace& place) { return place.line < next; });
        const double left = m_area.corner.x + m_flow.starts[next - 1].x;
        m_columns.push_back({static_cast<std::size_t>(from - places.begin()),
                             static_cast<std::size_t>(to - places.begin()), left, left + m_area.column,
                             m_area.corner.y, m_area.corner.y + m_flow.starts[next - 1].y});
        from = to;
    }
}

bool WrittenParagraphs::dependsOnColumn(const Block& block) const
{
    // Attachments 1, 4 and 7 are the left ones; 5 gives a remainder of 1 and is not.
    const bool isLeft = (m_text.frame.attachment - 1) % 3 == 0;
    return !isLeft || (block.paragraph.alignment != Paragraph::ByAttachment &&
                       block.paragraph.alignment != Paragraph::Left);
}

void WrittenParagraphs::place(PlacedLine& line) const
{
    // Without a width of its own, the frame takes the column that findStarts() found last.
    line.column = m_text.frame.width > 0 ? m_text.frame.width : m_area.column;
    const double width = line.line.width; // as long as no wide blanks fill the column
    placeLine(line.layout, line.line, 0, {}, line.column, m_text.frame, ParagraphLayout::Wants::Places);
    line.line.width = width;
    // The layout now has what is needed, and the parts are dropped; another placing has to break
    // the paragraph again.
    line.line.parts = {};
}

std::vector<ParagraphForm> WrittenParagraphs::forms() const
{
    std::vector<ParagraphForm> all;
    for (const auto& block : m_blocks)
        all.push_back(block->paragraph);
    return all;
}

std::vector<double> WrittenParagraphs::leftIndents() const
{
    std::vector<double> all;
    for (const auto& block : m_blocks)
        all.push_back(block->paragraph.leftIndent);
    return all;
}

void WrittenParagraphs::draw(ZrGiWorldDraw& draw, double low, double high) const
{
    // The start of a line alone decides whether it is in range. A true result from drawing ends it
    // for all further lines.
    for (const auto& block : m_blocks)
        for (const PlacedLine& line : block->lines)
            if (line.start.y <= high && line.start.y >= low && m_text.draw(draw, line.layout, line.start))
                return;
}

} // namespace zr
