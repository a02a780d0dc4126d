#include "layouts/plot_style_engine.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <span>

#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "database/dimensions/measured_space.h"
#include "database/open_objects.h"
#include "database/reserved_names.h"
#include "database/wide_lines.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLeader.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbMline.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSolid.h"
#include "database/ZrDbViewport.h"
#include "display/colour_palette.h"
#include "drawcontext/ZrGiContextImp.h"
#include "geometry/classic_transforms.h"
#include "gi/ZrGiFill.h"
#include "gi/ZrGiWorldDraw.h"
#include "layouts/CZrLayoutManager.h"
#include "layouts/plot_style_names.h"
#include "plotting/style_tables.h"
#include "regeneration/missing_files.h"
#include "regeneration/plot_queries.h"
#include "viewports/generation_list.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

namespace
{
constexpr double halfLight = 128;
constexpr ZrCmEntityColor seenOnBoth(160, 160, 160); // on bare paper and on dark areas

bool isOnPaper()
{
    return PlotStyleProvider::instance().pixelsPerMillimetre() > 0;
}

double brightness(double red, double green, double blue) // as eyes see
{
    return 0.299 * red + 0.587 * green + 0.114 * blue;
}

ZrCmEntityColor mixed(ZrCmEntityColor own, const PlotStyle& style)
{
    constexpr std::uint32_t white = 0xFFFFFF;
    std::uint32_t colour = style.colour.value_or(own.getRGB());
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

struct Widths {
    double least = std::numeric_limits<double>::max(), greatest = 0;
};

Widths widthsOf(const ZrDbPolyline& strip)
{
    Widths widths;
    const unsigned segments = strip.numVerts() - (strip.isClosed() ? 0 : 1);
    for (unsigned i = 0; i < segments; ++i) {
        double start = 0, end = 0;
        strip.getWidthsAt(i, start, end);
        widths = {std::min({widths.least, start, end}), std::max({widths.greatest, start, end})};
    }
    return widths;
}

// Frames and other outlines, and arrows, which end in a point: no label lies on what is as thin as a pen.
bool isLine(const ZrDbEntity& strip, int viewport)
{
    constexpr double widestPen = 1, widestArrow = 5; // millimetres
    const std::span<ZrViewport* const> drawn = generationList();
    const auto shown = std::ranges::find(drawn, viewport, &ZrViewport::windowNumber);
    const double pixels = PlotStyleProvider::instance().pixelsPerMillimetre();
    if (pixels == 0 || shown == drawn.end())
        return false;
    const auto* const old = ZrDb2dPolyline::cast(&strip);
    const Widths widths = widthsOf(old ? *old->drawnPolyline() : *ZrDbPolyline::cast(&strip));
    const double millimetre = pixels * (*shown)->scale().displayPerPixel / toMatrix(mp).scale();
    return widths.least <= widestPen * millimetre && widths.greatest <= widestArrow * millimetre;
}

bool isStrip(const ZrDbEntity& entity, int viewport)
{
    return zrdbIsWide(entity) && !isLine(entity, viewport);
}

// Arrowheads belong to their lines.
bool fillsArea(const ZrGiDrawableTraits& traits, int viewport)
{
    const std::vector<ZrGiDrawable*>& drawn = regenContext().drawables();
    if (traits.fill())
        return !ZrGiHatchPattern::cast(traits.fill());
    const ZrDbEntity* const innermost = drawn.empty() ? nullptr : ZrDbEntity::cast(drawn.back());
    const bool isArea =
        innermost && traits.fillType() == kFilled &&
        (ZrDbFilledArea::cast(innermost) || ZrDbMline::cast(innermost) || isStrip(*innermost, viewport));
    return isArea && std::ranges::none_of(drawn, [](const ZrGiDrawable* each) {
               return ZrDbDimension::cast(each) || ZrDbLeader::cast(each) || ZrDbMLeader::cast(each);
           });
}

// What a dimension fills behind its value; its arrowheads have three corners.
bool isBehindValue()
{
    const std::vector<ZrGiDrawable*>& drawn = regenContext().drawables();
    const auto* const area = drawn.size() < 2 ? nullptr : ZrDbSolid::cast(drawn.back());
    ZrGePoint3d third, fourth;
    return area && ZrDbDimension::cast(drawn[drawn.size() - 2]) && area->getVertexAt(2, third) == Zorv::eOk &&
           area->getVertexAt(3, fourth) == Zorv::eOk && third != fourth;
}

// Those whose colour has a number are black where the table says so: who chose it knows the table.
bool isAreaBehindOthers(const ZrGiStyleAttributes& attributes, const ZrGiDrawableTraits& traits, int viewport)
{
    return traits.drawFlags() & ZrGiDrawFlag::BehindOthers || isBehindValue() ||
           (!attributes.color.isByIndex() && fillsArea(traits, viewport));
}

// What covers what lies below it, be it a thin strip.
const ZrDbEntity* filledBy(const ZrGiDrawableTraits& traits)
{
    const std::vector<ZrGiDrawable*>& drawn = regenContext().drawables();
    const ZrDbEntity* const innermost = drawn.empty() ? nullptr : ZrDbEntity::cast(drawn.back());
    if (!innermost || ZrDbFilledArea::cast(innermost))
        return innermost;
    const bool isFilled = ZrDbHatch::cast(innermost) ? traits.fill() && !ZrGiHatchPattern::cast(traits.fill())
                          : ZrDbMText::cast(innermost)
                              ? (traits.drawFlags() & ZrGiDrawFlag::BehindOthers) != 0
                              : zrdbIsWide(*innermost) && !innermost->objectId().isNull();
    return isFilled ? innermost : nullptr;
}

double brightness(const ZrCmEntityColor& colour)
{
    return brightness(colour.red(), colour.green(), colour.blue());
}

// Hatches and what lies behind texts are pale to hide something; others were seen on a dark screen.
bool mayBeMissed(const ZrGiStyleAttributes& attributes, const ZrGiDrawableTraits& traits)
{
    constexpr double pale = 224; // as yellow
    const ZrCmEntityColor colour = attributes.color;
    return brightness(colour) >= pale && !traits.fill() &&
           !(traits.drawFlags() & ZrGiDrawFlag::BehindOthers) && !isBehindValue();
}
} // namespace

PlotStyleEngine::PlotStyleEngine(PlotStyleTable table)
    : m_table(std::move(table)), m_ofAreasBehindOthers(stylesOfAreasBehindOthers(m_table.styles()))
{
}

// Its own drawing has given it the name, be it a referenced one.
const PlotStyle* PlotStyleEngine::styleNamed(const ZrDbObjectId& style)
{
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
    if (!activeHeader() || !activeHeader()->plotStyleMode())
        return styleNamed(attributes.plotStyle);
    if (attributes.color.colorMethod() == ZrCm::kForeground)
        return m_table.findColour(ZrCm::indexForeground);
    return attributes.color.isByIndex() && !isBehindOthers ? m_table.findColour(attributes.color.colorIndex())
                                                           : m_table.find(PlotStyleTable::allOthers);
}

// Of the model, where it has no height.
static ZrGePoint3d placeThrough(const ZrDbViewport& view, const ZrGePoint3d& onSheet)
{
    const ZrGePoint3d place = zr::fromModel(view).inverse() * onSheet;
    const ZrGeVector3d sight = view.viewDirection();
    return sight.z == 0 ? place : place - sight * (place.z / sight.z);
}

// Sheets lie over what their views show, which is drawn first.
std::optional<InkedAreas::Ink> PlotStyleEngine::inkBelow(int viewport, const ZrGePoint3d& place,
                                                         ZrDbObjectId object)
{
    const std::optional<InkedAreas::Ink> own = m_inked[viewport].below(place, object);
    if (own || !swinddata || viewport != swinddata->windowNumber())
        return own;
    const ZrGePoint3d seen = swinddata->cvwtd(place);
    const ZrPoint<int> pixel = swinddata->displayToPixel({seen.x, seen.y});
    for (const ZrViewport* each = windlist; each; each = each->next()) {
        const ZrDbObjectPointer<ZrDbViewport> view(each->vportEntityId());
        if (!each->isOnScreen() || !view || !each->PointInViewport(pixel.x, pixel.y))
            continue;
        InkedAreas& areas = m_inked[each->windowNumber()];
        areas.addPicturesIn(curDwg->modelSpaceId());
        if (const auto ink = areas.below(placeThrough(*view, place), object))
            return ink;
    }
    return {};
}

// In black: as letters on a dark band, gaps in copper, and what is covered by an area of its own color. Who
// chose a color with a number knows the table.
PlotStyleEngine::Lost PlotStyleEngine::whereLost(int viewport, const ZrCmEntityColor& colour)
{
    const std::vector<ZrGiDrawable*>& drawn = regenContext().drawables();
    const ZrDbEntity* const object = drawn.empty() ? nullptr : ZrDbEntity::cast(drawn.back());
    if (!object || !isOnPaper() || !colour.isByRGB() || brightness(colour) < halfLight)
        return Lost::Nowhere;
    if (const auto* const outermost = ZrDbEntity::cast(drawn.front()))
        m_inked[viewport].addPicturesIn(outermost->ownerId());
    const std::vector<ZrGePoint3d> places = placesAlong(*object);
    const auto lost = std::ranges::count_if(places, [&](const ZrGePoint3d& place) {
        const auto below = inkBelow(viewport, toMatrix(mp) * place, object->objectId());
        return below && (below->isDark || below->own == colour);
    });
    return lost == 0 ? Lost::Nowhere : lost < std::ssize(places) ? Lost::InParts : Lost::Everywhere;
}

void PlotStyleEngine::applyStyle(int viewport, ZrGiStyleAttributes& attributes,
                                 const ZrGiDrawableTraits& traits)
{
    if (attributes.color == backgroundColour()) // hides what lies below, on paper, too
        return;
    const bool isBehindOthers = attributes.color.colorMethod() != ZrCm::kForeground &&
                                isAreaBehindOthers(attributes, traits, viewport);
    const PlotStyle* style = styleOf(attributes, isBehindOthers);
    if (!style)
        return;
    if (isBehindOthers && style->colour && mayBeMissed(attributes, traits))
        noteDrawnWhite();
    const Lost lost =
        style->colour && !isBehindOthers ? whereLost(viewport, attributes.color) : Lost::Nowhere;
    if (isBehindOthers || lost == Lost::Everywhere)
        style = &m_ofAreasBehindOthers[static_cast<std::size_t>(style - m_table.styles().data())];
    if (style->colour || style->isGrey || style->screening < 100)
        attributes.color = mixed(attributes.color, *style);
    if (lost == Lost::InParts)
        attributes.color = seenOnBoth;
    if (style->weight)
        attributes.lineWeight = zrgiNearestLineWeight(*style->weight);
}

Zorv::ErrorStatus PlotStyleEngine::setupStylesForEntity(int viewport, ZrGiStyleAttributes& attributes,
                                                        const ZrGiDrawableTraits& traits, const ZrDbObjectId&)
{
    const ZrCmEntityColor own = attributes.color;
    applyStyle(viewport, attributes, traits);
    if (const ZrDbEntity* const area = isOnPaper() ? filledBy(traits) : nullptr)
        m_inked[viewport].add(*area, toMatrix(mp),
                              {own, own != backgroundColour() && brightness(attributes.color) < halfLight});
    return Zorv::eOk;
}

PlotStyleProvider& PlotStyleProvider::instance()
{
    static PlotStyleProvider provider;
    return provider;
}

void PlotStyleProvider::setPage(const ZrDbPlotSettings* page, double pixelsPerMillimetre)
{
    m_page = page;
    m_pixelsPerMillimetre = pixelsPerMillimetre;
    m_table.clear(); // its file may have changed
}

void PlotStyleProvider::leavePage()
{
    setPage(nullptr, 0);
}

// Empty: objects look as they are.
static ZrString shownTable()
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> space(CZrLayoutManager::instance()->getActiveLayoutBTRId());
    const ZrDbObjectPointer<ZrDbLayout> layout(space ? space->getLayoutId() : ZrDbObjectId());
    return layout && layout->showPlotStyles() ? layout->getCurrentStyleSheet() : ZrString();
}

bool PlotStyleProvider::willParticipate(ZrGiContext*)
{
    const ZrString wanted = !m_page                    ? shownTable()
                            : m_page->plotPlotStyles() ? m_page->getCurrentStyleSheet()
                                                       : ZrString();
    if (wanted.empty() || !activeHeader())
        return false;
    if (wanted != m_table) {
        m_engine.reset();
        if (std::optional<PlotStyleTable> table = readStyleTable(wanted))
            m_engine.emplace(std::move(*table));
        m_table = wanted;
    }
    return m_engine.has_value();
}
