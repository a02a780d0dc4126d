// What holds for all of a text that is edited: its size, where it is attached, and the columns that it runs
// through.
#include <algorithm>
#include <cmath>

#include "database/text/written_paragraphs.h"
#include "database/text_editing.h"
#include "database/ZrDbMText.h"

// The text has no say in isAnnotative here; change() takes it from the sheet that it is given.
TextEditor::Sheet::Sheet(const ZrDbMText& text)
    : width(text.width()), height(text.textHeight()), spacing(text.lineSpacingFactor()),
      attachment(text.attachment()), style(text.textStyle()), layer(text.layerId()), mask(text.mask()),
      columns(text.columns()), columnHeight(text.height())
{
}

void TextEditor::Sheet::applyTo(ZrDbMText& text) const
{
    text.setWidth(width);
    text.setTextHeight(height);
    text.setLineSpacingFactor(spacing);
    text.setAttachment(static_cast<ZrDbMText::AttachmentPoint>(attachment));
    text.setTextStyle(style);
    // A sheet without a layer leaves the text on the one that it has.
    if (!layer.isNull())
        text.setLayer(layer);
    text.setMask(mask);
    text.setColumns(columns);
    text.setHeight(columnHeight);
}

// What the text refuses stays as it was.
bool TextEditor::change(const Sheet& sheet)
{
    // Starts from the present sheet, so an entity that is no ZrDbMText keeps all of it but
    // isAnnotative.
    Sheet taken = m_now.sheet;
    if (ZrDbMText* const text = ZrDbMText::cast(&m_entity)) {
        sheet.applyTo(*text);
        // Reading the text back, instead of trusting the wanted sheet, keeps m_now.sheet equal to
        // what the text accepted.
        taken = Sheet(*text);
    }
    taken.isAnnotative = sheet.isAnnotative; // of a single line, too
    // This comes before keepStep(), so a change that was refused or changes nothing leaves no step
    // behind and doesn't clear m_after.
    if (taken == m_now.sheet)
        return false;
    keepStep();
    m_isTyping = false;
    m_after.clear();
    m_now.sheet = taken;
    show();
    return true;
}

// A text that grows into further columns keeps the height that it has.
bool TextEditor::setColumns(const TextColumns& columns)
{
    if (!columns.isPossible())
        return false;
    Sheet sheet = m_now.sheet;
    sheet.columns = columns;
    // Measured before the change, while the text still stands in its old columns.
    const Column all = extent();
    // Dynamic columns need a height at which the text goes on in the next one. Without one, the
    // present height of the text is taken. Going from one kind to another that isn't Dynamic
    // clears the height, while a change within the same kind keeps it.
    if (columns.kind == TextColumns::Dynamic && sheet.columnHeight <= 0)
        sheet.columnHeight = all.top - all.bottom;
    else if (columns.kind != TextColumns::Dynamic && m_now.sheet.columns.kind != columns.kind)
        sheet.columnHeight = 0;
    return change(sheet);
}

bool TextEditor::breakColumn()
{
    return m_now.sheet.columns.kind != TextColumns::None && insert_mtext(L"\\N");
}

std::vector<TextEditor::Range> TextEditor::rangesOfColumns() const
{
    // letters() is called before m_paragraphs is looked at, as in longestLine().
    const auto count = static_cast<int>(letters().places.size());
    std::vector<Range> ranges;
    if (m_paragraphs)
        for (const auto& column : m_paragraphs->columns())
            ranges.push_back({std::min(static_cast<int>(column.from), count),
                              std::min(static_cast<int>(column.to), count)});
    // There is at least one range, so back() below and the lookups in nearestColumn() and
    // columnOf() have something to take.
    if (ranges.empty())
        ranges.push_back({0, 0});
    ranges.back().to = count; // measures of dimensions have fewer places than letters
    return ranges;
}

TextEditor::Range TextEditor::nearestColumn(double x) const
{
    const std::vector<Range> ranges = rangesOfColumns();
    std::size_t best = 0;
    if (m_paragraphs)
        for (std::size_t i = 1; i < ranges.size(); ++i)
            if (const auto& all = m_paragraphs->columns(); x > (all[i - 1].right + all[i].left) / 2)
                best = i;
    return ranges[best];
}

std::vector<TextEditor::Column> TextEditor::columns() const
{
    const auto& places = letters().places;
    if (!m_paragraphs) { // a line, or letters below one another
        // Each side starts at its far extreme, so the first letter sets all four.
        Column all{INFINITY, -INFINITY, -INFINITY, INFINITY};
        for (const zr::LetterPlace& place : places)
            all = {std::min(all.left, place.start.x), std::max(all.right, place.start.x + place.width),
                   std::max(all.top, place.start.y + place.high), std::min(all.bottom, place.start.y)};
        return {all};
    }
    std::vector<Column> all;
    for (const auto& column : m_paragraphs->columns())
        all.push_back({column.left, column.right, column.top, column.bottom});
    return all;
}

TextEditor::Column TextEditor::columnOf(int place) const
{
    const std::vector<Range> ranges = rangesOfColumns();
    // The first range that ends behind the place owns it. The place at the very end of the text
    // lies in front of no end, so it falls to the last column.
    const auto own = std::ranges::find_if(ranges, [&](Range range) { return place < range.to; });
    return columns()[own == ranges.end() ? ranges.size() - 1
                                         : static_cast<std::size_t>(own - ranges.begin())];
}

double TextEditor::longestLine() const
{
    // Called for its effect alone: m_paragraphs is read after it.
    letters();
    return m_paragraphs ? m_paragraphs->widest() : 0;
}

TextEditor::Column TextEditor::extent() const
{
    const std::vector<Column> each = columns();
    Column all = each.front();
    // The top and left of the first column stand for all; the bottom is that of the column that
    // reaches lowest.
    for (const Column& column : each)
        all.bottom = std::min(all.bottom, column.bottom);
    if (!m_paragraphs)
        return all;
    all.right = all.left + m_paragraphs->area().width; // also where columns are empty yet
    if (m_now.sheet.columns.kind != TextColumns::None)
        return all;
    const double more = std::max(m_paragraphs->widest() - (all.right - all.left), 0.0);
    // Attachments count from 1 in rows of three, so side is 0 for left, 1 for middle and 2 for
    // right. A line that is 4 too wide then adds 4 on the right, 2 on both sides, or 4 on the
    // left.
    const int side = (m_now.sheet.attachment - 1) % 3;
    all.left -= more * side / 2;
    all.right += more * (2 - side) / 2;
    return all;
}
