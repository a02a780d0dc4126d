// What the records of symbol tables put into exchange files, beside their names.
#include "database/exchange/fields.h"
#include "database/exchange/others/usual_entries.h"
#include "database/exchange/record_data.h"

#include <algorithm>

#include "database/dimensions/own_values.h"
#include "database/header_methods.h"
#include "database/symbol_records.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLinetypeTableRecord.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "database/ZrDbUCSTableRecord.h"
#include "database/ZrDbViewportTableRecord.h"

namespace zr
{

// Names such as "site|walls" are allowed with these marks alone: it belongs to a reference, which was found.
static int marksOfReference(const FieldWriter& f, const ZrDbSymbolTableRecord& record)
{
    // A list gets no marks, and neither does a record of the drawing itself, so 0 comes out for
    // both. The callers join the result to group 70.
    return !f.isList() && record.isDependent() ? BlockFlag::Dependent | BlockFlag::Found : 0;
}

// What the layer looks like in one viewport begins with that viewport. The codes are the next ones after
// those of the layer itself.
constexpr int overriddenViewport = 331;

// The viewport has to come first, because readOverrides cuts the groups at this code. What the
// viewport leaves as it is in the layer is not written, so a missing group means "as in the
// layer". The 1 given to writeColor moves the colour from 62 to 63, where readOverride looks for
// it.
static void fields(FieldWriter& f, const ZrDbLayerOverride& own)
{
    f.put(overriddenViewport, own.viewport);
    if (own.color)
        writeColor(f.out, *own.color, 1);
    if (own.linetype)
        f.put(348, *own.linetype);
    if (own.lineWeight)
        f.put(371, *own.lineWeight);
    if (own.plotStyle)
        f.put(391, *own.plotStyle);
    if (own.transparency)
        f.put(441, own.transparency->word());
}

// Expects the groups of one viewport alone, since it takes the first that it finds with a code.
// These codes differ from those of the layer itself, so neither reader picks up a value of the
// other.
static void readOverride(const FieldReader& f, ZrDbLayerTableRecord& layer)
{
    ZrDbLayerOverride own;
    f.get(overriddenViewport, own.viewport);
    if (f.from.find(63))
        own.color = readColor(f, {}, 1);
    // A null handle counts like a missing group: the linetype stays that of the layer. The same
    // holds for the plot style below.
    if (ZrDbObjectId linetype; f.get(348, linetype) && !linetype.isNull())
        own.linetype = linetype;
    if (auto weight = ZrDb::kDefaultWidth; f.get(371, weight))
        own.lineWeight = weight;
    if (ZrDbObjectId style; f.get(391, style) && !style.isNull())
        own.plotStyle = style;
    if (std::uint32_t word = 0; f.get(441, word))
        own.transparency.emplace().setWord(word);
    layer.setOverrides(own);
}

// Cuts the flat list of groups into runs that begin with 331 and reads them one by one. From 70,
// 62, 331, 63, 331, 371 come two runs, 331 with 63 and 331 with 371; 70 and 62 stand before the
// first run and are passed over.
static void readOverrides(const FieldReader& f, ZrDbLayerTableRecord& layer)
{
    const auto begins = [](const Group& group) { return group.code == overriddenViewport; };
    const std::span<const Group> all = f.from.fields();
    for (auto first = std::ranges::find_if(all, begins); first != all.end();) {
        const auto next = std::find_if(first + 1, all.end(), begins);
        ObjectGroups one;
        // An empty group takes the first place, so the run itself starts at index 1. With three
        // groups in the run, bodyEnd becomes 4.
        one.groups.assign(1, {});
        one.groups.insert(one.groups.end(), first, next);
        one.bodyEnd = one.groups.size();
        readOverride(FieldReader(one, f.finder), layer);
        first = next;
    }
}

// Each layer of others names these.
static ZrDbObjectId orUsual(const FieldWriter& f, const ZrDbLayerTableRecord& layer, ZrDbObjectId own,
                            ZrDbObjectId (*usual)(const ZrDbDatabase&))
{
    // An id of the layer's own wins. The database is tested before it is dereferenced, so a layer
    // that is in no database keeps its null id.
    return own.isNull() && f.out.names() && layer.database() ? usual(*layer.database()) : own;
}

// Serves both directions: F::reads decides at compile time which branch exists. A group that is
// missing on reading mostly leaves the layer as it was, so the layer's present values act as
// defaults.
template <class F> void fields(F& f, ZrDbLayerTableRecord& layer)
{
    using Layer = ZrDbLayerTableRecord;
    if constexpr (F::reads) {
        // The bits add up: 5 is frozen and locked, 2 is VPDFLT alone. Without the group the three
        // settings stay.
        if (int flags = 0; f.get(70, flags)) {
            layer.setIsFrozen(flags & 1);
            layer.setVPDFLT(flags & 2);
            layer.setIsLocked(flags & 4);
        }
        // The sign says whether the layer is off: -3 is colour 3 on a layer that is off. Only the
        // sign matters here; the colour is read on the next line.
        if (int color = 0; f.get(62, color))
            layer.setIsOff(color < 0);
        layer.setColor(readColor(f, layer.color()));
        // The name is asked for first, so that an empty name is told from a missing one. An empty
        // one becomes Continuous, while a missing one does so only if the layer has no linetype
        // yet.
        if (ZrString linetype; f.get(6, linetype) || layer.linetypeObjectId().isNull())
            layer.setLinetypeObjectId(
                f.finder.byName(SymbolKind::Linetype, linetype.empty() ? ZrString(L"Continuous") : linetype));
        // Only without group 440 is the data of others looked at, so it can't replace a
        // transparency that the record states itself.
        if (std::uint32_t word = 0; f.get(440, word)) {
            ZrCmTransparency transparency;
            transparency.setWord(word);
            layer.setTransparency(transparency);
        } else
            readOthersData(f, layer);
        layer.setLineWeight(f.valueOr(370, layer.lineWeight()));
        layer.setPlotStyleName(f.valueOr(390, layer.plotStyleNameId()));
    } else {
        f.put(70, (layer.isFrozen() ? 1 : 0) | (layer.VPDFLT() ? 2 : 0) | (layer.isLocked() ? 4 : 0) |
                      marksOfReference(f, layer));
        const ZrCmColor color = layer.color();
        // An index of 7 is written as -7 if the layer is off, which the reader undoes by its test
        // for less than 0.
        f.put(62, layer.isOff() ? -color.colorIndex() : color.colorIndex());
        // The index above is written for true colours too; 420 adds the exact colour to it.
        if (color.isByRGB())
            f.put(420, color.getRGB());
        if (color.hasNames())
            f.put(430, color.dictionaryKey());
        f.putName(6, layer.linetypeObjectId());
        f.put(440, layer.transparency().word());
        f.put(370, layer.lineWeight());
        f.put(390, orUsual(f, layer, layer.plotStyleNameId(), usualPlotStyle));
    }
    field(f, 290, layer, &Layer::isPlottable, &Layer::setIsPlottable);
    if constexpr (F::reads)
        layer.setMaterialId(f.valueOr(347, layer.materialId()));
    else
        f.put(347, orUsual(f, layer, layer.materialId(), usualMaterial));
    field(f, 71, layer, &Layer::isHidden, &Layer::setIsHidden, false);
    field(f, 72, layer, &Layer::isReconciled, &Layer::setIsReconciled, true);
    if constexpr (F::reads) {
        // An empty description is not written, and a record without group 4 leaves the description
        // that the layer has.
        if (ZrString description; f.get(4, description))
            layer.setDescription(description);
        readOverrides(f, layer);
    } else {
        if (!layer.description().empty())
            f.put(4, layer.description());
        // These go last, because a run reaches up to the next 331 or the end of the record. A
        // layer group put behind them would be counted to the last viewport.
        for (const ZrDbLayerOverride& each : layer.overrides())
            if (!each.viewport.isEffectivelyErased()) // also with its sheet
                fields(f, each);
    }
}

namespace DashFlag
{
// Bits of group 74. Text and Shape exclude each other when written, and so do InPlane and
// Readable; with neither of these two the figure runs along the line. Text in the plane gives 3, a
// readable shape 12.
constexpr int InPlane = 1, Text = 2, Shape = 4, Readable = 8;
}

// The order matters: a dash is followed by its own figure, since the figure's groups don't say
// which dash they belong to.
static void writeDashes(FieldWriter& f, const ZrDbLinetypeTableRecord& linetype)
{
    using Direction = ZrDbLinetypeTableRecord::Figure::Direction;
    f.put(73, linetype.dashCount());
    f.put(40, linetype.patternLength());
    for (int i = 0; i < linetype.dashCount(); ++i) {
        f.put(49, linetype.dashAt(i));
        const auto* const figure = linetype.figureAt(i);
        f.put(74, !figure ? 0
                          : (figure->text.empty() ? DashFlag::Shape : DashFlag::Text) |
                                (figure->direction == Direction::InPlane    ? DashFlag::InPlane
                                 : figure->direction == Direction::Readable ? DashFlag::Readable
                                                                            : 0));
        // A plain dash ends with its 74 of 0; the reader takes that as no figure.
        if (!figure)
            continue;
        f.put(75, figure->shape);
        f.put(340, figure->style);
        f.put(46, figure->scale);
        f.putAngle(50, figure->rotation);
        f.put(44, figure->offset.x);
        f.put(45, figure->offset.y);
        if (!figure->text.empty())
            f.put(9, figure->text);
    }
}

// Counts the dashes by their groups 49; the count in 73 and the length in 40 are not used here.
// Figures are gathered beside the dashes and set at the end.
static void readDashes(FieldReader& f, ZrDbLinetypeTableRecord& linetype)
{
    using Figure = ZrDbLinetypeTableRecord::Figure;
    ZrArray<double> dashes;
    std::vector<std::pair<int, Figure>> figures;
    for (const Group& group : f.from.fields()) {
        if (group.code == 49)
            dashes.append(group.real);
        // The figure belongs to the latest dash: after two groups 49, a 74 of 2 makes a figure for
        // dash 1. A 74 of 0, or one before the first dash, makes none.
        if (group.code == 74 && group.integer && !dashes.isEmpty()) {
            figures.push_back({dashes.length() - 1, {}});
            // If both bits are set, InPlane wins.
            figures.back().second.direction = group.integer & DashFlag::InPlane ? Figure::Direction::InPlane
                                              : group.integer & DashFlag::Readable
                                                  ? Figure::Direction::Readable
                                                  : Figure::Direction::AlongLine;
        }
        // Until a figure has begun there is nothing that these codes could fill in. Later ones go
        // to the latest figure; a plain dash after it brings none of them.
        if (figures.empty())
            continue;
        Figure& figure = figures.back().second;
        switch (group.code) {
        case 75: figure.shape = static_cast<int>(group.integer); break;
        case 340: figure.style = f.finder.byHandle(static_cast<std::uint64_t>(group.integer)); break;
        case 46: figure.scale = group.real; break;
        // The unit turns what stands there into radians: in a file, 45 becomes about 0.785.
        case 50: figure.rotation = group.real * f.from.angleUnit; break;
        case 44: figure.offset.x = group.real; break;
        case 45: figure.offset.y = group.real; break;
        case 9: figure.text = decoded(group.text); break;
        default: break;
        }
    }
    // Dashes go in before the figures, which name them by index.
    linetype.setDashes(dashes);
    for (const auto& [dash, figure] : figures)
        linetype.setFigureAt(dash, figure);
}

template <class F> void fields(F& f, ZrDbLinetypeTableRecord& linetype)
{
    field(f, 3, linetype, &ZrDbLinetypeTableRecord::comments, &ZrDbLinetypeTableRecord::setComments);
    field(f, 71, linetype, &ZrDbLinetypeTableRecord::fitsEnds, &ZrDbLinetypeTableRecord::setFitsEnds, false);
    if constexpr (F::reads) {
        readDashes(f, linetype);
    } else {
        // These two are written for other readers; the branch above takes neither of them.
        f.put(70, marksOfReference(f, linetype));
        f.put(72, 65); // the letter A: the only alignment that there is
        writeDashes(f, linetype);
    }
}

// The marks are left in f.bits instead of being put as a group at once, and they have to be there
// before the general fields are written.
void fields(FieldWriter& f, ZrDbTextStyleTableRecord& style)
{
    f.bits[70] = marksOfReference(f, style);
    fields(f, static_cast<ZrDbObject&>(style));
}

// The general fields come first, then the data of others, and that only if group 1 is missing. A
// typeface given in the record itself is thus not replaced.
void fields(FieldReader& f, ZrDbTextStyleTableRecord& style)
{
    constexpr int typeface = 1;
    fields(f, static_cast<ZrDbObject&>(style));
    if (!f.from.find(typeface))
        readOthersData(f, style);
}

void fields(FieldWriter& f, ZrDbUCSTableRecord& ucs)
{
    f.put(70, marksOfReference(f, ucs));
    // The cast picks the overload for ZrDbObject. Without it the call would come back to this
    // function and never end.
    fields(f, static_cast<ZrDbObject&>(ucs));
}

void fields(FieldWriter& f, ZrDbViewTableRecord& view)
{
    fields(f, static_cast<ZrDbObject&>(view));
    // The picture is a string of raw bytes, so it is handed on with its size and may contain
    // zeros. A view without a picture gets no group 310.
    if (const std::string& picture = view.thumbnail(); !picture.empty())
        f.out.bytes(310, {reinterpret_cast<const unsigned char*>(picture.data()), picture.size()});
}

void fields(FieldReader& f, ZrDbViewTableRecord& view)
{
    fields(f, static_cast<ZrDbObject&>(view));
    view.setThumbnail(bytesOf(f.from));
}

// The width of a tile's view stands there as a share of its height.
static constexpr int ratioCode = 41;

void fields(FieldWriter& f, ZrDbViewportTableRecord& tile)
{
    constexpr int quickZoomCode = 73;
    f.put(70, 0);
    fields(f, static_cast<ZrDbObject&>(tile));
    // A view 30 wide and 20 high gives 1.5. A height of 0 or less can't be divided by, so the
    // share is 1 then.
    f.put(ratioCode, tile.height() > 0 ? tile.width() / tile.height() : 1.0);
    f.put(quickZoomCode, 1);
}

void fields(FieldReader& f, ZrDbViewportTableRecord& tile)
{
    fields(f, static_cast<ZrDbObject&>(tile));
    // Needs the height, which the general fields have to set first: 20 high with a share of 1.5 is
    // 30 wide. Without the group the view is as wide as it is high.
    tile.setWidth(tile.height() * f.valueOr(ratioCode, 1.0));
}

// A reader has no flag for this, so the unit of its angles tells: files have degrees, lists don't.
// The overload for writers lets one template ask both in the same way.
static bool isList(const FieldReader& f)
{
    return f.from.angleUnit != degree;
}
static bool isList(const FieldWriter& f)
{
    return f.isList();
}

template <class F> void fields(F& f, ZrDbBlockTableRecord& block)
{
    field(f, 340, block, &ZrDbBlockTableRecord::getLayoutId, &ZrDbBlockTableRecord::setLayoutId);
    field(f, 70, block, &ZrDbBlockTableRecord::blockInsertUnits, &ZrDbBlockTableRecord::setBlockInsertUnits);
    field(f, 280, block, &ZrDbBlockTableRecord::explodable, &ZrDbBlockTableRecord::setExplodable);
    field(f, 281, block, &ZrDbBlockTableRecord::blockScaling, &ZrDbBlockTableRecord::setBlockScaling);
    if (isList(f) && !block.isLayout()) { // files have a head for that, programs this record alone
        field(f, 10, block, &ZrDbBlockTableRecord::origin, &ZrDbBlockTableRecord::setOrigin);
        field(f, 4, block, &ZrDbBlockTableRecord::comments, &ZrDbBlockTableRecord::setComments);
    }
}

// There is nothing to read back, so for readers the body is empty.
template <class F> void fields(F& f, ZrDbRegAppTableRecord&)
{
    if constexpr (!F::reads)
        f.put(70, 0);
}
// Colours are numbers here, and so is the character that separates decimals.
static constexpr int decimalSeparator = 278, angleOfJog = 50;

// Gets the value by the variable's name, then writes it as its type demands: colours as their
// index, the angle of code 50 through putAngle, dates not at all, others as they are.
static void dimensionValue(FieldWriter& f, int code, const wchar_t* variable,
                           const ZrDbDimStyleTableRecord& style)
{
    const ZrDbHeaderValue value = zrdbName2HdrMethod()->lookupHdrMethod(variable)->get(style.values());
    const auto put = [&]<class T>(const T& plain) {
        if constexpr (std::is_same_v<T, ZrCmColor>)
            f.put(code, plain.colorIndex());
        else if constexpr (std::is_same_v<T, double>)
            code == angleOfJog ? f.putAngle(code, plain) : f.put(code, plain);
        else if constexpr (!std::is_same_v<T, ZrDbDate>)
            f.put(code, plain);
    };
    // Kept apart from the visit, which would write the separator as text.
    if (code == decimalSeparator)
        f.put(code, numberOfSeparator(std::get<ZrString>(value)));
    else
        std::visit(put, value);
}

// The present value is fetched first for its type, which decides how the group is read. If the
// group is missing, nothing is set and the style keeps what it has.
static void dimensionValue(const FieldReader& f, int code, const wchar_t* variable,
                           ZrDbDimStyleTableRecord& style)
{
    ZrDbHeaderValue value = zrdbName2HdrMethod()->lookupHdrMethod(variable)->get(style.values());
    int number = 0;
    const auto get = [&]<class T>(T& plain) {
        if constexpr (std::is_same_v<T, ZrCmColor>) {
            // Without the group the number stays 0 and the colour is changed for nothing, but
            // false makes the caller drop this copy.
            const bool found = f.get(code, number);
            plain.setColorIndex(static_cast<short>(number));
            return found;
        } else if constexpr (std::is_same_v<T, ZrDbDate>)
            return false;
        else if constexpr (std::is_same_v<T, double>)
            return f.get(code, plain) && (plain *= code == angleOfJog ? f.from.angleUnit : 1, true);
        else
            return f.get(code, plain);
    };
    // A separator that is there is turned from its number into text. One that is missing ends
    // here, before the visit could ask for text under that code.
    if (code == decimalSeparator && f.get(code, number))
        value = separatorOf(number);
    else if (code == decimalSeparator || !std::visit(get, value))
        return;
    style.setValue(variable, value);
}

// Release 12 names the blocks of its arrows where handles stand in lists.
static void readOldArrows(const FieldReader& f, ZrDbDimStyleTableRecord& style)
{
    // A group 100 shows that the record is of a later release, and another unit than degrees that
    // it is a list. Both have handles, so names are not looked for.
    const bool hasClassNames = f.from.find(100);
    if (hasClassNames || f.from.angleUnit != degree)
        return;
#define ZR_OLD_ARROW(code, variable)                                                                         \
    if (const ZrDbObjectId block = f.getName(code, SymbolKind::Block); !block.isNull())                      \
        style.setValue(L## #variable, block);
#include "database/exchange/old/release_12_arrows.inc"
#undef ZR_OLD_ARROW
}

// The included list becomes one call of dimensionValue per entry, and the type of f picks the
// overload that writes or reads. A new variable in that list is thus handled both ways. Old arrows
// are read before it, so a value found by the list is set last.
template <class F> void fields(F& f, ZrDbDimStyleTableRecord& style)
{
    if constexpr (F::reads)
        readOldArrows(f, style);
    else
        f.put(70, marksOfReference(f, style));
#define ZR_DIMENSION(code, variable) dimensionValue(f, code, L## #variable, style);
#include "database/dimension_style_groups.inc"
#undef ZR_DIMENSION
}

// In the order in which files have them.
std::span<const ExchangeTable> exchangeTables()
{
    // Static, because the span that is returned points into it. It is built at the first call.
    static const ExchangeTable tables[] = {
        {SymbolKind::Viewport, exchangeClass<ZrDbViewportTableRecord>("VPORT", 4)},
        {SymbolKind::Linetype, exchangeClass<ZrDbLinetypeTableRecord>("LTYPE")},
        {SymbolKind::Layer, exchangeClass<ZrDbLayerTableRecord>("LAYER", 2)},
        {SymbolKind::TextStyle, exchangeClass<ZrDbTextStyleTableRecord>("STYLE")},
        {SymbolKind::View, exchangeClass<ZrDbViewTableRecord>("VIEW", 7)},
        {SymbolKind::Ucs, exchangeClass<ZrDbUCSTableRecord>("UCS")},
        {SymbolKind::Application, exchangeClass<ZrDbRegAppTableRecord>("APPID")},
        {SymbolKind::DimStyle, exchangeClass<ZrDbDimStyleTableRecord>("DIMSTYLE")},
        {SymbolKind::Block, exchangeClass<ZrDbBlockTableRecord>("BLOCK_RECORD", 3)},
    };
    return tables;
}

} // namespace zr
