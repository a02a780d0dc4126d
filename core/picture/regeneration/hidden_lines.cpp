#include "regeneration/hidden_lines.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "base/ZrScopeGuard.h"
#include "database/classic_print.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbViewport.h"
#include "display/colour_palette.h"
#include "display/ZrDisplay.h"
#include "documents/ZrApDocManager.h"
#include "regeneration/depth_picture.h"
#include "regeneration/draw_order.h"
#include "regeneration/layer_colours.h"
#include "regeneration/plot_queries.h"
#include "regeneration/polygon_output.h"
#include "regeneration/private/output_state.h"
#include "regeneration/regenerate.h"
#include "regeneration/regeneration_state.h"
#include "regeneration/segment_output.h"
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
enum class Edges { None, Own, LikeBackground };

struct FaceLook {
    bool hidesLines = false;
    bool fills = false;
    Edges edges = Edges::Own;
    double light = 0; // the share of a face's colour that depends on its direction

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
    case ShadeMode::Hidden: return {true};
    case ShadeMode::Flat:
    case ShadeMode::Smooth: return {true, true, Edges::None, diffuseShare()};
    case ShadeMode::FlatWithEdges:
    case ShadeMode::SmoothWithEdges: return {true, true, Edges::LikeBackground, diffuseShare()};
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
    default: return {true, true, Edges::LikeBackground, 0};
    }
}

std::optional<FaceLook> lookForOnce; // of HIDE and SHADE

FaceLook lookOf(const ZrViewport& viewport)
{
    return lookForOnce ? *lookForOnce : FaceLook::of(shadeModeOf(viewport));
}

ShadeMode modeOfStyle(ZrDbObjectId style)
{
    const auto is = [&](const wchar_t* name) { return style == visualStyleNamed(curDwg, name); };
    if (is(flatVisualStyle) || is(L"Wireframe"))
        return ShadeMode::Wireframe;
    return is(L"Hidden") ? ShadeMode::Hidden : ShadeMode::FlatWithEdges;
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
        : m_viewport(viewport), m_look(look),
          m_faces(std::make_shared<DepthPicture>(viewport, look.fills ? DepthPicture::Keeps::Colours
                                                                      : DepthPicture::Keeps::Depths))
    {
    }

    // Null: the user interrupts.
    std::shared_ptr<DepthPicture> run()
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
            if (!regenEntity(each) ||
                (++drawn % betweenLooks == 0 && zrdbHostApplicationServices()->userBreak(true)))
                return false;
            if (m_faces->faceCount() > before)
                m_faces->noteSolid(each->actual());
        }
        return true;
    }

    void add(const std::vector<ZrGePoint3d>& face)
    {
        const ZrRfSubsData& state = outputState();
        if (!state.isUnseen && !layerCache()[state.layer].isHidden() &&
            !m_viewport.isLayerFrozen(state.layer))
            m_faces->addFace(face, m_look.fills ? lit(face, m_colours(state.colour)) : 0);
    }

    // The light comes from the eye.
    std::uint32_t lit(const std::vector<ZrGePoint3d>& face, ComplexColor colour) const
    {
        ZrGeVector3d normal;
        for (std::size_t i = 1; i + 1 < face.size(); ++i)
            normal += (face[i] - face[0]).crossProduct(face[i + 1] - face[0]);
        const double length = normal.length();
        const double towardsEye = length > 0 ? std::abs(m_viewport.cvwtdv(normal).z) / length : 1;
        const double share = 1 - m_look.light + m_look.light * towardsEye;
        const auto part = [&](unsigned shift) {
            return static_cast<std::uint32_t>((colour.word >> shift & 255) * share + 0.5) << shift;
        };
        return 0xFF000000 | part(16) | part(8) | part(0);
    }

    static inline FaceGathering* running = nullptr;
    ZrViewport& m_viewport;
    const FaceLook m_look;
    const SeenColours m_colours;
    const std::shared_ptr<DepthPicture> m_faces;
};

// Below all objects.
void showFilled(const DepthPicture& faces, const ZrViewport& viewport)
{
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
                         faces.colours().data(), kMainMode, byAlpha, smooth, {});
    display.CloseSegment(kMainMode);
}

bool drawWithFaces(ZrViewport& viewport, const FaceLook& look)
{
    const OverrideCurrentVp current(&viewport);
    const GenerationListScope alone(std::vector{&viewport});
    const std::shared_ptr<DepthPicture> faces = FaceGathering(viewport, look).run();
    if (!faces)
        return false;
    viewport.regenMarks().faces = faces;
    if (look.fills)
        showFilled(*faces, viewport);
    const VectorTakerScope asLines([](int, int, int, int, int) {}); // curves and texts come as lines, too
    return ipregen();
}
} // namespace

ShadeMode shadeModeOf(const ZrViewport& viewport)
{
    const auto shown = static_cast<ShadeMode>(viewport.settings().view.renderMode);
    if (!plotgen)
        return shown;
    switch (viewport.shadePlot()) {
    case ZrDbViewport::kAsDisplayed: return shown;
    case ZrDbViewport::kWireframe: return ShadeMode::Wireframe;
    case ZrDbViewport::kHidden: return ShadeMode::Hidden;
    case ZrDbViewport::kVisualStyle: return modeOfStyle(viewport.shadePlotId());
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

void drawBefore(const DepthPicture& faces, const glineseg& seen, ZrViewport& viewport)
{
    ZrRfSubsData& state = outputState();
    const Edges edges = lookOf(viewport).edges;
    const bool isOfFace = edges != Edges::Own && state.entity && faces.isSolid(state.entity->actual());
    const ViewScale& scale = viewport.scale();
    for (const glineseg& part : faces.visibleParts(seen)) {
        const ZrPoint<int> from = scale.logical(part.from.x, part.from.y),
                           to = scale.logical(part.to.x, part.to.y);
        const bool isEdge = isOfFace && faces.isOnFace(part.from + (part.to - part.from) / 2);
        const ComplexColor colour = state.colour;
        const bool isUnpainted = state.isUndashedPath;
        if (isEdge && edges == Edges::LikeBackground)
            state.colour = ComplexColor::index(0);
        else if (isEdge)
            state.isUndashedPath = true; // picked like others
        rfvtakeVec({from.x, from.y, to.x, to.y}, viewport);
        state.colour = colour;
        state.isUndashedPath = isUnpainted;
    }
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
