/*
 * Finds the names that users see for views, shade modes and named records. A viewport's view is
 * named after its record, else after the side it is seen from. The lists of views, tile sets and
 * coordinate systems share namesIn, which reads a symbol table, filters, sorts and drops repeats.
 * For shade modes, chosenShadeMode settles the mode first and shadeModeName then picks the style's
 * name or the mode's message.
 */
#include "viewports/viewport_names.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/open_objects.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbUCSTableRecord.h"
#include "database/ZrDbViewportTableRecord.h"
#include "geometry/points.h"
#include "runtime/name_order.h"
#include "viewports/graphics_view.h"
#include "viewports/message_names.h"
#include "viewports/pview.h"
#include "viewports/ZrViewport.h"

namespace
{
struct Side {
    ZrGeVector3d direction; // towards the eye
    unsigned name;
};
// The directions needn't have length 1, as getCurrentViewName normalizes both sides when it
// compares.
const Side sides[] = {
    {{0, 0, 1}, Message::ViewFromTop},         {{0, 0, -1}, Message::ViewFromBottom},
    {{0, -1, 0}, Message::ViewFromFront},      {{0, 1, 0}, Message::ViewFromBack},
    {{-1, 0, 0}, Message::ViewFromLeft},       {{1, 0, 0}, Message::ViewFromRight},
    {{-1, -1, 1}, Message::ViewFromSouthWest}, {{1, -1, 1}, Message::ViewFromSouthEast},
    {{1, 1, 1}, Message::ViewFromNorthEast},   {{-1, 1, 1}, Message::ViewFromNorthWest},
};
} // namespace

// shadeModeName searches this by mode, so a mode without an entry gets an empty name.
const std::array<ShadeModeName, 7> shadeModeNames{{
    {ShadeMode::Flat2d, Message::NameOf2dWireframe},
    {ShadeMode::Wireframe, Message::NameOf3dWireframe},
    {ShadeMode::Hidden, Message::NameOfHidden},
    {ShadeMode::Flat, Message::NameOfFlat},
    {ShadeMode::Smooth, Message::NameOfSmooth},
    {ShadeMode::FlatWithEdges, Message::NameOfFlatWithEdges},
    {ShadeMode::SmoothWithEdges, Message::NameOfSmoothWithEdges},
}};

ZrString shortened(const ZrString& name)
{
    constexpr std::size_t most = 50;
    return name.size() > most ? ZrString(name.substr(0, most)) : name;
}

bool getCurrentViewName(const ZrViewport* viewport, ZrString& name)
{
    if (!viewport)
        return false;
    const pview& view = viewport->settings().view;
    // A named view wins over its direction: one looking straight down still shows its own name.
    // When the record doesn't open, the direction decides.
    if (const ZrDbObjectPointer<ZrDbViewTableRecord> named(view.namedView); named) {
        name = shortened(named->getName());
        return true;
    }
    // Length doesn't matter, so a direction of (-2, -2, 2) matches (-1, -1, 1) and gives the
    // south-west name. Centre and height play no part.
    const auto side = std::ranges::find_if(
        sides, [&](const Side& each) { return each.direction.normal().isEqualTo(view.direction.normal()); });
    name = rcCoreMsg(side == std::end(sides) ? Message::ViewFromElsewhere : side->name);
    return true;
}

// Sorted, each once: the tiles of a set are records with one name.
template <class Record, class Table, class Wanted>
static std::vector<ZrString> namesIn(SymbolKind kind, const Wanted& isWanted)
{
    std::vector<ZrString> names;
    // Without a drawing the id is null, no table opens and the list comes back empty.
    const ZrDbObjectPointer<Table> table(curDwg ? curDwg->tableId(kind) : ZrDbObjectId());
    if (!table)
        return names;
    for (ZrDbSymbolTableIterator each(table.object(), true); !each.done(); each.step())
        if (const ZrDbObjectPointer<Record> record(each.getRecordId()); record && isWanted(*record))
            names.push_back(record->getName());
    // Sorting has to come first, as unique drops just equal neighbours: B, A, B becomes A, B, B
    // and then A, B.
    std::ranges::sort(names, zr::comesBefore);
    names.erase(std::ranges::unique(names).begin(), names.end());
    return names;
}

std::vector<ZrString> getCustomViews(bool paperSpace)
{
    return namesIn<ZrDbViewTableRecord, ZrDbViewTable>(
        SymbolKind::View, [=](const auto& view) { return view.isPaperspaceView() == paperSpace; });
}

std::vector<ZrString> namedTileSets()
{
    // Leaves out records whose name begins with an asterisk, such as *Active, which holds the
    // tiles in use rather than a set that a user has named.
    return namesIn<ZrDbViewportTableRecord, ZrDbViewportTable>(
        SymbolKind::Viewport, [](const auto& tile) { return !tile.getName().starts_with(L"*"); });
}

std::vector<ZrString> namedUcs()
{
    return namesIn<ZrDbUCSTableRecord, ZrDbUCSTable>(SymbolKind::Ucs, [](const auto&) { return true; });
}

// Views that lean keep lines in another mode than plans: there the style says what the user has chosen.
ShadeMode chosenShadeMode(const ZrViewport& viewport)
{
    const ShadeMode mode = shadeModeOf(viewport);
    const ZrString style = visualStyleName(viewport.visualStyleId());
    // Relies on the order of the enumerators: those above Wireframe are returned as they are. For
    // the rest the style decides, so a viewport in Wireframe mode with the flat style, or with
    // none, is reported as Flat2d.
    if (mode > ShadeMode::Wireframe)
        return mode;
    return style.empty() || style == flatVisualStyle ? ShadeMode::Flat2d : ShadeMode::Wireframe;
}

// Named styles that show faces; else the mode alone.
ZrString shadeModeName(const ZrViewport& viewport)
{
    const ShadeMode mode = chosenShadeMode(viewport);
    const ZrString style = visualStyleName(viewport.visualStyleId());
    // The flat style's name is kept out even in a mode above Wireframe; the mode's own name is
    // then used.
    if (mode > ShadeMode::Wireframe && !style.empty() && style != flatVisualStyle)
        return shortened(style);
    const auto found = std::ranges::find(shadeModeNames, mode, &ShadeModeName::mode);
    return found == shadeModeNames.end() ? ZrString() : ZrString(rcCoreMsg(found->text));
}
