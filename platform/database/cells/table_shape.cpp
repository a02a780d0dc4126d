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

static Data& data(const ZrDbTable* table)
{
    return zr::dataOf(table);
}

// Filing

static void writeLook(ZrDbDwgFiler& filer, const TableCellLook& look)
{
    filer.writeHardPointerId(look.textStyle);
    filer.writeReal(look.textHeight);
    filer.writeByte(static_cast<std::uint8_t>(look.alignment));
    for (const auto& color : {look.textColor, look.fill}) {
        filer.writeBool(color.has_value());
        if (color)
            zr::writeColor(filer, *color);
    }
    for (const auto& rule : look.rules) {
        filer.writeBool(rule.has_value());
        if (rule)
            zr::writeRule(filer, *rule);
    }
}

static TableCellLook readLook(ZrDbDwgFiler& filer)
{
    TableCellLook look;
    look.textStyle = filer.readHardPointerId();
    look.textHeight = filer.readReal();
    look.alignment = filer.readByte();
    for (auto* const color : {&look.textColor, &look.fill})
        if (filer.readBool())
            *color = zr::readColor(filer);
    for (auto& rule : look.rules)
        if (filer.readBool())
            rule = zr::readRule(filer);
    return look;
}

static void writeBlock(ZrDbDwgFiler& filer, const TableCellBlock& block)
{
    filer.writeHardPointerId(block.block);
    filer.writeReal(block.scale);
    zr::writeValues(filer, block.attributes);
}

static TableCellBlock readBlock(ZrDbDwgFiler& filer)
{
    TableCellBlock block;
    block.block = filer.readHardPointerId();
    block.scale = filer.readReal();
    block.attributes = zr::readValues(filer);
    return block;
}

namespace
{
namespace Holds
{
constexpr int Field = 1, Block = 2, Look = 4, Turns = 8, Further = 32; // turns themselves, from 0 to 3
}
} // namespace

static int held(const zr::CellContent& content)
{
    return (content.field ? Holds::Field : 0) | (content.block ? Holds::Block : 0);
}

static void writeContent(ZrDbDwgFiler& filer, const zr::CellContent& content)
{
    filer.writeText(content.text);
    if (content.field)
        content.field->out(filer);
    if (content.block)
        writeBlock(filer, *content.block);
}

static void readContent(ZrDbDwgFiler& filer, int holds, zr::CellContent& content)
{
    content.text = filer.readText();
    if (holds & Holds::Field) {
        zr::FieldCode field;
        field.in(filer);
        content.field = std::make_shared<const zr::FieldCode>(std::move(field));
    }
    if (holds & Holds::Block)
        content.block = std::make_shared<const TableCellBlock>(readBlock(filer));
}

static void writeCell(ZrDbDwgFiler& filer, const zr::TableCell& cell)
{
    const bool isPlain = !cell.further && cell.layout == ZrDbTable::kFlow;
    filer.writeByte(static_cast<std::uint8_t>(held(cell) | (cell.look ? Holds::Look : 0) |
                                              cell.quarterTurns * Holds::Turns |
                                              (isPlain ? 0 : Holds::Further)));
    writeContent(filer, cell);
    if (cell.look)
        writeLook(filer, *cell.look);
    if (isPlain)
        return;
    filer.writeByte(cell.layout);
    filer.writeUInt(static_cast<std::uint64_t>(cell.count()) - 1);
    for (int i = 1; i < cell.count(); ++i) {
        filer.writeByte(static_cast<std::uint8_t>(held(cell.content(i))));
        writeContent(filer, cell.content(i));
    }
}

static zr::TableCell readCell(ZrDbDwgFiler& filer)
{
    zr::TableCell cell;
    const int holds = filer.readByte();
    cell.quarterTurns = static_cast<std::uint8_t>(holds / Holds::Turns % 4);
    readContent(filer, holds, cell);
    if (holds & Holds::Look)
        cell.look = std::make_shared<const TableCellLook>(readLook(filer));
    if (!(holds & Holds::Further))
        return cell;
    cell.layout = static_cast<ZrDbTable::ContentLayout>(filer.readByte());
    std::vector<zr::CellContent> further;
    for (std::uint64_t left = filer.readUInt(); left && filer.filerStatus() == Zorv::eOk; --left)
        readContent(filer, filer.readByte(), further.emplace_back());
    if (!further.empty())
        cell.further = std::make_shared<const std::vector<zr::CellContent>>(std::move(further));
    return cell;
}

static std::uint8_t asByte(std::optional<bool> value)
{
    return value ? *value + 1 : 0;
}
static std::optional<bool> fromByte(std::uint8_t byte)
{
    return byte ? std::optional(byte > 1) : std::nullopt;
}

static bool isInMemory(const ZrDbDwgFiler& filer)
{
    const int type = filer.filerType();
    return type == ZrDbDwgFiler::kUndo || type == ZrDbDwgFiler::kCopy || type == ZrDbDwgFiler::kTranslation;
}

void ZrDbTable::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbEntity::dwgOutFields(filer);
    const Data& table = data(this);
    table.plane.out(filer);
    filer->writePoint(table.position);
    filer->writeVector(table.direction);
    filer->writeReal(table.scale);
    filer->writeHardPointerId(table.style);
    filer->writeByte(asByte(table.hasTitle));
    filer->writeByte(asByte(table.hasHeader));
    for (const std::vector<double>* const sizes : {&table.heights, &table.widths}) {
        filer->writeUInt(sizes->size());
        for (const double size : *sizes)
            filer->writeReal(size);
    }
    if (isInMemory(*filer))
        for (const double height : table.wantedHeights)
            filer->writeReal(height);
    for (const zr::TableCell& cell : table.cells)
        writeCell(*filer, cell);
    filer->writeUInt(table.merged().size());
    for (const ZrCellRange& range : table.merged())
        for (const int value : {range.first.row, range.first.column, range.last.row, range.last.column})
            filer->writeInt(value);
}

static bool readSizes(ZrDbDwgFiler& filer, std::vector<double>& sizes)
{
    const std::uint64_t count = filer.readUInt();
    if (count == 0 || count > ZrDbTable::mostCells || count > filer.bytesLeft())
        return false;
    sizes.resize(count);
    for (double& size : sizes)
        size = filer.readReal();
    return std::ranges::all_of(sizes, [](double size) { return std::isfinite(size) && size > 0; });
}

// A cell takes two bytes at least, so a damaged count can't ask for more memory than the file is worth.
Status ZrDbTable::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbEntity::dwgInFields(filer);
    Data& table = data(this);
    table.plane.in(filer);
    table.position = filer->readPoint();
    table.direction = filer->readVector();
    table.scale = filer->readReal();
    table.style = filer->readHardPointerId();
    table.hasTitle = fromByte(filer->readByte());
    table.hasHeader = fromByte(filer->readByte());
    std::vector<double> heights, widths;
    const bool isSound = readSizes(*filer, heights) && readSizes(*filer, widths) &&
                         heights.size() * widths.size() <= filer->bytesLeft() && table.scale > 0;
    if (!isSound) {
        filer->setFilerStatus(Zorv::eUnreadable);
        return filer->filerStatus();
    }
    table.heights = std::move(heights);
    table.widths = std::move(widths);
    table.wantedHeights.assign(table.heights.size(), 0);
    if (isInMemory(*filer))
        for (double& height : table.wantedHeights)
            height = filer->readReal();
    table.cells.clear();
    table.cells.resize(table.heights.size() * table.widths.size());
    for (zr::TableCell& cell : table.cells) {
        cell = readCell(*filer);
        for (int i = 0; i < cell.count(); ++i)
            table.mayHaveFields |= cell.content(i).field != nullptr;
    }
    table.mergeOnly({});
    for (std::uint64_t left = filer->readUInt(); left && filer->filerStatus() == Zorv::eOk; --left) {
        ZrCellRange range;
        for (int* const value : {&range.first.row, &range.first.column, &range.last.row, &range.last.column})
            *value = static_cast<int>(filer->readInt());
        if (!table.merge(range))
            filer->setFilerStatus(Zorv::eUnreadable);
    }
    return filer->filerStatus();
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
    if (std::ranges::find(shown, this) != shown.end())
        return true;
    shown.push_back(this);
    const auto show = [&](ZrDbEntity& piece) {
        ZrGiSubEntityTraits& traits = draw->subEntityTraits();
        const unsigned flags = traits.drawFlags();
        if (ZrDbSolid::cast(&piece))
            traits.setDrawFlags(flags | ZrGiDrawFlag::BehindOthers);
        draw->geometry().draw(&piece);
        traits.setDrawFlags(flags);
    };
    const auto mark = [&](std::optional<ZrCell> cell) {
        draw->subEntityTraits().setSelectionMarker(cell ? markerOf(*cell) : 0);
    };
    const bool marksFields = zr::showsFieldMarks(*draw);
    const auto showWithField = [&](ZrDbEntity& text) {
        ZrArray<ZrGePoint3d> corners;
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
    const auto keep = [&](ZrDbEntity& piece) { pieces.append(ZrDbEntity::cast(piece.clone())); };
    zr::TablePicture(*this).show(keep, keep, [](std::optional<ZrCell>) {});
    return Zorv::eOk;
}

std::vector<ZrString> zr::piecesWithFields(const ZrDbTable& table)
{
    std::vector<ZrString> shown;
    const TableCell* cell = nullptr;
    int content = 0; // of that cell, which comes next
    const auto enter = [&](std::optional<ZrCell> next) {
        cell = next ? &dataOf(&table).cells[dataOf(&table).indexOf(*next)] : nullptr;
        content = 0;
    };
    const auto add = [&](ZrDbEntity& piece) { shown.push_back(zrdbShownText(&piece)); };
    const auto addField = [&](ZrDbEntity& piece) {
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
    const double along = from.dotProduct(grid.x), upwards = from.dotProduct(grid.up());
    const auto indexIn = [](const std::vector<double>& ends, double place) {
        const auto behind = std::ranges::upper_bound(ends, place);
        return behind == ends.end() ? -1 : static_cast<int>(behind - ends.begin()) - 1;
    };
    cell = {indexIn(grid.rows, grid.growsUp ? upwards : -upwards), indexIn(grid.columns, along)};
    if (!isCell(cell))
        return false;
    cell = rangeOf(cell).first;
    return true;
}

// A mirrored one stays readable, in the place of its picture: it is turned from side to side, or from top to
// bottom.
Status ZrDbTable::subTransformBy(const ZrGeMatrix3d& matrix)
{
    Data& table = data(this);
    const zr::TableGrid before(*this);
    const ZrGeVector3d x = matrix * before.x, up = matrix * before.up();
    bool isMirrored = false;
    if (!(x.length() > 0) || !zr::transformFront(table.plane, matrix, isMirrored))
        return Zorv::eSingular;
    table.direction = x.normal();
    table.position = matrix * table.position;
    const ZrGeVector3d newUp = normal().crossProduct(table.direction);
    const double higher = std::fabs(up.dotProduct(newUp));
    const auto exact = [](double factor) { // turning and moving keep all sizes
        return std::fabs(factor - 1) < 1e-12 ? 1 : factor;
    };
    for (double& width : table.widths)
        width *= exact(x.length());
    for (std::vector<double>* const heights : {&table.heights, &table.wantedHeights})
        for (double& height : *heights)
            height *= exact(higher);
    table.scale *= exact(higher);
    zr::changeWordsInCells(table, [=](const ZrString& words) { return zr::withHeights(words, higher); });
    if (up.dotProduct(newUp) > 0)
        return Zorv::eOk;
    if (zr::readable(table.direction, normal()) != table.direction) {
        table.position += table.direction * width();
        table.direction.negate();
    } else {
        table.position += newUp * (before.growsUp ? -height() : height());
    }
    return Zorv::eOk;
}

// Grips

namespace
{
constexpr int cornerCount = 4;

void stretch(std::vector<double>& sizes, double from, double to)
{
    for (double& size : sizes)
        size *= to / from;
}

// The line behind a row or column goes from one neighbour to the other.
bool moveLine(std::vector<double>& sizes, std::size_t line, double way)
{
    if (!(sizes[line] + way > 0) || !(sizes[line + 1] - way > 0))
        return false;
    sizes[line] += way;
    sizes[line + 1] -= way;
    return true;
}
bool moveRowLine(Data& table, std::size_t line, double way)
{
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
    for (std::size_t i = 1; i + 1 < grid.columns.size(); ++i)
        points.append(grid.corner(grid.columns[i], 0));
    for (std::size_t i = 1; i + 1 < grid.rows.size(); ++i)
        points.append(grid.corner(0, grid.rows[i]));
    return Zorv::eOk;
}

Status ZrDbTable::subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    Data& table = data(this);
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
    if (first && last && left && right) {
        table.position += offset;
        return Zorv::eOk;
    }
    const zr::TableGrid grid(*this);
    const ZrGeVector3d onwards = grid.growsUp ? grid.up() : -grid.up();
    const double along = left == right ? 0 : offset.dotProduct(grid.x);
    const double down = first == last ? 0 : offset.dotProduct(onwards);
    const double width = grid.width() + (right ? along : -along),
                 height = grid.height() + (last ? down : -down);
    if (!(width > 0) || !(height > 0))
        return Zorv::eNotApplicable;
    stretch(table.widths, grid.width(), width);
    stretch(table.heights, grid.height(), height);
    stretch(table.wantedHeights, grid.height(), height);
    table.position += grid.x * (left ? along : 0) + onwards * (first ? down : 0);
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
        const zr::TableGrid::Box box = grid.boxOf(rangeOf(cell));
        for (const ZrGePoint2d corner :
             {box.low, ZrGePoint2d(box.high.x, box.low.y), box.high, ZrGePoint2d(box.low.x, box.high.y)})
            points.append(grid.at(corner.x, corner.y));
    }
    return Zorv::eOk;
}
