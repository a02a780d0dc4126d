/*
 * Turns a table into the pieces that are drawn: solids behind cells, paragraphs, block references
 * and lines. Sizes of rows and columns are summed into a grid in the plane of the table, and the
 * look of a cell is put together from the style and its own settings. Both give the places of its
 * contents, on which drawing, picking a content by a point and measuring text all rely. Pieces go
 * to callbacks one by one, lines last. Row fitting uses the same measurements, collects new
 * heights in a copy and stores them in one step.
 */
#include "database/cells/table_picture.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>
#include <optional>
#include <utility>

#include "database/entity/setters.h"
#include "database/text/style_fonts.h"
#include "database/text/used_style.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbSolid.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "geometry/matrices.h"

namespace zr
{

// Grid

static std::vector<double> endsOf(const std::vector<double>& sizes)
{
    // Sizes 2 and 3 give 0, 2, 5. There is one entry more than sizes, so the last is the whole
    // length, and 0 if there are none.
    std::vector<double> ends{0};
    ends.reserve(sizes.size() + 1);
    for (const double size : sizes)
        ends.push_back(ends.back() + size);
    return ends;
}

TableGrid::TableGrid(const ZrDbTable& table)
    : origin(table.position()), x(table.direction()), normal(table.normal()),
      columns(endsOf(dataOf(&table).widths)), rows(endsOf(dataOf(&table).heights)),
      growsUp(styleLookOf(table).growsUp)
{
}

// Rows that grow downwards have negative heights: with two rows of 1, the second lies between -2
// and -1. Swapping the ends along with the sign keeps low below high in both cases.
TableGrid::Box TableGrid::boxOf(const ZrCellRange& range) const
{
    const auto at = [](const std::vector<double>& ends, int index) {
        return ends[static_cast<std::size_t>(index)];
    };
    const double first = at(rows, range.first.row), last = at(rows, range.last.row + 1);
    return {{at(columns, range.first.column), growsUp ? first : -last},
            {at(columns, range.last.column + 1), growsUp ? last : -first}};
}

// Look

ZrDbTableStyle::Row rowKindOf(const ZrDbTableStyle::Look& look, int row)
{
    // The header is row 1 below a title and row 0 without one.
    if (look.hasTitle && row == 0)
        return ZrDbTableStyle::Title;
    return look.hasHeader && row == (look.hasTitle ? 1 : 0) ? ZrDbTableStyle::Header : ZrDbTableStyle::Data;
}

// Look and grid are worked out once, here. Whoever changes heights or style afterwards needs a new
// picture.
TablePicture::TablePicture(const ZrDbTable& table)
    : m_table(table), m_data(dataOf(&table)), m_look(styleLookOf(table)), m_grid(table),
      m_usualTextStyle(standardTextStyle(drawingOf(table)))
{
}

// Starts with the look of the kind of row and lays over it what the cell sets itself. A null
// style, a height of 0 and an alignment of 0 mean that the cell leaves them open.
TablePicture::CellLook TablePicture::lookOf(ZrCell cell) const
{
    const TableRowLook& row = m_look.rows[rowKindOf(m_look, cell.row)];
    CellLook look{row.textStyle, row.textHeight, row.alignment, row.textColor, row.fill};
    if (const TableCellLook* const own = m_data.cells[m_data.indexOf(cell)].look.get()) {
        if (!own->textStyle.isNull())
            look.textStyle = own->textStyle;
        // Heights of the cell itself are kept without the scale of the table; that of the row is
        // in its size already.
        if (own->textHeight > 0)
            look.textHeight = own->textHeight * m_data.scale;
        if (own->alignment > 0)
            look.alignment = own->alignment;
        look.textColor = own->textColor.value_or(look.textColor);
        look.fill = own->fill.value_or(look.fill);
    }
    // Comes last, as neither the row nor the cell may have named a text style.
    if (look.textStyle.isNull())
        look.textStyle = m_usualTextStyle;
    return look;
}

// What the cell leaves open is that of the table.
void TablePicture::paint(ZrDbEntity& piece, const ZrCmEntityColor& color) const
{
    piece.setColor(color.isByBlock() ? m_table.color() : ZrCmColor(color));
}

// Contents

TablePicture::Place TablePicture::placeIn(const ZrCellRange& range, const CellLook& look) const
{
    // Gives the room within the margins, seen in the direction of reading, and the point where the
    // contents are attached.
    const TableGrid::Box box = m_grid.boxOf(range);
    const int turns = m_data.cells[m_data.indexOf(range.first)].quarterTurns;
    // Directions of reading after 0 to 3 quarter turns against the clock, the only values that may
    // come in. One turn makes text run upwards.
    constexpr int ways[][2] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};
    const ZrGeVector2d along(ways[turns][0], ways[turns][1]), upwards(-along.y, along.x);
    const double width = box.high.x - box.low.x - 2 * m_look.marginAcross;
    const double height = box.high.y - box.low.y - 2 * m_look.marginUpright;
    Place place;
    // After an odd number of turns, width and height change places. Margins wider than the cell
    // leave 0 and nothing negative.
    place.width = std::max(turns % 2 ? height : width, 0.0);
    place.height = std::max(turns % 2 ? width : height, 0.0);
    // Alignments count from 1 at the top left to 9 at the bottom right, row by row. 6, middle
    // right, gives side 1 and level 0; 1 gives side -1 and level 1.
    place.side = (look.alignment - 1) % 3 - 1;
    place.level = 1 - (look.alignment - 1) / 3;
    place.x = along;
    // From the middle of the cell half the width towards the side and half the height towards the
    // level, so 6 is attached at the middle of the right border.
    place.point = ZrGePoint2d((box.low.x + box.high.x) / 2, (box.low.y + box.high.y) / 2) +
                  along * (place.side * place.width / 2) + upwards * (place.level * place.height / 2);
    return place;
}

constexpr double belowLine = 1.0 / 3; // of the letters, below the last baseline

// Blocks that are to fit share the cell.
TablePicture::Size TablePicture::sizeOf(const CellContent& content, const CellLook& look, const Place& whole,
                                        int among) const
{
    if (content.block) {
        const ZrDbBlockReference reference({}, content.block->block);
        ZrDbExtents box;
        // Without a scale of its own, or without extents, the block gets an equal part of the
        // room. One of three in a width of 12 gets 4.
        if (content.block->scale <= 0 || reference.getGeomExtents(box) != Zorv::eOk || !box.isValid())
            return {whole.width / among, whole.height / among};
        const ZrGeVector3d size = (box.maxPoint() - box.minPoint()) * content.block->scale * m_data.scale;
        return {size.x, size.y};
    }
    // Text is measured by writing it as it would be drawn, so that it breaks its lines at the same
    // width.
    ZrDbMText text;
    write(content, look, whole, text);
    // The part below the last baseline is added: letters 3 high need 1 more.
    return {std::min(text.actualWidth(), whole.width), text.actualHeight() + belowLine * look.textHeight};
}

std::vector<TablePicture::Place> TablePicture::placesIn(const ZrCellRange& range, const CellLook& look) const
{
    const Place whole = placeIn(range, look);
    const TableCell& cell = m_data.cells[m_data.indexOf(range.first)];
    // A single content has the whole room and needn't be measured.
    if (cell.count() == 1)
        return {whole};
    const double gap = look.textHeight / 2;
    std::vector<Size> sizes;
    // Starting at minus one gap makes up for the one that the loop adds after the last content.
    // Sizes 2 and 3 with a gap of 1 give 6.
    Size all{-gap, -gap}; // in a row, and one below the other
    for (int i = 0; i < cell.count(); ++i) {
        sizes.push_back(sizeOf(cell.content(i), look, whole, cell.count()));
        all.width += sizes.back().width + gap;
        all.height += sizes.back().height + gap;
    }
    // Flowing contents stand side by side if they fit the width, and below one another if not.
    const bool isRow = cell.layout == ZrDbTable::kStackedHorizontal ||
                       (cell.layout == ZrDbTable::kFlow && all.width <= whole.width);
    std::vector<Place> places;
    // Where the first one begins, measured from the middle. With 6 of 10 filled, that is -5 on the
    // left, -3 in the middle and -1 on the right. The next line does the same from the top
    // downwards.
    double along = -(whole.side + 1) * (all.width - whole.width) / 2 - whole.width / 2;
    double down = (1 - whole.level) * (whole.height - all.height) / 2 - whole.height / 2;
    for (const Size& size : sizes) {
        // Only the extent along which the contents follow one another shrinks; across it each
        // keeps the whole room.
        Place place = whole;
        (isRow ? place.width : place.height) = isRow ? size.width : size.height;
        const ZrGePoint2d middle = whole.middle() + (isRow ? whole.x * (along + size.width / 2)
                                                           : -whole.up() * (down + size.height / 2));
        // Back from the middle of the new place to its point of attachment, by the same rule as in
        // placeIn.
        place.point =
            middle + place.x * (place.side * place.width / 2) + place.up() * (place.level * place.height / 2);
        places.push_back(place);
        along += size.width + gap;
        down += size.height + gap;
    }
    return places;
}

// Sets everything that differs between cells, so one paragraph can be used again and again. The
// normal and the general properties are left to the caller, who must set them first if the text is
// to be drawn.
void TablePicture::write(const CellContent& content, const CellLook& look, const Place& place,
                         ZrDbMText& text) const
{
    // The direction of a place is told in the axes of the table and is turned into one in space
    // here.
    text.setDirection(m_grid.x * place.x.x + m_grid.up() * place.x.y);
    text.setLocation(m_grid.at(place.point.x, place.point.y));
    text.setWidth(place.width);
    text.setHeight(place.height);
    text.setAttachment(static_cast<ZrDbMText::AttachmentPoint>(look.alignment));
    text.setTextStyle(look.textStyle);
    text.setTextHeight(look.textHeight);
    text.setContents(contentsForPiece(m_table, content.text));
    paint(text, look.textColor);
}

// The number of the content must exist in the first cell of the range, as places and contents are
// taken by it without a test.
std::unique_ptr<ZrDbMText> TablePicture::paragraphsOf(const ZrCellRange& range, int content) const
{
    auto text = std::make_unique<ZrDbMText>();
    text->setPropertiesFrom(&m_table);
    text->setNormal(m_grid.normal);
    const CellLook look = lookOf(range.first);
    write(m_data.cells[m_data.indexOf(range.first)].content(content), look,
          placesIn(range, look)[static_cast<std::size_t>(content)], *text);
    return text;
}

int TablePicture::contentAt(const ZrGePoint3d& point, const ZrCellRange& range) const
{
    // The point is measured along the axes of the table, so its distance from the plane plays no
    // part.
    const ZrGeVector3d from = point - m_grid.origin;
    const ZrGePoint2d at(from.dotProduct(m_grid.x), from.dotProduct(m_grid.up()));
    const std::vector<Place> places = placesIn(range, lookOf(range.first));
    const auto away = [&](const Place& place) { // from its border
        const ZrGeVector2d way = at - place.middle();
        // 0 inside a place, otherwise the distance to its nearest border or corner. Between
        // equals, the first content wins.
        return std::hypot(std::max(std::fabs(way.dotProduct(place.x)) - place.width / 2, 0.0),
                          std::max(std::fabs(way.dotProduct(place.up())) - place.height / 2, 0.0));
    };
    return static_cast<int>(std::ranges::min_element(places, {}, away) - places.begin());
}

// The height that texts need, with margins. 0 means that the range asks for nothing: it has no
// text, or its text is turned sideways.
double TablePicture::heightNeededBy(const ZrCellRange& range) const
{
    const TableCell& cell = m_data.cells[m_data.indexOf(range.first)];
    if (cell.quarterTurns % 2)
        return 0;
    const CellLook look = lookOf(range.first);
    const std::vector<Place> places = placesIn(range, look);
    // Asks the places which way placesIn chose: side by side, the second lies further along the
    // direction of reading; below one another, it doesn't.
    const bool isRow =
        places.size() > 1 && (places[1].middle() - places[0].middle()).dotProduct(places[0].x) > 0;
    double height = 0, gap = 0;
    for (int i = 0; i < cell.count(); ++i) {
        if (cell.content(i).block || cell.content(i).text.empty())
            continue;
        const double own =
            sizeOf(cell.content(i), look, places[static_cast<std::size_t>(i)], cell.count()).height;
        // Side by side the highest counts, otherwise the sum with gaps. Texts of 2 and 3 with
        // letters 1 high need 3 or 5.5.
        height = isRow ? std::max(height, own) : height + own + gap;
        gap = look.textHeight / 2;
    }
    return height > 0 ? height + 2 * m_look.marginUpright : 0;
}

void TablePicture::fill(const ZrCellRange& range, const CellLook& look, const Take& take) const
{
    if (look.fill.isNone())
        return;
    const TableGrid::Box box = m_grid.boxOf(range);
    ZrDbSolid ground;
    ground.setPropertiesFrom(&m_table);
    ground.setNormal(m_grid.normal);
    // The elevation is the distance of the plane from the origin, along the normal.
    ground.setElevation((m_grid.origin - ZrGePoint3d()).dotProduct(m_grid.normal));
    ground.setVertexAt(0, m_grid.at(box.low.x, box.low.y));
    ground.setVertexAt(1, m_grid.at(box.high.x, box.low.y));
    // The third corner lies above the first one and not above the second: the corners go in two
    // parallel pairs, not round the box.
    ground.setVertexAt(2, m_grid.at(box.low.x, box.high.y));
    ground.setVertexAt(3, m_grid.at(box.high.x, box.high.y));
    paint(ground, look.fill);
    take(ground);
}

std::unique_ptr<ZrDbBlockReference> TablePicture::symbolAt(const Place& place,
                                                           const TableCellBlock& block) const
{
    auto reference = std::make_unique<ZrDbBlockReference>(ZrGePoint3d(), block.block);
    reference->setPropertiesFrom(&m_table);
    // Done before measuring, so that the box takes in the attributes with their values.
    fillIn(*reference, block.attributes);
    ZrDbExtents box;
    if (reference->getGeomExtents(box) != Zorv::eOk || !box.isValid())
        return nullptr;
    const ZrGeVector3d size = box.maxPoint() - box.minPoint();
    // A flat symbol has no limit in the direction in which it is flat. In a room of 10 by 4, one
    // of 5 by 1 is enlarged by min(2, 4) = 2.
    const double fits =
        std::min(size.x > 0 ? place.width / size.x : INFINITY, size.y > 0 ? place.height / size.y : INFINITY);
    // A scale of its own comes first. Without it the symbol is fitted, and one without any extent
    // keeps its size.
    const double scale = block.scale > 0 ? block.scale * m_data.scale : std::isfinite(fits) ? fits : 1;
    // A cell without room gives 0, and no symbol is drawn.
    if (!(scale > 0))
        return nullptr;
    const ZrGeVector3d x = (m_grid.x * place.x.x + m_grid.up() * place.x.y) * scale,
                       y = m_grid.normal.crossProduct(x);
    // The point of the box that belongs on the point of attachment: its lowest corner for side and
    // level -1, its middle for 0, its highest for 1.
    const ZrGePoint3d held =
        box.minPoint() + ZrGeVector3d((place.side + 1) * size.x / 2, (place.level + 1) * size.y / 2, 0);
    ZrGeMatrix3d toCell;
    // Moves the origin back by the scaled way to that point, so that it comes to lie exactly on
    // the place.
    toCell.setCoordSystem(m_grid.at(place.point.x, place.point.y) - x * held.x - y * held.y, x, y,
                          m_grid.normal * scale);
    return reference->transformBy(toCell) == Zorv::eOk ? std::move(reference) : nullptr;
}

// The content must be one with a block.
std::unique_ptr<ZrDbBlockReference> TablePicture::symbolIn(const ZrCellRange& range, int content) const
{
    return symbolAt(placesIn(range, lookOf(range.first))[static_cast<std::size_t>(content)],
                    *m_data.cells[m_data.indexOf(range.first)].content(content).block);
}

// A field counts as long as at least one part of it isn't left behind and there is text to see.
bool TablePicture::showsField(const CellContent& content)
{
    return !content.text.empty() && content.field &&
           !std::ranges::all_of(content.field->inside, &FieldCode::isLeftBehind);
}

void TablePicture::show(const Take& take, const Take& takeTextWithField, const Enter& enter)
{
    // One paragraph serves all cells and is written anew for the next, so a callback must copy
    // what it wants to keep.
    ZrDbMText text;
    text.setPropertiesFrom(&m_table);
    text.setNormal(m_grid.normal);
    for (int row = 0; row < m_table.numRows(); ++row)
        for (int column = 0; column < m_table.numColumns(); ++column) {
            const ZrCell cell{row, column};
            const TableCell& own = m_data.cells[m_data.indexOf(cell)];
            const ZrCellRange range = m_data.rangeOf(cell);
            // Merged cells are drawn once, with the first of them.
            if (range.first != cell)
                continue;
            const CellLook look = lookOf(cell);
            fill(range, look, take);
            if (own.text.empty() && !own.block && !own.further)
                continue;
            // Called with the cell before its contents and with an empty one after them, so the
            // callback knows to which cell the pieces in between belong. Grounds and lines come
            // outside of that.
            enter(cell);
            const std::vector<Place> places = placesIn(range, look);
            for (int i = 0; i < own.count(); ++i)
                if (const CellContent& content = own.content(i); content.block) {
                    if (const auto symbol = symbolAt(places[static_cast<std::size_t>(i)], *content.block))
                        take(*symbol);
                } else if (!content.text.empty()) {
                    write(content, look, places[static_cast<std::size_t>(i)], text);
                    (showsField(content) ? takeTextWithField : take)(text);
                }
            enter({});
        }
    showLines(take);
}

// Lines

TableRule TablePicture::ruleOf(ZrCell cell, Edge edge) const
{
    using Look = TableRowLook;
    // Rules that the cell sets itself win, and for merged cells those of the first. Otherwise the
    // kind of row decides, with different rules inside of it and at its borders.
    const int rows = m_table.numRows(), columns = m_table.numColumns();
    const ZrDbTableStyle::Row kind = rowKindOf(m_look, cell.row);
    const auto isAlike = [&](int row) { return row >= 0 && row < rows && rowKindOf(m_look, row) == kind; };
    // The edge before a row is its bottom if the table grows upwards, and its top if it grows
    // downwards.
    const Look::Rule outer = edge == Left                         ? Look::Left
                             : edge == Right                      ? Look::Right
                             : (edge == Before) == m_grid.growsUp ? Look::Bottom
                                                                  : Look::Top;
    const TableCellLook* const own = m_data.cells[m_data.indexOf(m_data.rangeOf(cell).first)].look.get();
    if (own && own->rules[outer])
        return *own->rules[outer];
    // Rows are inside only next to a row of the same kind. Between header and data, the header
    // gives its outer rule and so do the data, and between() chooses.
    const bool isInside = edge == Left    ? cell.column > 0
                          : edge == Right ? cell.column + 1 < columns
                                          : isAlike(edge == Before ? cell.row - 1 : cell.row + 1);
    const Look::Rule inner = edge == Left || edge == Right ? Look::InsideVertical : Look::InsideHorizontal;
    return m_look.rows[kind].rules[isInside ? inner : outer];
}

// Neighbours share a line: the one that is seen, or the wider.
TableRule TablePicture::between(ZrCell before, ZrCell behind, bool areRows) const
{
    // At the border of the table one of the two cells doesn't exist, and the other decides alone.
    const bool isFirst = !m_table.isCell(before), isLast = !m_table.isCell(behind);
    // No line runs through merged cells.
    if (!isFirst && !isLast && m_data.rangeOf(before).contains(behind))
        return {.isVisible = false};
    if (isFirst)
        return ruleOf(behind, areRows ? Before : Left);
    const TableRule one = ruleOf(before, areRows ? After : Right);
    if (isLast)
        return one;
    const TableRule other = ruleOf(behind, areRows ? Before : Left);
    // With equal weights the first one stays. If it isn't seen, the other one counts, even if that
    // isn't seen either.
    return !one.isVisible || (other.isVisible && other.weight > one.weight) ? other : one;
}

void TablePicture::showLines(const Take& take) const
{
    ZrDbLine line;
    line.setPropertiesFrom(&m_table);
    const auto show = [&](const TableRule& rule, const ZrGePoint3d& from, const ZrGePoint3d& to) {
        if (!rule.isVisible)
            return;
        line.setStartPoint(from);
        line.setEndPoint(to);
        paint(line, rule.color);
        // A width by block becomes that of the table, as colours do in paint.
        line.setLineWeight(rule.weight == ZrDb::kWidthByBlock ? m_table.lineWeight()
                                                              : static_cast<ZrDb::LineWeight>(rule.weight));
        take(line);
    };
    // As long as neighbours have the same, it is one line.
    const auto showAll = [&](bool areRows, int lines, int cells, const auto& corner) {
        // There is one line more than rows or columns. The first and the last have a neighbour
        // outside of the table, which between() expects.
        for (int i = 0; i <= lines; ++i) {
            const auto ruleAt = [&](int cell) {
                return areRows ? between({i - 1, cell}, {i, cell}, true)
                               : between({cell, i - 1}, {cell, i}, false);
            };
            TableRule rule = ruleAt(0);
            int from = 0;
            // Runs one step past the last cell to show the stretch that is still open. Rules a, a,
            // b give one line over cells 0 and 1 and another over cell 2.
            for (int cell = 1; cell <= cells; ++cell) {
                const TableRule next = cell < cells ? ruleAt(cell) : rule;
                if (cell < cells && next == rule)
                    continue;
                show(rule, corner(i, from), corner(i, cell));
                rule = next;
                from = cell;
            }
        }
    };
    const auto column = [&](int i) { return m_grid.columns[static_cast<std::size_t>(i)]; };
    const auto row = [&](int i) { return m_grid.rows[static_cast<std::size_t>(i)]; };
    const int rows = m_table.numRows(), columns = m_table.numColumns();
    // Here the line is a row and the cell a column, and in the next call the other way round;
    // corner() wants the column first in both.
    showAll(true, rows, columns, [&](int line, int cell) { return m_grid.corner(column(cell), row(line)); });
    showAll(false, columns, rows, [&](int line, int cell) { return m_grid.corner(column(line), row(cell)); });
}

namespace
{
// Finds new heights for rows whose texts need more room. The old heights stay in the table until
// apply, and later ranges already count with what earlier ones have added.
class RowHeights
{
public:
    explicit RowHeights(ZrDbTable& table) : m_table(table), m_picture(table), m_data(dataOf(&table)) {}

    // All rows from the first to the last one, and those that are merged with them.
    void fit(int first, int last)
    {
        // A merged range that sticks out widens the stretch, and the search starts again until
        // none does. Otherwise rows would be reset while a range across the border still counts on
        // their height.
        for (const ZrCellRange& merged : m_table.mergedCells())
            if (merged.first.row <= last && merged.last.row >= first &&
                (merged.first.row < first || merged.last.row > last))
                return fit(std::min(first, merged.first.row), std::max(last, merged.last.row));
        Heights& own = changed();
        // Rows that had grown go back to their wanted height first, so they can shrink when a text
        // has become shorter.
        for (auto row = static_cast<std::size_t>(first); row <= static_cast<std::size_t>(last); ++row)
            if (const double wanted = std::exchange(own.wanted[row], 0); wanted > 0)
                own.rows[row] = wanted;
        for (int row = first; row <= last; ++row)
            for (int column = 0; column < m_table.numColumns(); ++column)
                if (const ZrCell cell{row, column}; m_table.rangeOf(cell).first == cell)
                    makeRoomFor(m_table.rangeOf(cell));
    }
    // True if at least one row of the range remembers a height from before it grew.
    bool haveGrown(const ZrCellRange& range) const
    {
        const std::vector<double>& before = m_data.wantedHeights;
        return std::any_of(before.begin() + range.first.row, before.begin() + range.last.row + 1,
                           [](double wanted) { return wanted > 0; });
    }
    void makeRoomFor(const ZrCellRange& range)
    {
        if (m_table.cellType(range.first) == ZrDbTable::kBlockCell)
            return;
        const auto last = static_cast<std::size_t>(range.last.row);
        // Takes the heights changed so far, or the present ones if there are none.
        const std::vector<double>& rows = m_new ? m_new->rows : m_data.heights;
        const double missing =
            m_picture.heightNeededBy(range) -
            std::accumulate(rows.begin() + range.first.row, rows.begin() + range.last.row + 1, 0.0);
        if (!(missing > 0))
            return;
        // The last row takes all that is missing. If two rows of 1 need 3, the second becomes 2
        // and remembers 1.
        Heights& own = changed();
        // Noted at the first growth only, or a second one would store a height that is already
        // enlarged.
        if (own.wanted[last] == 0)
            own.wanted[last] = own.rows[last];
        own.rows[last] += missing;
    }
    void apply()
    {
        // Fitting may end at the same heights that it began with, and then the table isn't
        // touched.
        if (!m_new || (m_new->rows == m_data.heights && m_new->wanted == m_data.wantedHeights))
            return;
        change(&m_table, true, [&] {
            m_data.heights = std::move(m_new->rows);
            m_data.wantedHeights = std::move(m_new->wanted);
        });
    }

private:
    struct Heights {
        std::vector<double> rows, wanted;
    };
    // The copy is made when something is about to change for the first time, and is used from then
    // on.
    Heights& changed() { return m_new ? *m_new : m_new.emplace(m_data.heights, m_data.wantedHeights); }

    ZrDbTable& m_table;
    const TablePicture m_picture;
    TableData& m_data;
    std::optional<Heights> m_new; // none: nothing has changed
};
} // namespace

// Fits the rows of one cell after a change to it. If none of them has grown, making room for this
// one is enough; otherwise they are reset and all their cells are measured again.
void fitRow(ZrDbTable& table, ZrCell cell)
{
    RowHeights heights(table);
    const ZrCellRange range = table.rangeOf(cell);
    if (heights.haveGrown(range)) // and may need less now
        heights.fit(range.first.row, range.last.row);
    else
        heights.makeRoomFor(range);
    heights.apply();
}

// Measures the whole table, so rows can become lower as well as higher.
void fitRows(ZrDbTable& table)
{
    RowHeights heights(table);
    heights.fit(0, table.numRows() - 1);
    heights.apply();
}

} // namespace zr
