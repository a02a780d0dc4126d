/*
 * Replaces the colour and line weight of what is drawn by those of a plot style. The provider
 * picks the table, from the page that is set or else from the active layout, and builds an engine
 * for it. For each entity the engine then looks up a style by colour or by name, depending on the
 * drawing's mode, and writes its effects into the attributes. Filled areas that lie behind other
 * things get a variant of the style that keeps their lightness. willParticipate has to run before
 * getStyleEngine, since it is what makes the engine.
 */
#include "layouts/plot_style_engine.h"

#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/reserved_names.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLeader.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbSolid.h"
#include "display/colour_palette.h"
#include "drawcontext/ZrGiContextImp.h"
#include "gi/ZrGiFill.h"
#include "gi/ZrGiWorldDraw.h"
#include "layouts/CZrLayoutManager.h"
#include "layouts/plot_style_names.h"
#include "plotting/style_tables.h"
#include "regeneration/missing_files.h"
#include "regeneration/plot_queries.h"

namespace
{
// The weights add up to 1, so greys keep their value and white stays 255.
double brightness(double red, double green, double blue) // as eyes see
{
    return 0.299 * red + 0.587 * green + 0.114 * blue;
}

ZrCmEntityColor mixed(ZrCmEntityColor own, const PlotStyle& style)
{
    constexpr std::uint32_t white = 0xFFFFFF;
    std::uint32_t colour = style.colour.value_or(own.getRGB());
    // The mask leaves the 24 bits of red, green and blue.
    if (!style.colour && own.isByIndex() && colour == white) // is a grey on paper, and stays one
        colour = colourPaletteOn(white)[own.colorIndex()] & white;
    const bool isForeground = own.colorMethod() == ZrCm::kForeground ||
                              (own.isByIndex() && own.colorIndex() == ZrCm::indexForeground);
    if (!style.colour && isForeground)
        colour = 0; // as paper is white
    const auto partOf = [colour](int shift) { return static_cast<double>(colour >> shift & 0xFF); };
    double parts[] = {partOf(16), partOf(8), partOf(0)};
    if (style.isGrey)
        parts[0] = parts[1] = parts[2] = brightness(parts[0], parts[1], parts[2]);
    const auto inked = [&](double part) {
        // Screening thins the ink towards white: at 100 a part stays as it is, at 50 a 0 becomes
        // 128, at 0 all is white.
        return static_cast<std::uint8_t>(std::lround(255 - (255 - part) * style.screening / 100));
    };
    const ZrCmEntityColor ink(inked(parts[0]), inked(parts[1]), inked(parts[2]));
    const bool isUnseen = !drawsForPlotter && ink == ZrCmEntityColor(); // black, where the screen may be dark
    return isUnseen ? ZrCmEntityColor::fromIndex(ZrCm::indexForeground) : ink;
}

// In a single ink they keep their lightness: black ones would hide what lies on them.
std::vector<PlotStyle> stylesOfAreasBehindOthers(std::vector<PlotStyle> styles)
{
    for (PlotStyle& style : styles) {
        style.isGrey |= style.colour.has_value();
        style.colour.reset();
    }
    return styles;
}

// Arrowheads belong to their lines.
bool fillsArea(const ZrGiDrawableTraits& traits)
{
    const std::vector<ZrGiDrawable*>& drawn = regenContext().drawables();
    if (traits.fill())
        return !ZrGiHatchPattern::cast(traits.fill());
    // The last of the drawables is the innermost. Those around it are searched at every depth for
    // a dimension or leader, whose filled parts are arrowheads.
    return traits.fillType() == kFilled && !drawn.empty() && ZrDbFilledArea::cast(drawn.back()) &&
           std::ranges::none_of(drawn, [](const ZrGiDrawable* each) {
               return ZrDbDimension::cast(each) || ZrDbLeader::cast(each) || ZrDbMLeader::cast(each);
           });
}

// What a dimension fills behind its value; its arrowheads have three corners.
bool isBehindValue()
{
    const std::vector<ZrGiDrawable*>& drawn = regenContext().drawables();
    const auto* const area = drawn.size() < 2 ? nullptr : ZrDbSolid::cast(drawn.back());
    ZrGePoint3d third, fourth;
    // A solid with three corners has its third point again as the fourth, so two different points
    // mean four corners.
    return area && ZrDbDimension::cast(drawn[drawn.size() - 2]) && area->getVertexAt(2, third) == Zorv::eOk &&
           area->getVertexAt(3, fourth) == Zorv::eOk && third != fourth;
}

// Those whose colour has a number are black where the table says so: who chose it knows the table.
bool isAreaBehindOthers(const ZrGiStyleAttributes& attributes, const ZrGiDrawableTraits& traits)
{
    // The flag and the area behind a value count for numbered colours too; other fills only where
    // the colour has no number.
    return traits.drawFlags() & ZrGiDrawFlag::BehindOthers || isBehindValue() ||
           (!attributes.color.isByIndex() && fillsArea(traits));
}

} // namespace

PlotStyleEngine::PlotStyleEngine(PlotStyleTable table)
    : m_table(std::move(table)), m_ofAreasBehindOthers(stylesOfAreasBehindOthers(m_table.styles()))
{
}

// Its own drawing has given it the name, be it a referenced one.
const PlotStyle* PlotStyleEngine::styleNamed(const ZrDbObjectId& style)
{
    // A new entry starts as null and stays so when the table lacks the style. A missing one is
    // thus noted once, until activate() empties the map.
    const auto [place, isNew] = m_named.try_emplace(style);
    if (!isNew)
        return place->second;
    const ZrString name = plotStyleNameOf(style);
    place->second = m_table.find(name.c_str());
    if (!place->second && !zrdbIsReservedString(name, ZrDb::kNormalName))
        noteMissingFile(MissingFile::PlotStyle, name);
    return place->second;
}

const PlotStyle* PlotStyleEngine::styleOf(const ZrGiStyleAttributes& attributes, bool isBehindOthers)
{
    // Without a header, too, styles go by name.
    if (!activeHeader() || !activeHeader()->plotStyleMode())
        return styleNamed(attributes.plotStyle);
    if (attributes.color.colorMethod() == ZrCm::kForeground)
        return m_table.findColour(ZrCm::indexForeground);
    // An area behind others leaves the style of its number for the one of all others, as colours
    // without a number do.
    return attributes.color.isByIndex() && !isBehindOthers ? m_table.findColour(attributes.color.colorIndex())
                                                           : m_table.find(PlotStyleTable::allOthers);
}

Zorv::ErrorStatus PlotStyleEngine::setupStylesForEntity(int, ZrGiStyleAttributes& attributes,
                                                        const ZrGiDrawableTraits& traits, const ZrDbObjectId&)
{
    if (attributes.color == backgroundColour()) // hides what lies below, on paper, too
        return Zorv::eOk;
    // Pure foreground is left out: without the style's colour, mixed() would make it black anyway.
    const bool isBehindOthers =
        attributes.color.colorMethod() != ZrCm::kForeground && isAreaBehindOthers(attributes, traits);
    const PlotStyle* style = styleOf(attributes, isBehindOthers);
    if (!style)
        return Zorv::eOk;
    // The variants stand in the order of the table, so the distance of the style from the table's
    // first one is its index here. It holds only for pointers into m_table.
    if (isBehindOthers)
        style = &m_ofAreasBehindOthers[static_cast<std::size_t>(style - m_table.styles().data())];
    // A style that changes nothing leaves the colour alone, number and all, where mixed() would
    // turn it into plain red, green and blue.
    if (style->colour || style->isGrey || style->screening < 100)
        attributes.color = mixed(attributes.color, *style);
    if (style->weight)
        attributes.lineWeight = zrgiNearestLineWeight(*style->weight);
    return Zorv::eOk;
}

PlotStyleProvider& PlotStyleProvider::instance()
{
    static PlotStyleProvider provider;
    return provider;
}

// The page must outlive its use here, so callers set null or another one before it goes. The
// engine of the old table stays until willParticipate runs.
void PlotStyleProvider::setPage(const ZrDbPlotSettings* page)
{
    m_page = page;
    m_table.clear(); // its file may have changed
}

// Empty: objects look as they are.
static ZrString shownTable()
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> space(CZrLayoutManager::instance()->getActiveLayoutBTRId());
    // If the space doesn't open, a null id makes the layout fail to open as well, and the result
    // is empty.
    const ZrDbObjectPointer<ZrDbLayout> layout(space ? space->getLayoutId() : ZrDbObjectId());
    return layout && layout->showPlotStyles() ? layout->getCurrentStyleSheet() : ZrString();
}

bool PlotStyleProvider::willParticipate(ZrGiContext*)
{
    const ZrString wanted = !m_page                    ? shownTable()
                            : m_page->plotPlotStyles() ? m_page->getCurrentStyleSheet()
                                                       : ZrString();
    // The engine and its name are kept, so the same table needn't be read again when it is next
    // wanted.
    if (wanted.empty() || !activeHeader())
        return false;
    if (wanted != m_table) {
        // Dropped first, so that a table that can't be read doesn't leave objects with the styles
        // of the one before.
        m_engine.reset();
        if (std::optional<PlotStyleTable> table = readStyleTable(wanted))
            m_engine.emplace(std::move(*table));
        // Set even when reading failed: the file isn't tried again at each call, but only after
        // another name or setPage().
        m_table = wanted;
    }
    return m_engine.has_value();
}
