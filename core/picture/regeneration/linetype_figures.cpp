/*
 * Places texts and shapes along a line, or lets a registered program draw the line instead.
 * `drawLinetypeFigure` builds unit axes round the line and then writes a text or strokes a glyph
 * in them. Both this and the program's drawing run inside a `FigureScope`, because traits, model
 * transform and output state are shared with the line that is still being drawn and have to come
 * back unchanged. The other functions find out beforehand whether figures or a program are
 * involved at all.
 */
#include "regeneration/linetype_figures.h"

#include <cmath>
#include <numbers>

#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "base/ZrScopeGuard.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "database/ZrFontDescription.h"
#include "drawcontext/ZrGiContextImp.h"
#include "drawcontext/ZrGiSubEntityTraitsImp.h"
#include "fonts/stroke_font.h"
#include "geometry/classic_transforms.h"
#include "geometry/matrices.h"
#include "gi/ZrGiTextStyle.h"
#include "regeneration/header_codes.h"
#include "regeneration/layer_colours.h"
#include "regeneration/lines_before_faces.h"
#include "regeneration/private/output_state.h"
#include "regeneration/screen_requests.h"
#include "runtime/ZrRxClass.h"
#include "variables/system_variables.h"
#include "viewports/current_viewport.h"

namespace
{
using Figure = ZrDbLinetypeTableRecord::Figure;

// A figure has thin whole lines and stands in world coordinates, whatever is drawn around it.
class FigureScope
{
public:
    // Members are initialised before the body runs, so the copies hold what the line had, not what
    // is set here.
    FigureScope() : m_values(regenContext().traits().values())
    {
        ZrGiSubEntityTraitsImp& traits = regenContext().traits();
        traits.setThickness(0);
        traits.setLineType(curDwg->continuousLinetype());
        regenContext().swapPoints(m_points);
        mp_set(idmat);
        outputState().isExtruded = false;
        outputState().joined = nullptr;
    }
    ~FigureScope()
    {
        // Undoes the constructor. `mp_pop` matches its `mp_set`, so scopes have to end in the
        // reverse order of their beginning; the second swap brings the line's points back.
        outputState().isExtruded = m_wasExtruded;
        outputState().joined = m_dashes;
        mp_pop();
        regenContext().swapPoints(m_points);
        regenContext().traits().setValues(m_values);
    }
    FigureScope(const FigureScope&) = delete;
    FigureScope& operator=(const FigureScope&) = delete;

private:
    const LettersOfLine m_letters;
    const bool m_wasExtruded = outputState().isExtruded;
    JoinedLines* const m_dashes = outputState().joined;
    ZrGiSubEntityTraitsImp::Values m_values;
    std::vector<ZrGePoint3d> m_points;
};

// The plane round the line: x along it.
struct Frame {
    ZrGePoint3d origin;
    ZrGeVector3d x, y;

    ZrGeVector3d turned(double angle) const { return x * std::cos(angle) + y * std::sin(angle); }
};

// Of the line as the plane's own directions measure it.
double directionOf(const Frame& frame, const ZrGeVector3d& normal)
{
    // The plane's x axis follows from the normal alone, so lines in one plane are measured against
    // the same axis. The result lies between -pi and pi; a line along `north` gives pi/2.
    const ZrGeVector3d east = normal.perpVector(), north = normal.crossProduct(east);
    return std::atan2(frame.x.dotProduct(north), frame.x.dotProduct(east));
}

void drawText(const Figure& figure, Frame frame, const ZrGeVector3d& normal, double angle, bool isTurned,
              double scale)
{
    ZrGiTextStyle style;
    if (!fromZrDbTextStyle(style, figure.style) || !(style.load(curDwg) & 1))
        return;
    style.setTextSize(style.textSize() * figure.scale * scale);
    // Turned over it still fills the place that the pattern leaves for it, on the same line as otherwise: the
    // tail of a g doesn't move it.
    if (isTurned) {
        // With a width of 6, a size of 2 and an angle of 0 the start moves by (6, 2); written from
        // there at pi, the text runs back over the same place. `frame` is a copy, so the caller's
        // stays as it is.
        const double width = style.extents(figure.text.c_str(), true, -1, false).x;
        frame.origin = frame.origin + frame.turned(angle) * width +
                       frame.turned(angle + std::numbers::pi / 2) * style.textSize();
        angle += std::numbers::pi;
    }
    regenContext().text(frame.origin, normal, frame.turned(angle), figure.text.c_str(), -1, false, style);
}

void drawShape(const Figure& figure, const Frame& frame, const ZrGeVector3d& normal, double angle,
               double scale)
{
    const ZrDbObjectPointer<ZrDbTextStyleTableRecord> file(figure.style, ZrDb::kForRead);
    if (file && file->fonts().isStandIn) // its letters mean nothing here
        return regenContext().missesShapes(file->fileName());
    const zr::StrokeFont* const shapes = file ? file->fonts().strokes : nullptr;
    const zr::PenGlyph* const glyph = shapes ? shapes->glyph(figure.shape) : nullptr;
    if (!glyph)
        return;
    // Both axes carry the size: `normal` has length 1 and is at right angles to `x`, so `y` is as
    // long as `x` and the glyph keeps its proportions.
    const ZrGeVector3d x = frame.turned(angle) * (figure.scale * scale), y = normal.crossProduct(x);
    std::vector<ZrGePoint3d> points;
    for (const ZrGePoint2d& point : glyph->points)
        points.push_back(frame.origin + x * point.x + y * point.y);
    const ZrGePoint3d* next = points.data();
    // Strokes share one list of points: counts of 3 and 2 draw points 0 to 2, then 3 to 4, with no
    // line between them.
    for (const int count : glyph->counts) {
        regenContext().polyline(static_cast<unsigned>(count), next, nullptr, false, -1);
        next += count;
    }
}
} // namespace

void drawLinetypeFigure(const Figure& figure, const ZrGePoint3d& at, const ZrGeVector3d& along,
                        const ZrGeVector3d& normal, double scale)
{
    const ZrGeVector3d left = normal.crossProduct(along);
    // A line without length, or along its normal, has no side to put a figure on, and the axes
    // below couldn't be normalised.
    if (left.isZeroLength() || rgbrk || !drawsLinetypeFigures() ||
        (dragging && !getSysVarInt(L"COMPLEXLTPREVIEW")))
        return;
    // `normal` may lean towards the line; `up` is made from the two axes and so is at right angles
    // to both.
    const ZrGeVector3d x = along.normal(), y = left.normal(), up = x.crossProduct(y);
    const Frame frame{at + x * (figure.offset.x * scale) + y * (figure.offset.y * scale), x, y};
    const double direction = directionOf(frame, up);
    double angle = figure.rotation;
    // Angles count from the line, so its direction is taken off: at 90 degrees a rotation of 0
    // becomes -90, and the text lies along the plane's x axis.
    if (figure.direction == Figure::Direction::InPlane)
        angle -= direction;
    // The margin keeps lines at 90 degrees unturned despite rounding; one at 180 degrees is
    // turned.
    const bool isTurned =
        figure.direction == Figure::Direction::Readable && std::abs(direction) > std::numbers::pi / 2 + 1e-10;

    const FigureScope scope;
    if (figure.text.empty())
        drawShape(figure, frame, up, angle, scale);
    else
        drawText(figure, frame, up, angle, isTurned, scale);
}

static bool hasFigures(const ZrDbLinetypeTableRecord& linetype)
{
    for (int dash = 0; dash < linetype.dashCount(); ++dash)
        if (linetype.figureAt(dash))
            return true;
    return false;
}

bool hasLinetypeWithFigures(const ZrDbDatabase& drawing)
{
    const ZrDbObjectPointer<ZrDbSymbolTable> table(drawing.tableId(SymbolKind::Linetype));
    for (int i = 0; table && i < table->recordCount(); ++i)
        if (const ZrDbObjectPointer<ZrDbLinetypeTableRecord> linetype(table->idAt(i));
            linetype && hasFigures(*linetype))
            return true;
    return false;
}

bool isLineWithFigures(ZrDbStub* entity)
{
    // The class is asked of the id, so what isn't a curve needn't be opened: the null id leaves
    // `curve` empty.
    const bool isCurve = ZrDbObjectId(entity).objectClass()->isDerivedFrom(ZrDbCurve::desc());
    const ZrDbObjectPointer<ZrDbEntity> curve(isCurve ? entity : nullptr);
    if (!curve)
        return false;
    const bool isByLayer = curve->linetypeId() == curDwg->byLayerLinetype();
    const ZrDbObjectPointer<ZrDbLinetypeTableRecord> linetype(
        isByLayer ? ZrDbObjectId(layerCache()[layerCache().indexOf(curve->layerId())].linetype)
                  : curve->linetypeId());
    return linetype && hasFigures(*linetype);
}

// Programs that draw lines

namespace
{
template <class Draw>
bool askProgram(const ZrDbLinetypeTableRecord& linetype, double length, ZrViewport& viewport,
                const Draw& draw)
{
    ZrEdLinetypeElaborationCallback* const program = linetypeElaboration();
    ZrGiContextImp& context = regenContext();
    if (!program)
        return false;
    const auto& drawables = context.drawables();
    const ZrEdLinetypeElaborationCallback::Line line{
        linetype, drawables.empty() ? nullptr : ZrDbEntity::cast(drawables.back()), length};
    bool isDrawn = false;
    {
        // The inner block ends both scopes before the header message is sent, so the line's own
        // traits are back by then.
        const OverrideCurrentVp current(&viewport);
        const FigureScope scope;
        isDrawn = draw(*program, line, context.looseDraw());
    }
    context.sendHeaderMessage(nullptr, HeaderCode::Layer); // the line goes on with its own look
    return isDrawn;
}
} // namespace

bool isDrawnByProgram(const ZrDbLinetypeTableRecord& linetype)
{
    if (!linetypeElaboration() || linetype.extensionDictionary().isNull())
        return false;
    const ZrDbObjectPointer<ZrDbDictionary> notes(linetype.extensionDictionary());
    return notes && notes->has(L"DGNLSDEF");
}

bool drawLineByProgram(const ZrDbLinetypeTableRecord& linetype, double length, ZrViewport& viewport)
{
    return askProgram(linetype, length, viewport, [](auto& program, const auto& line, auto& draw) {
        return program.drawLine(line, draw);
    });
}

bool drawPieceByProgram(const ZrDbLinetypeTableRecord& linetype, double length, const glineseg& piece,
                        double position, ZrViewport& viewport)
{
    // `position` is the way from the start of the line to that of the piece, measured like
    // `length`. False leaves the piece to the linetype's own dashes.
    return askProgram(linetype, length, viewport, [&](auto& program, const auto& line, auto& draw) {
        return program.drawPiece(line, piece, position, draw);
    });
}
