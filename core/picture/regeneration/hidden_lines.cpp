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
#include "regeneration/segment_output.h"
#include "regeneration/silhouette.h"
#include "regeneration/takers.h"
#include "spaceviews/RoundedFacets.h"
#include "spaceviews/SpaceModel.h"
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

struct FaceColours {
    std::uint32_t dark, bright; // 0xAARRGGBB
};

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

    bool isWarmAndCool = false;
    bool isPale = false; // with less colour

    static constexpr int ownColour = 257;

    FaceColours coloursOf(std::uint32_t own) const; // 0xAARRGGBB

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

// Faces from warm to cool show their shape without getting dark.
FaceColours FaceLook::coloursOf(std::uint32_t own) const
{
    const std::uint32_t alpha = (own >> 24) * opacity / 255 << 24;
    const std::uint32_t colour = faceColour.value_or(own);
    const int red = colour >> 16 & 255, green = colour >> 8 & 255, blue = colour & 255;
    const auto mixed = [=](double share, const std::array<int, 3>& with) {
        const auto part = [=](int channel, std::size_t i) {
            return static_cast<std::uint32_t>(std::min(255., channel * share + with[i]));
        };
        return alpha | part(red, 0) << 16 | part(green, 1) << 8 | part(blue, 2);
    };
    if (isWarmAndCool)
        return {mixed(0.45, {0, 10, 90}), mixed(0.85, {50, 40, 0})};
    if (isPale) {
        const int grey = (red * 3 + green * 6 + blue) / 10;
        return {alpha, mixed(0.7, {grey * 3 / 10, grey * 3 / 10, grey * 3 / 10})};
    }
    return {alpha, mixed(1, {})};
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
    enum FaceColorMode { OwnColours, OneColour, Tinted, Pale };
    if (style.faceColorMode == OneColour || style.faceColorMode == Tinted)
        look.faceColour = style.monoColor.getRGB();
    look.isPale = style.faceColorMode == Pale;
    if (style.faceStyle == 2) {
        look.isWarmAndCool = true;
        look.light = 1;
    }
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

// The faces of a model as the viewport sees them.
class FacePainting
{
public:
    FacePainting(const ZrViewport& viewport, const FaceLook& look, SpaceModel& model)
        : m_projection(viewport.projection()), m_look(look), m_model(model),
          m_faces(std::make_shared<ShownFaces>(viewport, look))
    {
    }

    std::shared_ptr<ShownFaces> run()
    {
        for (const SpaceModel::Object& each : m_model.objects()) {
            m_faces->noteSolid(each.entity);
            if (m_look.fills && (each.isSeenThrough || m_look.opacity < opaque))
                m_faces->noteSeenThrough(each.entity);
        }
        if (m_look.fills) {
            const std::vector<RoundedFacets::Facet>& facets = m_model.facets();
            m_faces->addFacets(facets.size(), [&](std::size_t i) { return lit(facets[i]); });
        } else {
            for (const SpaceModel::Object& each : m_model.objects())
                hide(each);
        }
        return m_faces;
    }

private:
    static constexpr std::uint32_t opaque = 255;

    void hide(const SpaceModel::Object& object)
    {
        ComplexColor colour;
        for (const SpaceModel::Face& face : m_model.faces(object)) {
            if (face.isText)
                continue;
            const std::span corners = m_model.corners(face);
            m_faces->addFace(corners);
            if (std::ranges::any_of(corners,
                                    [&](const auto& each) { return m_projection.isBehindEye(each); }))
                continue;
            std::vector<ZrGePoint3d> seen;
            for (const ZrGePoint3d& corner : corners)
                seen.push_back(m_projection.toDisplay(corner));
            m_silhouette.addFacet(seen);
            colour = face.lines;
            if (m_look.crossings)
                m_faces->faces.push_back({object.entity, std::move(seen)});
        }
        for (const glineseg& line : m_silhouette.take())
            m_faces->outlines.push_back({line, colour});
    }

    // Over the viewer's left shoulder, so that the sides of a box differ wherever one looks from; SHADE
    // lights from the eye. The side that is seen counts.
    double lightOn(const ZrGeVector3d& normal, bool isTurned) const
    {
        const ZrGeVector3d seen = m_projection.toDisplay(normal) * (isTurned ? -1 : 1);
        const double aside = lookForOnce ? 0 : 0.32 * seen.y - 0.21 * seen.x;
        return 1 - m_look.light + m_look.light * std::clamp(seen.z + aside, 0., 1.);
    }

    LitFacet lit(const RoundedFacets::Facet& facet) const
    {
        const auto& [a, b, c] = facet.normals;
        const FaceColours colours = m_look.coloursOf(facet.colour);
        LitFacet lit{facet.corners, {}, colours.dark, colours.bright};
        if (m_look.isSmooth) {
            const bool isTurned = m_projection.toDisplay(a + b + c).z < 0;
            lit.lights = {lightOn(a, isTurned), lightOn(b, isTurned), lightOn(c, isTurned)};
        } else {
            lit.lights.fill(lightOn(facet.flat, m_projection.toDisplay(facet.flat).z < 0));
        }
        return lit;
    }

    const ViewProjection& m_projection;
    const FaceLook& m_look;
    SpaceModel& m_model;
    const std::shared_ptr<ShownFaces> m_faces;
    Silhouette m_silhouette; // of the object
};

// Below all objects.
void showFilled(const ShownFaces& faces, const ZrViewport& viewport)
{
    const FacePixels pixels = faces.pixels();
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
    display.AddLgscImage(viewport.index(), corners, cornerCount, pixels.width, pixels.height,
                         pixels.colours.data(), kMainMode, byAlpha, smooth, {});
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
    const std::shared_ptr<SpaceModel> model = SpaceModel::of(viewport);
    if (!model)
        return false;
    const std::shared_ptr<ShownFaces> faces = FacePainting(viewport, look, *model).run();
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
    for (ZrViewport* const each : allViewports()) {
        each->regenMarks().needsRefresh |= each->regenMarks().faces != nullptr;
        each->regenMarks().model = nullptr;
    }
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
    const ZrDbStub* const object = edges != Edges::Own && state.entity ? state.entity->actual() : nullptr;
    const bool isEdge =
        object && faces.isSolid(object) &&
        (faces.isSeenThrough(object) || faces.isOnFace(part.from + (part.to - part.from) / 2));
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
