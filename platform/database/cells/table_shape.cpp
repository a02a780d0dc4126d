// Tables as entities: drawn, moved, taken by their grips, filed.
#include <algorithm>
#include <cmath>

#include "database/cells/cell_fields.h"
#include "database/cells/filed_looks.h"
#include "database/cells/table_picture.h"
#include "database/curves/snap_points.h"
#include "database/dimensions/size_picture.h"
#include "database/entity/front.h"
#include "database/fields/background.h"
#include "database/text/paragraph_codes.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbField.h"
#include "database/ZrDbSolid.h"
#include "database/ZrDbTable.h"
#include "geometry/matrices.h"
#include "geometry/plane.h"
#include "gi/ZrGiWorldDraw.h"

using Status = Zorv::ErrorStatus;
using Data = zr::TableData;

// Gives a reference that can be written to even from a const table, so the const methods below
// must only read through it.
static Data& data(const ZrDbTable* table)
{
    return zr::dataOf(table);
}

// What is held

using zr::Fields;
using zr::fields;

// A flag goes ahead of the value, and the value follows only if the flag is set. When reading, the
// flag from the file decides: a missing value is made to be filled, and one that is held but was
// not filed is dropped.
template <class T> static void fields(Fields& f, std::optional<T>& value)
{
    bool isThere = value.has_value();
    f(0, isThere);
    if (isThere)
        fields(f, value ? *value : value.emplace());
    else
        value.reset();
}

// One run of calls serves both reading and writing, so their order is the filed form itself.
static void fields(Fields& f, TableCellLook& look)
{
    f(0, look.textStyle);
    f(0, look.textHeight);
    f.byte(0, look.alignment);
    for (auto* const color : {&look.textColor, &look.fill})
        fields(f, *color);
    for (auto& rule : look.rules)
        fields(f, rule);
}

static void fields(Fields& f, TableCellBlock& block)
{
    f(0, block.block);
    f(0, block.scale);
    f.reads() ? void(block.attributes = zr::readValues(*f.filer()))
              : zr::writeValues(*f.filer(), block.attributes);
}

static void fields(Fields& f, zr::FieldCode& field)
{
    f.reads() ? field.in(*f.filer()) : field.out(*f.filer());
}

// Several cells share it, also with copies of the table.
template <class T> static void fields(Fields& f, std::shared_ptr<const T>& shared)
{
    // What is shared is const, so the filing works on a copy. When writing, the pointer must not
    // be null; callers test their bits in the leading byte first. Reading makes a new object each
    // time, so cells that shared one before don't share it afterwards.
    T own = f.reads() ? T() : *shared;
    fields(f, own);
    if (f.reads())
        shared = std::make_shared<const T>(std::move(own));
}

namespace Holds
{
// Bits of one filed byte. The turns are multiplied by 8 and so take the bits 8 and 16, below
// Further. A cell with a block and a look, turned three times, gives 2 + 4 + 3 * 8 = 30.
constexpr int Field = 1, Block = 2, Look = 4, Turns = 8, Further = 32; // turns themselves, from 0 to 3
}

// Gives only the bits that a single content can have; the cell adds those for its look, turns and
// further contents.
static int held(const zr::CellContent& content)
{
    return (content.field ? Holds::Field : 0) | (content.block ? Holds::Block : 0);
}

// The text is filed in any case, field and block only by their bits. Reading doesn't clear a field
// or block whose bit is missing, so it needs a fresh content.
static void fields(Fields& f, int holds, zr::CellContent& content)
{
    f(0, content.text);
    if (holds & Holds::Field)
        fields(f, content.field);
    if (holds & Holds::Block)
        fields(f, content.block);
}

// The first content shares its leading byte with the cell. The layout and the list of further
// contents are filed only if they differ from the plain case, which keeps most simple cells down
// to that byte and their text.
static void fields(Fields& f, zr::TableCell& cell)
{
    const bool isPlain = !cell.further && cell.layout == ZrDbTable::kFlow;
    int holds = held(cell) | (cell.look ? Holds::Look : 0) | cell.quarterTurns * Holds::Turns |
                (isPlain ? 0 : Holds::Further);
    f.byte(0, holds);
    // Takes the turns back out of the byte: 30 / 8 % 4 is 3, and with Further set 62 / 8 is 7,
    // which % 4 is 3 again. When writing, this gives back the same number as long as the turns are
    // from 0 to 3.
    cell.quarterTurns = static_cast<std::uint8_t>(holds / Holds::Turns % 4);
    fields(f, holds, cell);
    if (holds & Holds::Look)
        fields(f, cell.look);
    if (!(holds & Holds::Further))
        return;
    f.byte(0, cell.layout);
    // The held list is shared and const, so the filing works on a copy of it.
    auto further = cell.further ? *cell.further : std::vector<zr::CellContent>();
    f.list(further, [&](zr::CellContent& content) {
        int has = held(content);
        f.byte(0, has);
        fields(f, has, content);
    });
    // An empty list leaves the pointer null, because a pointer that is set is what makes a cell
    // count as not plain.
    if (f.reads() && !further.empty())
        cell.further = std::make_shared<const std::vector<zr::CellContent>>(std::move(further));
}

static bool hasField(const zr::TableCell& cell)
{
    for (int i = 0; i < cell.count(); ++i)
        if (cell.content(i).field)
            return true;
    return false;
}

static void fields(Fields& f, std::optional<bool>& choice)
{
    // Three states in one byte: 0 for no choice, 1 for false, 2 for true.
    int number = choice ? *choice + 1 : 0;
    f.byte(0, number);
    choice = number ? std::optional(number > 1) : std::nullopt;
}

// These filers keep the wanted heights of the rows as well; with the others, reading starts them
// at 0.
static bool isInMemory(const ZrDbDwgFiler& filer)
{
    const int type = filer.filerType();
    return type == ZrDbDwgFiler::kUndo || type == ZrDbDwgFiler::kCopy || type == ZrDbDwgFiler::kTranslation;
}

// Sizes must be finite and above 0, because stretching divides by their sum and the search for a
// cell needs ends that rise.
static bool areSizes(const std::vector<double>& sizes)
{
    return !sizes.empty() && sizes.size() <= ZrDbTable::mostCells &&
           std::ranges::all_of(sizes, [](double size) { return std::isfinite(size) && size > 0; });
}

void Data::fields(Fields& f)
{
    ZrDbImpEntity::fields(f);
    const ZrDbDwgFiler* const filer = f.filer();
    if (!filer)
        return; // exchange files have a form of their own
    f(0, plane);
    f(0, position);
    f(0, direction);
    f(0, scale);
    f(0, style);
    ::fields(f, hasTitle);
    ::fields(f, hasHeader);
    // Sizes are read into copies, so a refused list leaves the held heights, widths and cells
    // matching each other.
    std::vector<double> rows = heights, columns = widths;
    for (std::vector<double>* const sizes : {&rows, &columns})
        f.list(*sizes, [&](double& size) { f(0, size); });
    // The sizes must be checked and the cells made before the cells are read, since their number
    // is not filed but follows from rows times columns: 3 rows and 4 columns need at least 12
    // bytes left. The test of the scale is written with a negation so that it also refuses a NaN.
    if (f.reads()) {
        // A cell takes two bytes at least, so a damaged count can't ask for more memory than the file is
        // worth.
        if (!areSizes(rows) || !areSizes(columns) || rows.size() * columns.size() > filer->bytesLeft() ||
            !(scale > 0))
            return f.refuse();
        heights = std::move(rows);
        widths = std::move(columns);
        wantedHeights.assign(heights.size(), 0);
        cells.assign(heights.size() * widths.size(), {});
    }
    // No count is filed here: the list has one entry for each row, and reading has just given it
    // that length.
    if (isInMemory(*filer))
        for (double& height : wantedHeights)
            f(0, height);
    for (zr::TableCell& cell : cells)
        ::fields(f, cell);
    std::vector<ZrCellRange> ranges = m_merged;
    f.list(ranges, [&](ZrCellRange& range) {
        for (int* const value : {&range.first.row, &range.first.column, &range.last.row, &range.last.column})
            f(0, *value);
    });
    if (!f.reads())
        return;
    // Reading can only set this flag, not clear it.
    mayHaveFields |= std::ranges::any_of(cells, hasField);
    // The ranges read go through merge instead of straight into the list, so one that it turns
    // down makes the whole reading refused. This has to wait until sizes and cells are in place.
    mergeOnly({});
    for (const ZrCellRange& range : ranges)
        if (!merge(range))
            f.refuse();
}

// Picture

unsigned ZrDbTable::subSetAttributes(ZrGiDrawableTraits* traits)
{
    return ZrDbEntity::subSetAttributes(traits) | ZrGiAttribute::Nests | ZrGiAttribute::Compound;
}

bool ZrDbTable::subWorldDraw(ZrGiWorldDraw* draw)
{
    // A block may show a table that shows the block.
    static thread_local std::vector<const ZrDbTable*> shown;
    // Ends the circle: if the table is already being drawn further up on this thread, the inner
    // one draws nothing and reports that it is done.
    if (std::ranges::find(shown, this) != shown.end())
        return true;
    shown.push_back(this);
    const auto show = [&](ZrDbEntity& piece) {
        ZrGiSubEntityTraits& traits = draw->subEntityTraits();
        const unsigned flags = traits.drawFlags();
        // Solids go behind the other pieces. The flags are put back after each piece, so the next
        // one doesn't inherit this.
        if (ZrDbSolid::cast(&piece))
            traits.setDrawFlags(flags | ZrGiDrawFlag::BehindOthers);
        draw->geometry().draw(&piece);
        traits.setDrawFlags(flags);
    };
    // Set once on entering a cell, the marker holds for all pieces that follow until the next
    // call; 0 stands for pieces that belong to no cell.
    const auto mark = [&](std::optional<ZrCell> cell) {
        draw->subEntityTraits().setSelectionMarker(cell ? markerOf(*cell) : 0);
    };
    const bool marksFields = zr::showsFieldMarks(*draw);
    const auto showWithField = [&](ZrDbEntity& text) {
        ZrArray<ZrGePoint3d> corners;
        // The mark is drawn before the text it belongs to. The cast relies on the picture handing
        // only paragraph texts to this function.
        if (marksFields) {
            static_cast<const ZrDbMText&>(text).getBoundingPoints(corners);
            zr::markField(corners, *draw);
        }
        show(text);
    };
    zr::TablePicture(*this).show(show, showWithField, mark);
    shown.pop_back();
    return true;
}

Status ZrDbTable::subGetSubentPathsAtGsMarker(ZrDb::SubentType type, long long marker, const ZrGePoint3d&,
                                              const ZrGeMatrix3d&, ZrArray<ZrDbFullSubentPath>& paths) const
{
    if (type != ZrDb::kClassSubentType)
        return Zorv::eNotApplicable;
    // Marker 0 belongs to no cell, so the valid ones run from 1 to the number of cells: 1 to 12
    // for 3 rows and 4 columns.
    if (marker < 1 || marker > static_cast<long long>(data(this).cells.size()))
        return Zorv::eBadArgument;
    paths.append(ZrDbFullSubentPath(objectId(), {type, marker}));
    return Zorv::eOk;
}

Status ZrDbTable::subGetGsMarkersAtSubentPath(const ZrDbFullSubentPath& path,
                                              ZrArray<long long>& markers) const
{
    if (path.subentId().type() != ZrDb::kClassSubentType)
        return Zorv::eNotApplicable;
    markers.append(path.subentId().index());
    return Zorv::eOk;
}

Status ZrDbTable::subExplode(ZrArray<void*>& pieces) const
{
    // A piece is only lent and its place is used again for the next one, so a clone is kept. The
    // clones are handed over to the caller as plain pointers.
    const auto keep = [&](ZrDbEntity& piece) { pieces.append(ZrDbEntity::cast(piece.clone())); };
    zr::TablePicture(*this).show(keep, keep, [](std::optional<ZrCell>) {});
    return Zorv::eOk;
}

std::vector<ZrString> zr::piecesWithFields(const ZrDbTable& table)
{
    std::vector<ZrString> shown;
    // Follows the picture as it is shown: enter sets the cell before its contents come, and
    // addField depends on that.
    const TableCell* cell = nullptr;
    int content = 0; // of that cell, which comes next
    const auto enter = [&](std::optional<ZrCell> next) {
        cell = next ? &dataOf(&table).cells[dataOf(&table).indexOf(*next)] : nullptr;
        content = 0;
    };
    const auto add = [&](ZrDbEntity& piece) { shown.push_back(zrdbShownText(&piece)); };
    const auto addField = [&](ZrDbEntity& piece) {
        // Passes over contents that show no field. With a text, a field, a block and a field, the
        // first call takes content 1 and the second content 3. There is no test for the end, so
        // the picture must report exactly those contents for which showsField is true, in the same
        // order.
        while (!TablePicture::showsField(cell->content(content)))
            ++content;
        const FieldCode& field = *cell->content(content++).field;
        shown.push_back(field.typedAfterEdit(zrdbShownText(&piece), FieldCode::Values::WithoutCodes));
    };
    TablePicture(table).show(add, addField, enter);
    return shown;
}

// Place

// Position, then round the table: along its first row, and back along the last.
static std::array<ZrGePoint3d, 4> cornersOf(const ZrDbTable& table)
{
    // The order gives the corners their numbers for grips and stretching: 0 and 1 are on the first
    // row, 2 and 3 on the last, 0 and 3 at the left, 1 and 2 at the right.
    const zr::TableGrid grid(table);
    return {grid.corner(0, 0), grid.corner(grid.width(), 0), grid.corner(grid.width(), grid.height()),
            grid.corner(0, grid.height())};
}

Status ZrDbTable::subGetGeomExtents(ZrDbExtents& extents) const
{
    extents = {};
    for (const ZrGePoint3d& corner : cornersOf(*this))
        extents.grow(corner);
    return Zorv::eOk;
}
Status ZrDbTable::subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const
{
    plane = ZrGePlane(position(), normal());
    planarity = ZrDb::kPlanar;
    return Zorv::eOk;
}
void ZrDbTable::subGetEcs(ZrGeMatrix3d& matrix) const
{
    matrix = ZrGeMatrix3d::planeToWorld(normal());
}

bool ZrDbTable::cellAt(const ZrGePoint3d& point, ZrCell& cell) const
{
    const zr::TableGrid grid(*this);
    const ZrGeVector3d from = point - grid.origin;
    // Only the parts along the table's own axes count, so a point off its plane is taken as if it
    // were dropped straight onto it.
    const double along = from.dotProduct(grid.x), upwards = from.dotProduct(grid.up());
    // The first end beyond the place closes the cell. With ends 0, 10 and 30, place 12 gives 1,
    // and so does 10 itself, as a line belongs to the cell behind it. Before 0 or from 30 on, the
    // result is -1.
    const auto indexIn = [](const std::vector<double>& ends, double place) {
        const auto behind = std::ranges::upper_bound(ends, place);
        return behind == ends.end() ? -1 : static_cast<int>(behind - ends.begin()) - 1;
    };
    cell = {indexIn(grid.rows, grid.growsUp ? upwards : -upwards), indexIn(grid.columns, along)};
    // The caller's cell has been overwritten by now, even if the answer is false.
    if (!isCell(cell))
        return false;
    // Within a merged range, its first cell answers for all.
    cell = rangeOf(cell).first;
    return true;
}

// A mirrored one stays readable, in the place of its picture: it is turned from side to side, or from top to
// bottom.
Status ZrDbTable::subTransformBy(const ZrGeMatrix3d& matrix)
{
    Data& table = data(this);
    // Taken while the table is unchanged, because the old axes are needed to find what the matrix
    // does to each of them.
    const zr::TableGrid before(*this);
    const ZrGeVector3d x = matrix * before.x, up = matrix * before.up();
    bool isMirrored = false;
    if (!(x.length() > 0) || !zr::transformFront(table.plane, matrix, isMirrored))
        return Zorv::eSingular;
    table.direction = x.normal();
    table.position = matrix * table.position;
    const ZrGeVector3d newUp = normal().crossProduct(table.direction);
    // Only the part at right angles to the new rows counts, as the table can't slant: if up
    // becomes (0.5, 2) while the rows stay level, the height factor is 2.
    const double higher = std::fabs(up.dotProduct(newUp));
    const auto exact = [](double factor) { // turning and moving keep all sizes
        // A rotation may yield a factor like 0.9999999999999998. Taken as 1, it leaves the sizes
        // untouched, however often the table is turned.
        return std::fabs(factor - 1) < 1e-12 ? 1 : factor;
    };
    for (double& width : table.widths)
        width *= exact(x.length());
    for (std::vector<double>* const heights : {&table.heights, &table.wantedHeights})
        for (double& height : *heights)
            height *= exact(higher);
    table.scale *= exact(higher);
    zr::changeWordsInCells(table, [=](const ZrString& words) { return zr::withHeights(words, higher); });
    // If the old up still points to the side of the new one, the picture isn't mirrored and the
    // table is finished.
    if (up.dotProduct(newUp) > 0)
        return Zorv::eOk;
    // Turned from side to side: the position goes to the other end of the row before the direction
    // is reversed. Mirrored at x = 0, a table 30 wide at (0, 0) runs towards -x; it ends at (-30,
    // 0) with direction (1, 0).
    if (zr::readable(table.direction, normal()) != table.direction) {
        table.position += table.direction * width();
        table.direction.negate();
    } else {
        // Turned from top to bottom: the rows lie on the wrong side of the position, so it moves
        // across them to the opposite edge, by the height already scaled.
        table.position += newUp * (before.growsUp ? -height() : height());
    }
    return Zorv::eOk;
}

// Grips

namespace
{
constexpr int cornerCount = 4;

// All sizes keep their proportions, and a 0 stays 0. The old total must not be 0.
void stretch(std::vector<double>& sizes, double from, double to)
{
    for (double& size : sizes)
        size *= to / from;
}

// The line behind a row or column goes from one neighbour to the other.
bool moveLine(std::vector<double>& sizes, std::size_t line, double way)
{
    // Both neighbours must keep a size above 0, and their sum stays the same: 10 and 20 moved by 4
    // become 14 and 16, while a way of 20 is refused before anything changes.
    if (!(sizes[line] + way > 0) || !(sizes[line + 1] - way > 0))
        return false;
    sizes[line] += way;
    sizes[line + 1] -= way;
    return true;
}
bool moveRowLine(Data& table, std::size_t line, double way)
{
    // The test of the index comes first, since moveLine reads the size behind the line without a
    // check.
    if (line + 1 >= table.heights.size() || !moveLine(table.heights, line, way))
        return false;
    table.wantedHeights[line] = table.wantedHeights[line + 1] = 0;
    return true;
}
} // namespace

Status ZrDbTable::subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>&, ZrArray<int>&) const
{
    const zr::TableGrid grid(*this);
    subGetStretchPoints(points);
    // The outer ends are left out, being covered by the corners. Three columns and two rows give
    // grips 0 to 3 for corners, 4 and 5 for column lines and 6 for the row line; moving the grips
    // counts on this order.
    for (std::size_t i = 1; i + 1 < grid.columns.size(); ++i)
        points.append(grid.corner(grid.columns[i], 0));
    for (std::size_t i = 1; i + 1 < grid.rows.size(); ++i)
        points.append(grid.corner(0, grid.rows[i]));
    return Zorv::eOk;
}

Status ZrDbTable::subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    Data& table = data(this);
    // Grip 0 is the position and moves the whole table, whatever other grips are caught with it.
    if (indices.contains(0)) {
        table.position += offset;
        return Zorv::eOk;
    }
    const zr::TableGrid grid(*this);
    const double along = offset.dotProduct(grid.x), up = offset.dotProduct(grid.up());
    const double onwards = grid.growsUp ? up : -up;
    ZrArray<int> corners;
    for (const int index : indices) {
        const auto line = static_cast<std::size_t>(index - cornerCount);
        const std::size_t ofColumns = table.widths.size() - 1;
        if (index < cornerCount)
            corners.append(index);
        else if (!(line < ofColumns ? moveLine(table.widths, line, along)
                                    : moveRowLine(table, line - ofColumns, onwards)))
            return Zorv::eNotApplicable;
    }
    // Stretching fits the rows itself, so nothing is left to do after it.
    if (!corners.isEmpty())
        return subMoveStretchPointsAt(corners, offset);
    zr::fitRows(*this); // narrower columns take more lines
    return Zorv::eOk;
}

Status ZrDbTable::subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const
{
    for (const ZrGePoint3d& corner : cornersOf(*this))
        points.append(corner);
    return Zorv::eOk;
}

// All corners: it moves. Else the sides move of which both ends, or a single corner, were caught.
Status ZrDbTable::subMoveStretchPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    Data& table = data(this);
    const auto hasAny = [&](int one, int other) { return indices.contains(one) || indices.contains(other); };
    const bool first = hasAny(0, 1), last = hasAny(2, 3), left = hasAny(0, 3), right = hasAny(1, 2);
    // Two opposite corners touch all four sides between them, so they move the table just as all
    // four do.
    if (first && last && left && right) {
        table.position += offset;
        return Zorv::eOk;
    }
    const zr::TableGrid grid(*this);
    const ZrGeVector3d onwards = grid.growsUp ? grid.up() : -grid.up();
    // With both sides caught, or neither, the width stays: corners 0 and 1 together move only the
    // first row's edge.
    const double along = left == right ? 0 : offset.dotProduct(grid.x);
    const double down = first == last ? 0 : offset.dotProduct(onwards);
    // Moving the left side inwards takes width away: 30 wide and 5 along leaves 25.
    const double width = grid.width() + (right ? along : -along),
                 height = grid.height() + (last ? down : -down);
    if (!(width > 0) || !(height > 0))
        return Zorv::eNotApplicable;
    stretch(table.widths, grid.width(), width);
    stretch(table.heights, grid.height(), height);
    stretch(table.wantedHeights, grid.height(), height);
    // The position follows only if its own side was caught, which keeps the opposite side where it
    // is.
    table.position += grid.x * (left ? along : 0) + onwards * (first ? down : 0);
    // Rows that became too low for their texts grow again, so the height may end up greater than
    // the pointer asked for.
    zr::fitRows(*this);
    return Zorv::eOk;
}

// Ends are the corners of the cell at the pointer.
Status ZrDbTable::subGetOsnapPoints(int mode, long long, const ZrGePoint3d& pick, const ZrGePoint3d&,
                                    const ZrGeMatrix3d&, ZrArray<ZrGePoint3d>& points, ZrArray<int>&,
                                    const ZrGeMatrix3d&) const
{
    if (mode == zr::SnapInsertion)
        points.append(position());
    if (mode != zr::SnapEnd)
        return Zorv::eOk;
    subGetStretchPoints(points);
    if (ZrCell cell; cellAt(pick, cell)) {
        const zr::TableGrid grid(*this);
        // For a merged cell this is the box of the whole range, so its inner lines offer no ends.
        const zr::TableGrid::Box box = grid.boxOf(rangeOf(cell));
        for (const ZrGePoint2d corner :
             {box.low, ZrGePoint2d(box.high.x, box.low.y), box.high, ZrGePoint2d(box.low.x, box.high.y)})
            points.append(grid.at(corner.x, corner.y));
    }
    return Zorv::eOk;
}
