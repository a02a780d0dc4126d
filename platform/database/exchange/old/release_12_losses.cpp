/*
 * Walks a drawing and counts, by kind of loss, what a file of release 12 can't keep.
 * lossesInRelease12 goes through the entities of those blocks that count as written and hands them
 * to countEntity; then layers, views, text styles and dictionaries have their turn. The helpers
 * share one map and mostly add a bool to it as 0 or 1, so entries of zero arise on the way and are
 * swept out at the end. countFonts relies on fontFileOf, whose empty answer means a lost font.
 */
#include "database/exchange/old/release_12_losses.h"

#include <algorithm>
#include <iterator>
#include <string_view>

#include "database/annotative_objects.h"
#include "database/dynamic_blocks.h"
#include "database/exchange/old/old_forms.h"
#include "database/font_info.h"
#include "database/heirs.h"
#include "database/plot_styles.h"
#include "database/symbol_tables.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbDimAssoc.h"
#include "database/ZrDbField.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLayerStateManager.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLinetypeTableRecord.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbSpatialFilter.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbViewportTableRecord.h"
#include "database/ZrLyLayerFilter.h"
#include "fonts/font_list.h"
#include "runtime/ZrRxClass.h"

namespace zr
{
namespace
{

using Loss = ZrDbOldFileLoss;
using Losses = std::map<Loss, int>;

// Pairs a loss with the type names of the entities that cause it. The list may be empty, and then
// no entity leads to this loss by its type.
struct Kind {
    Loss loss;
    std::initializer_list<std::wstring_view> types; // of entities that are taken apart
};

// The table is built once from the .inc file, where a line gives a loss, a message that isn't used
// here, and type names. The first kind that names the type wins. Null: the entity isn't taken
// apart.
const Kind* kindOf(const ZrDbEntity& entity)
{
    static const Kind kinds[] = {
#define ZR_LOSS(loss, message, ...) {Loss::loss, {__VA_ARGS__}},
#include "database/exchange/old/release_12_losses.inc"
#undef ZR_LOSS
    };
    // May be null, so the search tests it before it makes a string_view of it.
    const wchar_t* const type = entity.isA()->dxfName();
    const auto* const found = std::ranges::find_if(kinds, [&](const Kind& kind) {
        return type && std::ranges::find(kind.types, std::wstring_view(type)) != kind.types.end();
    });
    return found == std::end(kinds) ? nullptr : found;
}

// Keeps texts of a single line out of the count by type, as they come through whole.
bool isPlainText(const ZrDbEntity& entity) // there
{
    const auto* const text = ZrDbMText::cast(&entity);
    return text && isOneLine(*text);
}

void countReference(const ZrDbBlockReference& reference, Losses& losses)
{
    // The comparison adds 0 or 1. Even a 0 creates the entry in the map.
    losses[Loss::ClippedBlocks] += getClipBoundaryFromBlockReference(&reference) != nullptr;
    losses[Loss::DynamicBlocks] += ZrDbBlockRepresentation::isDynamic(reference.blockTableRecord());
    // One reference may add several here: with three attributes of which two are seen in lines,
    // the count grows by 2.
    for (int i = 0; i < reference.numAttributes(); ++i)
        losses[Loss::AttributeLines] += isSeenInLines(*reference.attributeAt(i));
}

// As it is drawn: most lines have the linetype of their layer.
bool hasFigures(const ZrDbCurve& line)
{
    // Starts with the line's own linetype and swaps it for that of the layer only if it is the one
    // that means "by layer". If the layer can't be opened, the first one stays.
    ZrDbObjectId shown = line.linetypeId();
    if (shown == line.database()->imp()->linetypeByLayer)
        if (const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(line.layerId()); layer)
            shown = layer->linetypeObjectId();
    const ZrDbObjectPointer<ZrDbLinetypeTableRecord> linetype(shown);
    // One dash with a figure is enough, so a line counts once however many figures its linetype
    // has. A linetype that can't be opened has none.
    for (int i = 0; linetype && i < linetype->dashCount(); ++i)
        if (linetype->figureAt(i))
            return true;
    return false;
}

// One entity may add to several losses: a dimension with a lineweight and a field of its own
// raises three or more counts if its type is in the table.
void countEntity(const ZrDbEntity& entity, Losses& losses)
{
    // What is invisible is told of as that and nothing else. Without the return its fields,
    // weights and data would be counted a second time under other losses.
    if (entity.visibility() != ZrDb::kVisible) {
        ++losses[Loss::Invisible];
        return;
    }
    if (const Kind* const kind = kindOf(entity); kind && !isPlainText(entity))
        ++losses[kind->loss];
    if (const auto* const reference = ZrDbBlockReference::cast(&entity))
        countReference(*reference, losses);
    // Null for classes that know nothing of annotation scales, hence the test before the call.
    const ZrDbAnnotativeObjectPE* const annotation = ZrDbAnnotativeObjectPE::of(&entity);
    losses[Loss::Annotations] += annotation && annotation->annotative(&entity);
    losses[Loss::Fields] += ZrDbField::hasFields(&entity);
    losses[Loss::DimensionTies] += !zrdbAttached(&entity, ZrDbDimAssoc::dictionaryKey).isNull();
    // Weights are hundredths of a millimeter, and the negative values stand for by layer, by block
    // and default. So 25 counts and so does 0, but -1 doesn't; countLayers finds the weight of the
    // layer itself.
    losses[Loss::Lineweights] += entity.lineWeight() >= 0;
    // Transparency and figures in linetypes are asked of curves alone; other entities add nothing
    // to these two.
    if (const auto* const line = ZrDbCurve::cast(&entity)) {
        losses[Loss::ClearLines] += !entity.transparency().isOpaque();
        losses[Loss::LinetypeFigures] += hasFigures(*line);
    }
    losses[Loss::ProgramData] += !ZrDbViewport::cast(&entity) && !zrdbRecordsOfPrograms(entity).isEmpty();
}

// Layers that come from external references are passed over, as they belong to another drawing.
void countLayers(const ZrDbDatabase& drawing, Losses& losses)
{
    const ZrDbObjectPointer<ZrDbSymbolTable> layers(drawing.tableId(SymbolKind::Layer));
    for (int i = 0; layers && i < layers->recordCount(); ++i)
        if (const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(layers->idAt(i));
            layer && !layer->isDependent()) {
            losses[Loss::Lineweights] += layer->lineWeight() >= 0;
            losses[Loss::ClearLines] += !layer->transparency().isOpaque();
            losses[Loss::UnplottedLayers] += !layer->isPlottable();
            losses[Loss::Descriptions] += !layer->description().empty();
            // Counts layers and not overrides: a layer that looks different in five viewports adds
            // 1. Overrides for viewports that are gone don't count.
            losses[Loss::LayersInViews] +=
                std::ranges::any_of(layer->overrides(), [](const ZrDbLayerOverride& look) {
                    return !look.viewport.isEffectivelyErased();
                });
        }
}

// Who draws in the view of a section there draws on the ground.
void countViews(const ZrDbDatabase& drawing, Losses& losses)
{
    // Only the directions of the axes matter. A view whose system is merely shifted adds nothing,
    // one whose system is turned by 90 degrees about Z adds 1.
    const ZrDbObjectPointer<ZrDbSymbolTable> views(drawing.tableId(SymbolKind::View));
    for (int i = 0; views && i < views->recordCount(); ++i)
        if (const ZrDbObjectPointer<ZrDbViewTableRecord> view(views->idAt(i)); view)
            losses[Loss::SystemsOfViews] +=
                view->isUcsAssociatedToView() && !(view->ucsXAxis().isCodirectionalTo(ZrGeVector3d::kXAxis) &&
                                                   view->ucsYAxis().isCodirectionalTo(ZrGeVector3d::kYAxis));
}

void countFonts(const ZrDbDatabase& drawing, Losses& losses)
{
    const ZrDbObjectPointer<ZrDbSymbolTable> styles(drawing.tableId(SymbolKind::TextStyle));
    // A style without a typeface names its file itself and can't lose a font here.
    for (int i = 0; styles && i < styles->recordCount(); ++i)
        if (const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(styles->idAt(i)); style)
            losses[Loss::Fonts] += !style->typeface().empty() && fontFileOf(*style).empty();
}

// Zero if there is no such dictionary or it can't be opened.
int entriesOf(ZrDbObjectId dictionary)
{
    const ZrDbObjectPointer<ZrDbDictionary> entries(dictionary);
    return entries ? entries->numEntries() : 0;
}

// Also how the model is plotted, if the user keeps that with it. Sheets get a device when they are first
// seen.
int pageSetupsOf(const ZrDbDatabase& drawing)
{
    // Named page setups first; the loop below adds at most the one of the model.
    int count = entriesOf(drawing.plotSettingsDictionaryId());
    const ZrDbObjectPointer<ZrDbDictionary> layouts(drawing.layoutDictionaryId());
    for (ZrDbDictionaryIterator each(layouts.object()); !each.done(); each.next())
        if (const ZrDbObjectPointer<ZrDbLayout> layout(each.objectId()); layout)
            count += layout->modelType() && !layout->getPlotCfgName().empty();
    return count;
}

} // namespace

// Tries three sources in turn: the name known for other machines, the file that the style names,
// and the fonts installed here. The order matters, since the first answer holds.
ZrString fontFileOf(const ZrDbTextStyleTableRecord& style)
{
    VrelFontDescriptor font;
    style.font(font.typeface, font.bold, font.italic, font.charset, font.pitch, font.family);
    if (const ZrString elsewhere = fileElsewhere(font); !elsewhere.empty())
        return elsewhere;
    // Without a typeface there is nothing to look up, so the style's own name is the answer even
    // if it is empty.
    if (font.typeface.empty() || !style.fileName().empty())
        return style.fileName();
    ZrString file;
    zrFontInfo().FontNameToFile(font.typeface, font.bold, font.italic, file);
    return zrFontInfo().GetFileNameWithoutPath(file);
}

// Counts definitions and not what is seen: a hatch in a block counts once, though the block may be
// inserted a hundred times.
std::map<ZrDbOldFileLoss, int> lossesInRelease12(ZrDbDatabase& drawing, ZrDbObjectId sheet)
{
    Losses losses;
    const ZrDbObjectPointer<ZrDbBlockTable> blocks(drawing.tableId(SymbolKind::Block));
    for (int i = 0; blocks && i < blocks->recordCount(); ++i) {
        const ZrDbObjectId id = blocks->idAt(i);
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
        // Of the layouts only the model and the given sheet are written. Other blocks are, unless
        // they are anonymous or come from an external reference. A record that can't be opened
        // isn't written, which also keeps the lines below from using a null block.
        const bool isWritten =
            block && (block->isLayout() ? id == drawing.modelSpaceId() || id == sheet
                                        : !block->isAnonymous() && !block->isFromExternalReference());
        losses[Loss::Descriptions] += isWritten && !block->comments().empty();
        // Begins with null for blocks that aren't written, so the loop doesn't run for them.
        for (ZrDbStub* stub = isWritten ? block->space()->first(true) : nullptr; stub;
             stub = ZrDbSpace::next(stub, true))
            if (const auto* const entity = ZrDbEntity::cast(stub->slowObject()))
                countEntity(*entity, losses);
    }
    countLayers(drawing, losses);
    countViews(drawing, losses);
    countFonts(drawing, losses);
    ZrArray<ZrString> states;
    ZrDbLayerStateManager(&drawing).getLayerStateNames(states, false, false);
    // Assigned and not added, because nothing above counts these losses.
    losses[Loss::LayerStates] = states.length();
    losses[Loss::LayerFilters] = static_cast<int>(zrlyReadLayerFilters(drawing).root->nested().size());
    losses[Loss::Groups] = entriesOf(drawing.groupDictionaryId());
    losses[Loss::PageSetups] = pageSetupsOf(drawing);
    losses[Loss::PlotStyles] = zrdbPlotStylesIn(drawing);
    // Has to come last. What remains are losses that do occur, and an empty map means that there
    // are none.
    std::erase_if(losses, [](const auto& each) { return each.second == 0; });
    return losses;
}

} // namespace zr
