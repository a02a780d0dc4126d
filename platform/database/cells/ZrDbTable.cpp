/*
 * Keeps a table's cells, sizes, merged ranges and look, and changes them through zr::change or the
 * setters, with bad indices and values refused. The data lies in a TableData that dataOf reaches;
 * contents, blocks and looks of cells are shared and constant, so each change puts a new copy in
 * place of the old one. Text goes from setEditedText to setTextString, which stores a field or
 * plain text, evaluates the fields and then fits the row. Layout and drawing of contents are left
 * to TablePicture and TableGrid.
 */
#include "database/ZrDbTable.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "database/cells/cell_fields.h"
#include "database/cells/table_data.h"
#include "database/cells/table_picture.h"
#include "database/entity/setters.h"
#include "database/open_objects.h"
#include "database/text/paragraph_codes.h"
#include "database/text/used_style.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbMText.h"

ZR_RX_CLASS(ZrDbTable, L"ZrDbEntity", zrrxInstantiateClass<ZrDbTable>, 0, L"TABLE")

using Status = Zorv::ErrorStatus;
using Data = zr::TableData;

Data& zr::dataOf(const ZrDbTable* table)
{
    // The cast holds because the constructor hands a Data to the base class.
    return static_cast<Data&>(*table->imp());
}
static Data& data(const ZrDbTable* table)
{
    return zr::dataOf(table);
}

// Merged cells. Files may hold thousands, so each cell knows its own.

ZrCellRange Data::rangeOf(ZrCell cell) const
{
    // The list of indices stays empty until something is merged, and -1 stands for a cell outside
    // all ranges. Such a cell, or one that the table lacks, answers as a range of itself alone.
    const int range = m_rangeOfCell.empty() || !isCell(cell) ? -1 : m_rangeOfCell[indexOf(cell)];
    return range < 0 ? ZrCellRange{cell, cell} : m_merged[static_cast<std::size_t>(range)];
}

bool Data::merge(const ZrCellRange& range)
{
    // Refuses ranges that reach outside, run backwards or hold a single cell.
    if (!isCell(range.first) || !isCell(range.last) || range.first.row > range.last.row ||
        range.first.column > range.last.column || range.first == range.last)
        return false;
    m_rangeOfCell.resize(cells.size(), -1);
    const auto forEachRow = [&](const auto& visit) {
        // Cells of a row lie next to each other, so each row of the range is one run: columns 1 to
        // 3 give a length of 3.
        const auto length = range.last.column - range.first.column + 1;
        for (int row = range.first.row; row <= range.last.row; ++row)
            if (const auto from =
                    m_rangeOfCell.begin() + static_cast<std::ptrdiff_t>(indexOf({row, range.first.column}));
                !visit(from, from + length))
                return false;
        return true;
    };
    // All rows are checked before any is filled, so a range that overlaps another is refused
    // without leaving traces.
    if (!forEachRow([](auto from, auto to) { return std::all_of(from, to, [](int of) { return of < 0; }); }))
        return false;
    forEachRow([&](auto from, auto to) {
        // The size before push_back is the index that the new range is about to get, so the
        // filling has to come first.
        std::fill(from, to, static_cast<int>(m_merged.size()));
        return true;
    });
    m_merged.push_back(range);
    return true;
}

void Data::mergeOnly(const std::vector<ZrCellRange>& ranges)
{
    // The old ranges are cleared before the new ones are read, so `ranges` must not be the table's
    // own list; callers pass a copy. Ranges that merge refuses are dropped silently.
    m_merged.clear();
    m_rangeOfCell.clear();
    for (const ZrCellRange& range : ranges)
        merge(range);
}

ZrDbTable::ZrDbTable() : ZrDbEntity(new Data) {}

// Size

int ZrDbTable::numRows() const
{
    return static_cast<int>(data(this).heights.size());
}
int ZrDbTable::numColumns() const
{
    return static_cast<int>(data(this).widths.size());
}

Status ZrDbTable::setSize(int rows, int columns)
{
    // Dividing the limit avoids the overflow that rows * columns could have, and the tests before
    // it keep zero out of the division.
    const bool isPossible = rows > 0 && columns > 0 && rows <= mostCells / columns;
    return zr::change(this, isPossible, [&] {
        Data& table = data(this);
        const auto oldRows = table.heights.size(), oldColumns = table.widths.size();
        const auto newRows = static_cast<std::size_t>(rows), newColumns = static_cast<std::size_t>(columns);
        std::vector<zr::TableCell> cells(newRows * newColumns);
        for (std::size_t row = 0; row < std::min(oldRows, newRows); ++row)
            for (std::size_t column = 0; column < std::min(oldColumns, newColumns); ++column)
                cells[row * newColumns + column] = std::move(table.cells[row * oldColumns + column]);
        table.cells = std::move(cells);
        // New rows and columns take the size of the last one, so there has to be one already.
        table.heights.resize(newRows, table.heights.back());
        table.wantedHeights.resize(newRows, 0);
        table.widths.resize(newColumns, table.widths.back());
        // Comes last, so that merge judges the ranges by the new size. A range that reaches over
        // the new edge is dissolved, not shortened.
        table.mergeOnly(std::vector(table.merged())); // those that still have room
    });
}

static double sizeAt(const std::vector<double>& sizes, int index)
{
    return index >= 0 && index < static_cast<int>(sizes.size()) ? sizes[static_cast<std::size_t>(index)] : 0;
}
static Status setSizeAt(ZrDbTable* table, std::vector<double>& sizes, int index, double size)
{
    if (index < 0 || index >= static_cast<int>(sizes.size()))
        return Zorv::eBadIndex;
    return zr::change(table, std::isfinite(size) && size > 0,
                      [&] { sizes[static_cast<std::size_t>(index)] = size; });
}

double ZrDbTable::rowHeight(int row) const
{
    return sizeAt(data(this).heights, row);
}
double ZrDbTable::columnWidth(int column) const
{
    return sizeAt(data(this).widths, column);
}
Status ZrDbTable::setRowHeight(int row, double height)
{
    // Compared before the height is set, as afterwards both would be equal. The wanted height is
    // reset to 0 only by a real change, so setting the same height again keeps it.
    const bool isNew = rowHeight(row) != height;
    const Status status = setSizeAt(this, data(this).heights, row, height);
    if (status == Zorv::eOk && isNew)
        data(this).wantedHeights[static_cast<std::size_t>(row)] = 0;
    return status;
}
Status ZrDbTable::setColumnWidth(int column, double width)
{
    return setSizeAt(this, data(this).widths, column, width);
}
double ZrDbTable::width() const
{
    return std::accumulate(data(this).widths.begin(), data(this).widths.end(), 0.0);
}
double ZrDbTable::height() const
{
    return std::accumulate(data(this).heights.begin(), data(this).heights.end(), 0.0);
}

// Look

ZrDbObjectId ZrDbTable::tableStyle() const
{
    // The table's own style goes first, then the current one of its drawing. A table with neither
    // a style nor a drawing answers with a null id.
    const ZrDbDatabase* const drawing = data(this).style ? nullptr : zr::drawingOf(*this);
    return drawing ? drawing->ctablestyle() : ZrDbObjectId(data(this).style);
}
Status ZrDbTable::setTableStyle(ZrDbObjectId style)
{
    const bool isStyle = style.isNull() || style.objectClass() == ZrDbTableStyle::desc();
    return zr::change(this, isStyle, [&] { data(this).style = style; });
}

ZrDbTableStyle::Look zr::styleLookOf(const ZrDbTable& table)
{
    const TableData& data = dataOf(&table);
    const ZrDbObjectPointer<ZrDbTableStyle> style(table.tableStyle());
    // When the style can't be opened, the look of a newly made style stands in, so callers get a
    // usable look in any case.
    ZrDbTableStyle::Look look = style ? style->look() : ZrDbTableStyle().look();
    // What the table says itself about title and header wins over the style. The scale is applied
    // here, so callers get sizes that are already enlarged.
    look.hasTitle = data.hasTitle.value_or(look.hasTitle);
    look.hasHeader = data.hasHeader.value_or(look.hasHeader);
    enlarge(look, data.scale);
    return look;
}

void zr::enlarge(ZrDbTableStyle::Look& look, double factor)
{
    look.marginAcross *= factor;
    look.marginUpright *= factor;
    for (TableRowLook& row : look.rows)
        row.textHeight *= factor;
}

// change(block, number of its cell, and of the content there)
template <class Change> static void changeBlocks(zr::TableData& table, const Change& change)
{
    for (std::size_t cell = 0; cell < table.cells.size(); ++cell)
        for (int i = 0; i < table.cells[cell].count(); ++i)
            if (zr::CellContent content = table.cells[cell].content(i); content.block) {
                // The block is constant and may be shared with other holders, so the change is
                // made in a copy and a new pointer is stored; the others keep what they had.
                TableCellBlock block = *content.block;
                change(block, cell, i);
                content.block = std::make_shared<const TableCellBlock>(std::move(block));
                table.cells[cell].setContent(i, std::move(content));
            }
}

void zr::keepBlockValues(const ZrDbTable& original, ZrDbTable& copy)
{
    changeBlocks(dataOf(&copy), [&](TableCellBlock& block, std::size_t cell, int content) {
        // Cells and contents are matched by their numbers alone, so the copy must still be
        // arranged like the original when this is called.
        if (const auto& from = dataOf(&original).cells[cell].content(content).block)
            block.attributes = valuesOfCopy(from->attributes, std::move(block.attributes), block.block);
    });
}

void zr::handBlockValuesOver(ZrDbTable& table, ZrDbObjectId anew)
{
    changeBlocks(dataOf(&table), [=](TableCellBlock& block, std::size_t, int) {
        // Only cells that show this very block get their values renewed; other blocks keep theirs.
        if (block.block == anew)
            block.attributes = valuesNow(block.attributes);
    });
}

double zr::letterHeight(const ZrDbTable& table)
{
    return styleLookOf(table).rows[ZrDbTableStyle::Data].textHeight;
}

void zr::keepLetters(ZrDbTable& table, double size)
{
    // With letters of 2.5 and a wanted size of 5 the factor is 2: the scale doubles, while a
    // cell's own height of 3 becomes 1.5 and the scale of its blocks is halved. Only what comes
    // from the style grows.
    const double factor = size / letterHeight(table);
    if (factor == 1)
        return;
    TableData& data = dataOf(&table);
    data.scale *= factor;
    for (TableCell& cell : data.cells) // what cells say themselves is as it was
        if (cell.look && cell.look->textHeight > 0) {
            TableCellLook look = *cell.look;
            look.textHeight /= factor;
            cell.look = std::make_shared<const TableCellLook>(look);
        }
    changeBlocks(data, [=](TableCellBlock& block, std::size_t, int) { block.scale /= factor; });
}

bool ZrDbTable::hasRow(ZrDbTableStyle::Row kind) const
{
    const ZrDbTableStyle::Look look = zr::styleLookOf(*this);
    // A data row is there whatever the look says; only title and header can be missing.
    return kind == ZrDbTableStyle::Title ? look.hasTitle : kind != ZrDbTableStyle::Header || look.hasHeader;
}
std::optional<bool> ZrDbTable::ownRow(ZrDbTableStyle::Row kind) const
{
    return kind == ZrDbTableStyle::Title ? data(this).hasTitle : data(this).hasHeader;
}
Status ZrDbTable::setOwnRow(ZrDbTableStyle::Row kind, std::optional<bool> isThere)
{
    // An empty value gives the choice back to the style, as styleLookOf then falls through to it.
    // Data rows can't be chosen and are refused.
    return zr::change(this, kind != ZrDbTableStyle::Data, [&] {
        (kind == ZrDbTableStyle::Title ? data(this).hasTitle : data(this).hasHeader) = isThere;
    });
}
ZrDbTableStyle::Row ZrDbTable::rowKind(int row) const
{
    return zr::rowKindOf(zr::styleLookOf(*this), row);
}

ZrGePoint3d ZrDbTable::position() const
{
    return data(this).position;
}
ZrGeVector3d ZrDbTable::direction() const
{
    return data(this).direction;
}
ZrGeVector3d ZrDbTable::normal() const
{
    return data(this).plane.normal();
}
double ZrDbTable::scale() const
{
    return data(this).scale;
}
Status ZrDbTable::setPosition(const ZrGePoint3d& position)
{
    return zr::setValue(this, data(this).position, position);
}
Status ZrDbTable::setOrientation(const ZrGeVector3d& normal, const ZrGeVector3d& direction)
{
    return zr::setOrientation(this, data(this), normal, direction);
}
Status ZrDbTable::setScale(double scale)
{
    return zr::change(this, std::isfinite(scale) && scale > 0, [&] { data(this).scale = scale; });
}

// Merged cells

const std::vector<ZrCellRange>& ZrDbTable::mergedCells() const
{
    return data(this).merged();
}
ZrCellRange ZrDbTable::rangeOf(ZrCell cell) const
{
    return data(this).rangeOf(cell);
}
Status ZrDbTable::mergeCells(const ZrCellRange& range)
{
    bool isPossible = false;
    // Whether the cells can be merged is only known once merge has tried it within the change, so
    // its refusal is turned into eBadArgument afterwards. An error from the change itself goes
    // first.
    const Status status = zr::change(this, true, [&] { isPossible = data(this).merge(range); });
    return status == Zorv::eOk && !isPossible ? Zorv::eBadArgument : status;
}
Status ZrDbTable::unmergeCells(const ZrCellRange& range)
{
    return zr::change(this, true, [&] {
        // A copy, as mergeOnly clears the table's list before it reads this one. A range that
        // meets the given one anywhere is dissolved as a whole.
        std::vector<ZrCellRange> others = data(this).merged();
        std::erase_if(others, [&](const ZrCellRange& other) { return other.meets(range); });
        data(this).mergeOnly(others);
    });
}

// Cells

bool ZrDbTable::isCell(ZrCell cell) const
{
    return data(this).isCell(cell);
}

void zr::TableCell::setContent(int index, CellContent content)
{
    // The first content lies in the cell itself and the rest in `further`, one place lower:
    // content 3 is found at index 2 there.
    if (index == 0) {
        static_cast<CellContent&>(*this) = std::move(content);
        return;
    }
    // The list may be shared with copies of the cell, so a new one is changed and put in its
    // place. For an index above 0 `further` must exist and reach that far.
    auto changed = std::make_shared<std::vector<CellContent>>(*further);
    (*changed)[static_cast<std::size_t>(index) - 1] = std::move(content);
    further = std::move(changed);
}

// What a table lacks answers as an empty cell.
static const zr::TableCell& cellOf(const ZrDbTable* table, ZrCell cell)
{
    // Static, because a reference to it is returned and has to stay valid after the call.
    static const zr::TableCell none;
    return table->isCell(cell) ? data(table).at(cell) : none;
}
static const zr::CellContent& contentOf(const ZrDbTable* table, ZrCell cell, int content)
{
    static const zr::CellContent none;
    const zr::TableCell& of = cellOf(table, cell);
    return content >= 0 && content < of.count() ? of.content(content) : none;
}
template <class Change>
static Status changeCell(ZrDbTable* table, ZrCell cell, bool isValid, const Change& change)
{
    // A missing cell is reported as eBadIndex before the value is judged, so a wrong value in a
    // wrong cell gives the same answer.
    return table->isCell(cell) ? zr::change(table, isValid, [&] { change(data(table).at(cell)); })
                               : Zorv::eBadIndex;
}
static Status setContent(ZrDbTable* table, ZrCell cell, int content, zr::CellContent wanted)
{
    if (content < 0 || content >= table->numContents(cell))
        return Zorv::eBadIndex;
    // Set here but not taken back when a field is replaced, so true means only that fields are
    // possible. It spares objectsOfFields the way through tables without any.
    data(table).mayHaveFields |= wanted.field != nullptr;
    return changeCell(table, cell, true,
                      [&](zr::TableCell& of) { of.setContent(content, std::move(wanted)); });
}

int ZrDbTable::numContents(ZrCell cell) const
{
    return cellOf(this, cell).count();
}

Status ZrDbTable::createContent(ZrCell cell)
{
    constexpr int most = 1000;
    // A cell that already has 1000 contents takes no more.
    return changeCell(this, cell, numContents(cell) < most, [](zr::TableCell& of) {
        auto all = of.further ? *of.further : std::vector<zr::CellContent>();
        all.emplace_back();
        of.further = std::make_shared<const std::vector<zr::CellContent>>(std::move(all));
    });
}

Status ZrDbTable::deleteContent(ZrCell cell, int content)
{
    if (content < 0 || content >= numContents(cell))
        return Zorv::eBadIndex;
    return changeCell(this, cell, true, [=](zr::TableCell& of) {
        // The contents are gathered anew without the deleted one, then split again. Of A, B and C
        // without A, B moves into the cell and C stays in `further`; when the only content goes,
        // an empty one takes its place.
        std::vector<zr::CellContent> all;
        for (int i = 0; i < of.count(); ++i)
            if (i != content)
                all.push_back(of.content(i));
        of.setContent(0, all.empty() ? zr::CellContent() : all.front());
        if (!all.empty())
            all.erase(all.begin());
        of.further =
            all.empty() ? nullptr : std::make_shared<const std::vector<zr::CellContent>>(std::move(all));
    });
}

ZrDbTable::ContentLayout ZrDbTable::contentLayout(ZrCell cell) const
{
    return cellOf(this, cell).layout;
}
Status ZrDbTable::setContentLayout(ZrCell cell, ContentLayout layout)
{
    // An enum may hold other numbers through a cast, for example from a file, so each permitted
    // value is named.
    const bool isOne = layout == kFlow || layout == kStackedHorizontal || layout == kStackedVertical;
    return changeCell(this, cell, isOne, [=](zr::TableCell& of) { of.layout = layout; });
}

ZrDbTable::CellType ZrDbTable::cellType(ZrCell cell, int content) const
{
    // Whatever holds no block counts as text, also an empty content or a cell that the table
    // lacks.
    return contentOf(this, cell, content).block ? kBlockCell : kTextCell;
}
ZrString ZrDbTable::textString(ZrCell cell, int content) const
{
    return contentOf(this, cell, content).text;
}
ZrString ZrDbTable::typedText(ZrCell cell, int content) const
{
    const zr::CellContent& of = contentOf(this, cell, content);
    return of.field ? zr::typedInCell(*of.field) : of.text;
}
bool ZrDbTable::hasField(ZrCell cell, int content) const
{
    return contentOf(this, cell, content).field != nullptr;
}

ZrDbObjectIdArray ZrDbTable::objectsOfFields() const
{
    ZrDbObjectIdArray objects;
    // The flag is asked first, so a table that never got a field isn't searched. An object that
    // several fields use is listed once.
    for (std::size_t i = 0; data(this).mayHaveFields && i < data(this).cells.size(); ++i)
        for (int content = 0; content < data(this).cells[i].count(); ++content)
            if (const auto& field = data(this).cells[i].content(content).field)
                for (const ZrDbObjectId each : field->objects())
                    if (!objects.contains(each))
                        objects.append(each);
    return objects;
}

ZrString ZrDbTable::editedText(ZrCell cell, int content) const
{
    const zr::CellContent& of = contentOf(this, cell, content);
    const zr::CellFormula formula(of.field.get());
    // A formula is offered for editing as it was typed, anything else as the text that the cell
    // shows.
    return formula.typed.empty() ? of.text : zr::asContents(formula.typed);
}

Status ZrDbTable::setEditedText(ZrCell cell, const ZrString& edited, int content)
{
    const ZrString before = editedText(cell, content);
    // Returning here keeps a field alive when the user leaves the text as it was; storing the
    // shown text would replace the field.
    if (edited == before)
        return Zorv::eOk;
    const zr::CellContent& of = contentOf(this, cell, content);
    // If the shown text was edited, the change is carried over into what the field was typed as,
    // so fields in it can survive. If a formula was edited, the new text is given the format of
    // the former one.
    const bool keepsFields = of.field && before == of.text;
    const ZrString typed = keepsFields ? of.field->typedAfterEdit(edited, zr::FieldCode::Values::WithoutCodes)
                                       : zr::CellFormula(of.field.get()).withFormat(edited);
    return setTextString(cell, zr::fieldsAsTyped(typed), content);
}

Status ZrDbTable::setTextString(ZrCell cell, const ZrString& typed, int content)
{
    zr::CellContent wanted;
    wanted.field = zr::fieldTypedInCell(typed, zr::FieldCode::objectsOf(zr::drawingOf(*this)));
    // With a field the text starts empty and is filled by its evaluation; without one, what was
    // typed is the text.
    wanted.text = wanted.field ? ZrString() : typed;
    const Status status = setContent(this, cell, content, std::move(wanted));
    if (status == Zorv::eOk) {
        // Read back from the table, as `wanted` has been moved away. The evaluation must come
        // before fitRow, since the height of the row depends on the text that results.
        if (const auto& field = contentOf(this, cell, content).field)
            zr::followObjects(objectId(), field->objects());
        evaluateFields();
        zr::fitRow(*this, cell);
    }
    return status;
}

const TableCellBlock& ZrDbTable::block(ZrCell cell, int content) const
{
    static const TableCellBlock none;
    const zr::CellContent& of = contentOf(this, cell, content);
    return of.block ? *of.block : none;
}
Status ZrDbTable::setBlock(ZrCell cell, TableCellBlock block, int content)
{
    // A scale of 0 is allowed, a null block isn't. For a missing cell the answer is eBadIndex even
    // if the block is wrong as well.
    if (!std::isfinite(block.scale) || block.scale < 0 || block.block.isNull())
        return isCell(cell) ? Zorv::eBadArgument : Zorv::eBadIndex;
    zr::CellContent wanted;
    wanted.block = std::make_shared<const TableCellBlock>(std::move(block));
    return setContent(this, cell, content, std::move(wanted));
}
std::set<ZrDbStub*> ZrDbTable::shownBlocks() const
{
    std::set<ZrDbStub*> blocks;
    for (const zr::TableCell& cell : data(this).cells)
        for (int i = 0; i < cell.count(); ++i)
            if (cell.content(i).block)
                blocks.insert(cell.content(i).block->block);
    return blocks;
}
TableCellLook ZrDbTable::cellLook(ZrCell cell) const
{
    const zr::TableCell& of = cellOf(this, cell);
    return of.look ? *of.look : TableCellLook();
}
Status ZrDbTable::setCellLook(ZrCell cell, const TableCellLook& look)
{
    // A height of 0 passes, and is what keepLetters leaves untouched as no height of the cell's
    // own.
    const bool isValid = std::isfinite(look.textHeight) && look.textHeight >= 0 && look.alignment >= 0 &&
                         look.alignment <= ZrDbMText::kBottomRight;
    return changeCell(this, cell, isValid, [&](zr::TableCell& of) {
        // A look that says nothing is stored as no look at all; cellLook answers the same for
        // both.
        of.look = look == TableCellLook() ? nullptr : std::make_shared<const TableCellLook>(look);
    });
}
int ZrDbTable::quarterTurns(ZrCell cell) const
{
    return cellOf(this, cell).quarterTurns;
}
Status ZrDbTable::setQuarterTurns(ZrCell cell, int turns)
{
    // Turns outside 0 to 3 are refused, not reduced: 4 doesn't become 0.
    return changeCell(this, cell, turns >= 0 && turns < 4,
                      [&](zr::TableCell& of) { of.quarterTurns = static_cast<std::uint8_t>(turns); });
}

std::unique_ptr<ZrDbMText> ZrDbTable::paragraphsOf(ZrCell cell, int content) const
{
    // cellType says text for missing cells and contents too, so the cell and the number have to be
    // checked first.
    const bool isText =
        isCell(cell) && content >= 0 && content < numContents(cell) && cellType(cell, content) == kTextCell;
    // The whole merged range is passed, so that the paragraphs get the room of all its cells.
    return isText ? zr::TablePicture(*this).paragraphsOf(rangeOf(cell), content) : nullptr;
}

std::unique_ptr<ZrDbBlockReference> ZrDbTable::symbolIn(ZrCell cell, int content) const
{
    const bool isSymbol =
        isCell(cell) && content >= 0 && content < numContents(cell) && cellType(cell, content) == kBlockCell;
    return isSymbol ? zr::TablePicture(*this).symbolIn(rangeOf(cell), content) : nullptr;
}

int ZrDbTable::contentAt(const ZrGePoint3d& point, ZrCell cell) const
{
    // With a single content the answer is 0 wherever the point lies, without building a picture.
    return numContents(cell) > 1 ? zr::TablePicture(*this).contentAt(point, rangeOf(cell)) : 0;
}

std::array<ZrGePoint3d, 4> ZrDbTable::outlineOf(const ZrCellRange& range) const
{
    const zr::TableGrid grid(*this);
    const zr::TableGrid::Box box = grid.boxOf(range);
    // The corners go round the box, so that neighbours in the array are joined by an edge.
    return {grid.at(box.low.x, box.low.y), grid.at(box.high.x, box.low.y), grid.at(box.high.x, box.high.y),
            grid.at(box.low.x, box.high.y)};
}

long long ZrDbTable::markerOf(ZrCell cell) const
{
    // Merged cells share the marker of their first cell. Counting starts with 1: in a table of 3
    // columns, row 1, column 2 has index 5 and marker 6.
    return static_cast<long long>(data(this).indexOf(rangeOf(cell).first)) + 1;
}

bool ZrDbTable::needsEvaluation() const
{
    // Only asks whether fields would change; evaluateFields writes the results into the table.
    return zr::CellFields(*this).hasChanges();
}
bool ZrDbTable::evaluateFields()
{
    return zr::CellFields(*this).apply(*this);
}
