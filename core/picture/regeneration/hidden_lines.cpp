#include "regeneration/hidden_lines.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "base/ZrScopeGuard.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbVisualStyle.h"
#include "display/colour_palette.h"
#include "display/ZrDisplay.h"
#include "documents/ZrApDocManager.h"
#include "regeneration/depth_picture.h"
#include "regeneration/draw_order.h"
#include "regeneration/face_crossings.h"
#include "regeneration/layer_colours.h"
#include "regeneration/plot_queries.h"
#include "regeneration/PlotState.h"
#include "regeneration/polygon_output.h"
#include "regeneration/private/output_state.h"
#include "regeneration/regenerate.h"
#include "regeneration/regeneration_state.h"
#include "regeneration/rounded_facets.h"
#include "regeneration/segment_output.h"
#include "regeneration/silhouette.h"
#include "regeneration/takers.h"
#include "variables/system_variables.h"
#include "viewports/current_viewport.h"
#include "viewports/generation_list.h"
#include "viewports/graphics_view.h"
#include "viewports/regen_marks.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

namespace
{
enum class Edges { None, Own, OneColour };

struct FaceLook {
    bool hidesLines = false;
    bool fills = false;
    Edges edges = Edges::Own;
    double light = 0;      // the share of a face's colour that depends on its direction
    bool isSmooth = false; // no facets are seen
    std::optional<std::uint32_t> faceColour = {}; // of all faces
    std::uint32_t opacity = 255;
    int edgeColour = 0; // for Edges::OneColour; that of the background

    // Where faces aren't filled
    int obscuredType = 0; // of lines behind them, as OBSCUREDLTYPE; 0: none are drawn
    int obscuredColour = ownColour;
    double gap = 0;                    // pixels that lines end before they go behind a face
    std::optional<int> crossings = {}; // the colour of lines where faces cut each other

    static constexpr int ownColour = 257;
    static constexpr int oneColour = 1; // VSFACECOLORMODE

    static FaceLook of(ShadeMode mode);
    static FaceLook ofShadedEdges();
};

double diffuseShare()
{
    return std::clamp(getSysVarInt(L"SHADEDIF", 70), 0, 100) / 100.;
}

FaceLook FaceLook::of(ShadeMode mode)
{
    switch (mode) {
    case ShadeMode::Hidden: {
        FaceLook look{true};
        look.obscuredType = getSysVarInt(L"OBSCUREDLTYPE", 0);
        look.obscuredColour = getSysVarInt(L"OBSCUREDCOLOR", ownColour);
        look.gap = getSysVarInt(L"HALOGAP", 0);
        if (getSysVarInt(L"INTERSECTIONDISPLAY", 0))
            look.crossings = getSysVarInt(L"INTERSECTIONCOLOR", ownColour);
        return look;
    }
    case ShadeMode::Flat: return {true, true, Edges::None, diffuseShare()};
    case ShadeMode::Smooth: return {true, true, Edges::None, diffuseShare(), true};
    case ShadeMode::FlatWithEdges: return {true, true, Edges::OneColour, diffuseShare()};
    case ShadeMode::SmoothWithEdges: return {true, true, Edges::OneColour, diffuseShare(), true};
    default: return {};
    }
}

FaceLook FaceLook::ofShadedEdges()
{
    enum { NoEdges, EdgesOfBackground, EdgesAlone, PlainFaces };
    switch (getSysVarInt(L"SHADEDGE", PlainFaces)) {
    case NoEdges: return of(ShadeMode::Flat);
    case EdgesOfBackground: return of(ShadeMode::FlatWithEdges);
    case EdgesAlone: return of(ShadeMode::Hidden);
    default: return {true, true, Edges::OneColour, 0};
    }
}

std::optional<FaceLook> lookForOnce; // of HIDE and SHADE

ZrGiVisualStyle styleOf(const ZrViewport& viewport)
{
    const ZrDbObjectPointer<ZrDbVisualStyle> style(viewport.visualStyleId());
    return style ? style->look() : ZrGiVisualStyle();
}

struct ShownFaces : DepthPicture {
    ShownFaces(const ZrViewport& viewport, const FaceLook& shownAs)
        : DepthPicture(viewport, shownAs.fills ? Keeps::Colours : Keeps::Depths), look(shownAs),
          style(styleOf(viewport))
    {
        constexpr double plottedShare = 0.01; // of an inch
        pixel = viewport.scale().displayPerPixel;
        if (plotgen)
            pixel *= GetDocGlobals()->part<PlotState>().how().stepsPerInch[0] * plottedShare;
    }
    const FaceLook look;
    const ZrGiVisualStyle style; // of the viewport
    double pixel;                // display units
    struct Outline {
        glineseg line;
        ComplexColor colour;
    };
    std::vector<Outline> outlines;
    std::vector<FaceOfObject> faces; // only where their crossings are wanted
};

bool textIsWhole = false;

// What the style says itself goes before the drawing's variables.
void followStyle(FaceLook& look, const ZrGiVisualStyle& style)
{
    if (style.obscuredEdges) {
        look.obscuredType = style.obscuredLinetype;
        look.obscuredColour = style.obscuredColor.colorIndex();
    }
    if (style.haloGap)
        look.gap = style.haloGap;
    if (style.intersectionEdges)
        look.crossings = style.intersectionColor.colorIndex();
    if (style.faceColorMode == FaceLook::oneColour)
        look.faceColour = style.monoColor.getRGB();
    if (style.edges && !style.edgeColor.isNone()) {
        look.edges = Edges::OneColour;
        look.edgeColour = style.edgeColor.colorIndex();
    }
    if (style.faceOpacity >= 0)
        look.opacity = static_cast<std::uint32_t>(style.faceOpacity) * 255 / 100;
}

FaceLook lookOf(const ZrViewport& viewport)
{
    if (lookForOnce)
        return *lookForOnce;
    FaceLook look = FaceLook::of(shadeModeOf(viewport));
    const bool isOther = plotgen && viewport.shadePlot() != ZrDbViewport::kAsDisplayed;
    const ZrDbObjectPointer<ZrDbVisualStyle> style(isOther ? viewport.shadePlotId()
                                                           : viewport.visualStyleId());
    if (look.hidesLines && style)
        followStyle(look, style->look());
    return look;
}

// Colours of the drawing as they are seen.
class SeenColours
{
public:
    SeenColours()
    {
        constexpr std::uint32_t whitePaper = 0xFFFFFF;
        if (plotgen)
            m_palette = colourPaletteOn(whitePaper);
        else
            for (std::size_t i = 0; i < m_palette.size(); ++i)
                m_palette[i] = getrgb(static_cast<int>(i));
    }
    ComplexColor operator()(ComplexColor colour) const
    {
        if (colour.method() == ComplexColor::ByLayer)
            colour = layerCache()[static_cast<int>(colour.layerIndex())].colour;
        if (colour.method() == ComplexColor::True)
            return colour;
        constexpr int foreground = 7;
        const int index = colour.method() == ComplexColor::Index ? colour.paletteIndex() : foreground;
        return ComplexColor::bgr(m_palette[static_cast<std::size_t>(std::clamp(index, 0, 255))]);
    }

private:
    ColourPalette m_palette;
};

// Takes the faces of all objects that a viewport shows.
class FaceGathering
{
public:
    FaceGathering(ZrViewport& viewport, const FaceLook& look)
        : m_viewport(viewport), m_look(look), m_faces(std::make_shared<ShownFaces>(viewport, look))
    {
    }

    // Null: the user interrupts.
    std::shared_ptr<ShownFaces> run()
    {
        running = this;
        m_viewport.regenMarks().type = RegenMarks::HiddenLines;
        const ZrScopeGuard putBack([&] {
            m_viewport.regenMarks().type = RegenMarks::Screen;
            running = nullptr;
        });
        const LooseGraphicsScope loose(kMainMode);
        const VectorTakerScope noVectors(nullptr);
        const PolygonTakerScope faces([](const std::vector<ZrGePoint3d>& face) { running->add(face); });
        return takeAll() ? m_faces : nullptr;
    }

private:
    bool takeAll()
    {
        constexpr std::size_t betweenLooks = 100;
        std::size_t drawn = 0;
        for (ZrDbStub* const each : entitiesInDrawOrder(m_viewport.isPaperspace() ? curDwg->paperSpaceId()
                                                                                  : curDwg->modelSpaceId())) {
            const int before = m_faces->faceCount();
            m_object = each;
            if (!regenEntity(each) ||
                (++drawn % betweenLooks == 0 && zrdbHostApplicationServices()->userBreak(true)))
                return false;
            for (const RoundedFacets::Facet& facet : m_rounded.take()) {
                const auto& [a, b, c] = facet.normals;
                const bool isTurned = looksAway(a + b + c);
                m_faces->addFacet(facet.corners, facet.colour,
                                  {lightOn(a, isTurned), lightOn(b, isTurned), lightOn(c, isTurned)});
            }
            if (m_faces->faceCount() > before)
                m_faces->noteSolid(each->actual());
            for (const glineseg& line : m_silhouette.take())
                m_faces->outlines.push_back({line, m_outlineColour});
        }
        return true;
    }

    void add(const std::vector<ZrGePoint3d>& face)
    {
        const ZrRfSubsData& state = outputState();
        if (textIsWhole && !m_look.fills)
            return;
        if (state.isUnseen || layerCache()[state.layer].isHidden() || m_viewport.isLayerFrozen(state.layer))
            return;
        if (m_look.fills)
            return fill(face, m_look.faceColour.value_or(m_colours(state.colour).word));
        noteForLines(face);
        m_faces->addFace(face);
    }

    void noteForLines(const std::vector<ZrGePoint3d>& face)
    {
        std::vector<ZrGePoint3d> seen;
        for (const ZrGePoint3d& corner : face) {
            if (m_viewport.projection().isBehindEye(corner))
                return;
            seen.push_back(m_viewport.cvwtd(corner));
        }
        m_silhouette.addFacet(seen);
        m_outlineColour = outputState().colour;
        if (m_look.crossings)
            m_faces->faces.push_back({m_object, std::move(seen)});
    }

    // Over the viewer's left shoulder, so that the sides of a box differ wherever one looks from; SHADE
    // lights from the eye. The side that is seen counts.
    double lightOn(const ZrGeVector3d& normal, bool isTurned) const
    {
        const double length = normal.length() * (isTurned ? -1 : 1);
        if (length == 0)
            return 1;
        const ZrGeVector3d seen = m_viewport.cvwtdv(normal) / length;
        const double aside = lookForOnce ? 0 : 0.32 * seen.y - 0.21 * seen.x;
        return 1 - m_look.light + m_look.light * std::clamp(seen.z + aside, 0., 1.);
    }
    bool looksAway(const ZrGeVector3d& normal) const { return m_viewport.cvwtdv(normal).z < 0; }

    void fill(const std::vector<ZrGePoint3d>& face, std::uint32_t colour)
    {
        if (m_look.isSmooth)
            return m_rounded.add(face, colour);
        ZrGeVector3d normal;
        for (std::size_t i = 1; i + 1 < face.size(); ++i)
            normal += (face[i] - face[0]).crossProduct(face[i + 1] - face[0]);
        m_faces->addFace(face, litColour(colour, lightOn(normal, looksAway(normal))));
    }

    static inline FaceGathering* running = nullptr;
    ZrViewport& m_viewport;
    const FaceLook m_look;
    const SeenColours m_colours;
    const std::shared_ptr<ShownFaces> m_faces;
    const ZrDbStub* m_object = nullptr;
    Silhouette m_silhouette; // of the object
    RoundedFacets m_rounded;
    ComplexColor m_outlineColour;
};

// Below all objects.
void showFilled(const ShownFaces& faces, const ZrViewport& viewport)
{
    std::vector<std::uint32_t> colours = faces.colours();
    for (std::uint32_t& each : colours)
        if (each)
            each = (each & 0xFFFFFF) | faces.look.opacity << 24;
    constexpr int wordCount = 17, cornerCount = 4, byAlpha = 2, smooth = 1, seen = 1;
    const ViewScale& scale = viewport.scale();
    const DisplayRect place = faces.place();
    const auto unit = [&](double way) { return std::llround(way * scale.unitsPerDisplay); };
    const std::int64_t left = unit(place.xMin - scale.sheet.xMin),
                       right = unit(place.xMax - scale.sheet.xMin),
                       bottom = unit(place.yMin - scale.sheet.yMin),
                       top = unit(place.yMax - scale.sheet.yMin);
    const std::int64_t corners[wordCount] = {left, top, right, top, right, bottom, left, bottom};
    ZrDisplay& display = *ZrDisplay::curDisplay();
    display.InsertSegmentAfter(0, 0, kMainMode, 0, seen, SegmentHints::Entity);
    display.AddLgscImage(viewport.index(), corners, cornerCount, faces.width(), faces.height(),
                         colours.data(), kMainMode, byAlpha, smooth, {});
    display.CloseSegment(kMainMode);
}

// What no object draws itself: outlines of round ones, and where faces cut each other.
void drawOwnLines(ShownFaces& faces, ZrViewport& viewport)
{
    constexpr int foreground = 7, seen = 1;
    const int colour = faces.look.crossings.value_or(foreground);
    ZrDisplay& display = *ZrDisplay::curDisplay();
    display.Vrel::OpenSegment(0, kMainMode, 0, seen, SegmentHints::Entity);
    {
        const LooseGraphicsScope loose(kMainMode);
        for (const auto& [line, itsColour] : std::exchange(faces.outlines, {})) {
            outputState().colour = itsColour;
            drawBefore(faces, line, viewport);
        }
        outputState().colour = ComplexColor::index(colour < FaceLook::ownColour - 1 ? colour : foreground);
        for (const glineseg& each : crossingsOf(std::exchange(faces.faces, {})))
            drawBefore(faces, each, viewport);
    }
    display.CloseSegment(kMainMode);
}

bool drawWithFaces(ZrViewport& viewport, const FaceLook& look)
{
    const OverrideCurrentVp current(&viewport);
    const GenerationListScope alone(std::vector{&viewport});
    const std::shared_ptr<ShownFaces> faces = FaceGathering(viewport, look).run();
    if (!faces)
        return false;
    viewport.regenMarks().faces = faces;
    if (look.fills)
        showFilled(*faces, viewport);
    const VectorTakerScope asLines([](int, int, int, int, int) {}); // curves and texts come as lines, too
    if (!look.fills)
        drawOwnLines(*faces, viewport);
    return ipregen();
}
} // namespace

bool styleHasChanged(ZrViewport& viewport)
{
    const auto* const faces = static_cast<const ShownFaces*>(viewport.regenMarks().faces.get());
    return faces && !(faces->style == styleOf(viewport));
}

void facesHaveChanged()
{
    for (ZrViewport* const each : allViewports())
        each->regenMarks().needsRefresh |= each->regenMarks().faces != nullptr;
}

ShadeMode shadeModeOf(ZrDbObjectId visualStyle)
{
    using enum ShadeMode;
    const ZrDbObjectPointer<ZrDbVisualStyle> style(visualStyle);
    const ZrGiVisualStyle look = style ? style->look() : ZrGiVisualStyle();
    if (!look.faceStyle)
        return look.hidesLines() ? Hidden : Wireframe;
    if (look.lightingQuality)
        return look.edges ? SmoothWithEdges : Smooth;
    return look.edges ? FlatWithEdges : Flat;
}

ShadeMode shadeModeOf(const ZrViewport& viewport)
{
    const auto shown = static_cast<ShadeMode>(viewport.settings().view.renderMode);
    if (!plotgen)
        return shown;
    switch (viewport.shadePlot()) {
    case ZrDbViewport::kAsDisplayed: return shown;
    case ZrDbViewport::kWireframe: return ShadeMode::Wireframe;
    case ZrDbViewport::kHidden: return ShadeMode::Hidden;
    case ZrDbViewport::kVisualStyle: return shadeModeOf(viewport.shadePlotId());
    default: return ShadeMode::Flat;
    }
}

bool drawAsShown()
{
    std::vector<ZrViewport*> plain, withFaces;
    for (ZrViewport* const each : generationViewports()) {
        each->regenMarks().faces = nullptr;
        (lookOf(*each).hidesLines ? withFaces : plain).push_back(each);
    }
    if (withFaces.empty())
        return ipregen();
    if (!plain.empty()) {
        const GenerationListScope drawn(plain);
        if (!ipregen())
            return false;
    }
    return std::ranges::all_of(withFaces,
                               [](ZrViewport* each) { return drawWithFaces(*each, lookOf(*each)); });
}

namespace
{
void put(const glineseg& part, ZrViewport& viewport)
{
    const ViewScale& scale = viewport.scale();
    const ZrPoint<int> from = scale.logical(part.from.x, part.from.y),
                       to = scale.logical(part.to.x, part.to.y);
    rfvtakeVec({from.x, from.y, to.x, to.y}, viewport);
}

// The object keeps its own where no other is wanted.
void takeColour(int colour)
{
    ZrRfSubsData& state = outputState();
    if (colour < ZrCm::indexByLayer)
        state.colour = ComplexColor::index(colour);
    else if (colour == ZrCm::indexByLayer)
        state.colour = layerCache()[state.layer].colour;
}

// Edges of faces may be left out, or all have one colour.
void drawVisible(const ShownFaces& faces, const glineseg& part, ZrViewport& viewport)
{
    ZrRfSubsData& state = outputState();
    const Edges edges = faces.look.edges;
    const bool isEdge = edges != Edges::Own && state.entity && faces.isSolid(state.entity->actual()) &&
                        faces.isOnFace(part.from + (part.to - part.from) / 2);
    const ZrScopeGuard putBack([&, colour = state.colour, isUnpainted = state.isUndashedPath] {
        state.colour = colour;
        state.isUndashedPath = isUnpainted;
    });
    if (isEdge && edges == Edges::OneColour)
        takeColour(faces.look.edgeColour);
    else if (isEdge)
        state.isUndashedPath = true; // picked like others
    put(part, viewport);
}

double lengthOf(const glineseg& line)
{
    return std::max(std::abs(line.to.x - line.from.x), std::abs(line.to.y - line.from.y));
}

// Dashes and spaces of lines behind faces, in half pixels, as OBSCUREDLTYPE numbers them. A dash of 0 is a
// dot.
struct Dashes {
    double dash, space;
};
constexpr Dashes obscuredDashes[] = {{0, 0},   {0, 0},    {30, 20},   {0, 20},   {25, 75}, {50, 50},
                                     {75, 25}, {50, 150}, {100, 100}, {150, 50}, {60, 40}, {0, 100}};

void drawObscured(const ShownFaces& faces, const glineseg& part, ZrViewport& viewport)
{
    constexpr int whole = 1;
    constexpr double mostDashes = 10000;
    const int type = std::clamp(faces.look.obscuredType, 0, static_cast<int>(std::size(obscuredDashes)) - 1);
    ZrRfSubsData& state = outputState();
    const ZrScopeGuard putBack([&, colour = state.colour] { state.colour = colour; });
    takeColour(faces.look.obscuredColour);
    const double length = lengthOf(part), unit = faces.pixel / 2;
    const double dash = obscuredDashes[type].dash * unit, step = dash + obscuredDashes[type].space * unit;
    const ZrGeVector3d way = part.to - part.from;
    if (type == whole || !(length > dash) || length > step * mostDashes)
        return put(part, viewport);
    for (double at = 0; at < length; at += step)
        put({part.from + way * (at / length), part.from + way * (std::min(at + dash, length) / length)},
            viewport);
}

// Without the gap at ends that lie inside the line. Nothing: the gaps meet.
std::optional<glineseg> withGaps(const glineseg& part, const glineseg& whole, double gap)
{
    const double length = lengthOf(part);
    const double from = part.from.isEqualTo(whole.from) ? 0 : gap, to = part.to.isEqualTo(whole.to) ? 0 : gap;
    if (from + to == 0)
        return part;
    if (from + to >= length)
        return {};
    const ZrGeVector3d way = (part.to - part.from) / length;
    return glineseg{part.from + way * from, part.to - way * to};
}
} // namespace

void drawBefore(const DepthPicture& picture, const glineseg& seen, ZrViewport& viewport)
{
    const auto& faces = static_cast<const ShownFaces&>(picture);
    const FaceLook& look = faces.look;
    if (textIsWhole && !look.fills)
        return put(seen, viewport);
    const double gap = look.gap * faces.pixel;
    const std::vector<glineseg> visible = faces.visibleParts(seen);
    for (const glineseg& each : visible)
        if (const auto part = withGaps(each, seen, gap))
            drawVisible(faces, *part, viewport);
    if (!look.obscuredType)
        return;
    ZrGePoint3d from = seen.from;
    const auto drawUpTo = [&](const ZrGePoint3d& to) {
        const glineseg behind{from, to};
        if (const auto part = withGaps(behind, seen, gap); part && lengthOf(behind) > faces.pixel)
            drawObscured(faces, *part, viewport);
    };
    for (const glineseg& each : visible) {
        drawUpTo(each.from);
        from = each.to;
    }
    drawUpTo(seen.to);
}

TextShownWhole::TextShownWhole()
    : m_before(std::exchange(textIsWhole, textIsWhole || !getSysVarInt(L"HIDETEXT", 0)))
{
}

TextShownWhole::~TextShownWhole()
{
    textIsWhole = m_before;
}

bool TextShownWhole::isInForce()
{
    return textIsWhole;
}

static void drawOnceAs(const FaceLook& look)
{
    ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return;
    const DisableDocumentActivation inFront;
    const GenerationListScope alone(GenerationListScope::Viewports::Current);
    viewport->RecalculateScaling();
    lookForOnce = look;
    const ZrScopeGuard end([&] {
        lookForOnce.reset();
        viewport->regenMarks().faces = nullptr; // what is drawn from now on is seen
    });
    fullregen();
    viewport->regenMarks().isIncomplete = true; // another view needs other lines
}

void hideLines()
{
    drawOnceAs(FaceLook::of(ShadeMode::Hidden));
}

void shadeFaces()
{
    drawOnceAs(FaceLook::ofShadedEdges());
}
