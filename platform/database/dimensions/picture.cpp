/*
 * Draws a dimension as simple entities: lines, arcs, arrowheads, solids and a text. A Drawer is
 * made for one picture; it takes the look and the figure once, measures the text, decides what
 * finds room, and only then draws, since the lines depend on where the text stands. Places on the
 * dimension line are distances from its beginning, so 0 and its length are its ends, and what lies
 * beyond them is outside. Ordinates go a shorter way, with a leader instead of extension lines and
 * a dimension line. The pieces are gathered in one store and pass through the breaks at the end.
 */
#include "database/dimensions/picture.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

#include "database/dimensions/breaks.h"
#include "database/dimensions/dimension_data.h"
#include "database/dimensions/dimension_line.h"
#include "database/dimensions/figure.h"
#include "database/dimensions/inspection.h"
#include "database/dimensions/measured_text.h"
#include "database/dimensions/own_values.h"
#include "database/dimensions/size_picture.h"
#include "database/dimensions/styled_pieces.h"
#include "database/text/style_fonts.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbSolid.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "geometry/plane.h"

namespace zr
{
namespace
{

// By value, so that the constant member of Drawer can be set in its initialiser list.
DimensionFigure figureOf(const ZrDbDimension& dimension)
{
    DimensionFigure figure;
    dimension.getFigure(figure);
    return figure;
}

// Good for one run, which gives away the text and the pieces. It keeps references to the dimension
// and its data, so the dimension must outlive it and stay unchanged meanwhile.
class Drawer
{
public:
    // Members are set in the order of their declaration, and later ones need earlier ones: the
    // line needs figure and normal, scale and gap need the look. Keep that order when adding
    // fields.
    explicit Drawer(const ZrDbDimension& dimension)
        : m_dimension(dimension), m_data(dataOf(&dimension)), m_look(lookOf(dimension)),
          m_figure(figureOf(dimension)), m_normal(dimension.normal()), m_line(m_figure, m_normal),
          m_scale(scaleOf(m_look)), m_gap(std::abs(m_look.dimgap()) * m_scale), m_pieces(dimension)
    {
        // A tick size above 0 replaces arrowheads by strokes, whatever blocks are named, and is
        // then the size used for all room and tails.
        const bool areTicks = m_look.dimtsz() > 0;
        m_arrowSize = (areTicks ? m_look.dimtsz() : m_look.dimasz()) * m_scale;
        m_arrowheads[0] = m_look.dimsah() ? m_look.dimblk1() : m_look.dimblk();
        m_arrowheads[1] = m_look.dimsah() ? m_look.dimblk2() : m_look.dimblk();
        // One tick isn't enough: with an ordinary arrowhead at the other end, room is still
        // counted for both.
        m_runsOn = areTicks || (isTick(m_arrowheads[0]) && isTick(m_arrowheads[1]));
    }

    // The text is measured even if only some parts are wanted, because gaps and room depend on it
    // and its middle is returned in any case. It is finished last: finishText moves it away, while
    // the lines still ask whether there is one.
    DimensionPicture run(DimensionParts parts)
    {
        makeText();
        if (m_dimension.isKindOf(ZrDbOrdinateDimension::desc())) {
            drawOrdinate();
        } else {
            arrange();
            drawExtensionLines();
            drawDimensionLine();
            if (parts == DimensionParts::All)
                drawArrowheads();
            drawCentreMark();
        }
        if (parts == DimensionParts::All)
            finishText();
        return {withBreaks(m_dimension, plane(), m_pieces.take(), m_scale), m_middle};
    }

private:
    ZrGePlane plane() const { return {ZrGePoint3d() + m_normal * m_dimension.elevation(), m_normal}; }
    PieceLook lineLook() const { return {m_look.dimclrd(), m_look.dimlwd(), m_look.dimltype()}; }
    PieceLook extensionLook(int end) const
    {
        return {m_look.dimclre(), m_look.dimlwe(), end ? m_look.dimltex2() : m_look.dimltex1()};
    }

    void add(std::unique_ptr<ZrDbEntity> piece, const PieceLook& look)
    {
        m_pieces.add(std::move(piece), look);
    }
    void addLine(const ZrGePoint3d& from, const ZrGePoint3d& to, const PieceLook& look)
    {
        m_pieces.addLine(from, to, look);
    }

    // Text

    void makeText()
    {
        // Without contents m_text stays null and the sizes 0, which later steps take as "no text".
        const ZrString contents = MeasuredText(m_dimension, m_look).contents();
        if (contents.empty())
            return;
        m_text = emptyText(m_dimension, m_look);
        m_text->setContents(contentsForPiece(m_dimension, contents));
        m_width = m_text->actualWidth();
        m_height = m_text->actualHeight();
        // "\S" begins a stack in the codes of multiline text.
        if (contents.find(L"\\S") != contents.npos)
            measureStack();
        if (m_dimension.inspection()) {
            m_inspection.emplace(m_dimension, m_look, m_width + roomForArcSign(), m_height, m_gap);
            // The gaps are taken off because later code adds one on each side again. A frame 20
            // wide with a gap of 1 counts as 18, and 18 + 2 gives the frame back.
            m_width = m_inspection->width() - 2 * m_gap;
        }
    }

    // Stacked numbers reach below the baseline, so what is seen has another middle than the lines.
    void measureStack()
    {
        ZrArray<ZrGePoint3d> corners;
        m_text->getBoundingPoints(corners);
        if (corners.isEmpty())
            return;
        m_height = corners[0].distanceTo(corners[3]);
        const ZrGePoint3d middle = corners[0] + (corners[2] - corners[0]) / 2;
        // The text is attached by its middle, so its location is the middle of the lines. The
        // difference upwards is kept here, and finishText moves the text back by it.
        m_rise = (middle - m_text->location()).dotProduct(m_normal.crossProduct(m_text->direction()));
    }

    ZrGeVector3d horizontal() const { return m_normal.perpVector().rotateBy(m_data.horizontal, m_normal); }
    // Follows m_direction, so that must be set before anything that asks for up(), extent() or
    // aside().
    ZrGeVector3d up() const { return m_normal.crossProduct(m_direction); }
    // Ordinates have turned with what they measure, and are read along the nearest of their axes.
    ZrGeVector3d toRead(const ZrGeVector3d& direction) const
    {
        // The remainder lies between -45 and 45 degrees: a horizontal turned by 100 degrees counts
        // as 10, one by 60 as -30.
        const bool isOrdinate = m_dimension.isKindOf(ZrDbOrdinateDimension::desc());
        return readable(direction, m_normal,
                        isOrdinate ? std::remainder(m_data.horizontal, M_PI_2) : m_data.horizontal);
    }

    ZrGeVector3d textDirection(double place, bool isInside) const
    {
        // A rotation of its own wins over the style; 0 means that there is none.
        if (m_data.textRotation != 0)
            return horizontal().rotateBy(m_data.textRotation, m_normal);
        return (isInside ? m_look.dimtih() : m_look.dimtoh()) ? horizontal() : toRead(m_line.along(place));
    }

    bool isAlong(double place) const { return m_direction.isParallelTo(m_line.along(place)); }

    // Of the text's box, across a direction.
    double extent(const ZrGeVector3d& way) const
    {
        // The box's shadow on that direction, which must have length 1. A text 10 wide and 2 high
        // gives 10 along itself, 2 across, and about 8.5 at 45 degrees.
        return std::abs(way.dotProduct(m_direction)) * m_width + std::abs(way.dotProduct(up())) * m_height;
    }

    // From the dimension line to the middle of the text.
    ZrGeVector3d aside(double place) const
    {
        enum { Centred, Above, Outside, Standard, Below };
        // A text that doesn't run along the line can't stand above or below it, so it is treated
        // as centred. DIMTVP then moves it by multiples of the letters' height; 0 leaves it on the
        // line.
        if (m_look.dimtad() == Centred || !isAlong(place))
            return up() * (m_look.dimtvp() * m_look.dimtxt() * m_scale);
        // Half the height, so that the gap is left between line and text: with a height of 2.5 and
        // a gap of 0.625 the middle is 1.875 away.
        const double distance = m_gap + m_height / 2;
        if (m_look.dimtad() == Outside) {
            // On an arc the outside is away from its centre and differs from place to place; on a
            // straight line it is the same all along.
            const ZrGeVector3d away =
                m_figure.isArc ? (m_line.at(place) - m_figure.centre).normal() : m_figure.away;
            return away * distance;
        }
        return up() * (m_look.dimtad() == Below ? -distance : distance);
    }

    bool isSpoke() const
    {
        return m_dimension.isKindOf(ZrDbRadialDimension::desc()) ||
               m_dimension.isKindOf(ZrDbDiametricDimension::desc());
    }

    // What finds room between the extension lines: DIMATFIT says what goes outside first.
    void findRoom()
    {
        // The values of DIMATFIT. They matter only if text and arrowheads together are too long.
        // With a length of 10, a text of 8 and arrowheads of 5, Best and ArrowheadsFirst keep the
        // text inside, TextFirst keeps the arrowheads, and Both keeps neither. With a text of 12,
        // Best keeps the arrowheads.
        enum { Both, ArrowheadsFirst, TextFirst, Best };
        const double length = m_line.length(),
                     text = m_text ? extent(m_line.along(length / 2)) + 2 * m_gap : 0;
        const int count = m_figure.hasArrowhead[0] + m_figure.hasArrowhead[1];
        const double heads = m_runsOn ? 0 : count * m_arrowSize;
        const bool fitsText = text <= length, fitHeads = heads < length;
        if (text + heads <= length)
            return;
        const int first = m_look.dimatfit();
        m_isTextInside = fitsText && (first == ArrowheadsFirst || first == Best);
        m_areHeadsInside = !m_isTextInside && fitHeads && (first == TextFirst || first == Best);
        // DIMTIX forces the text inside even if it is longer than the line, and the arrowheads
        // give way.
        if (m_look.dimtix()) {
            m_isTextInside = true;
            m_areHeadsInside = false;
        }
        // A radius or diameter with its text outside has arrowheads inside just when the line is
        // drawn through the circle.
        if (isSpoke() && !m_isTextInside)
            m_areHeadsInside = m_look.dimtofl();
        // After the choices above, as ticks stay at the ends whatever they decided.
        m_areHeadsInside |= m_runsOn;
        // Arrowheads vanish only if they had to go outside, DIMTIX holds the text inside and
        // DIMSOXD forbids outer ones.
        m_hasHeads = m_areHeadsInside || !(m_look.dimtix() && m_look.dimsoxd());
    }

    void arrange()
    {
        // The direction at the middle is only a first one, which findRoom needs to measure the
        // text. Placing it may turn it again.
        const double length = m_line.length();
        m_direction = textDirection(length / 2, true);
        findRoom();
        // A text that somebody placed stays there, and its place decides whether it is inside.
        // What findRoom said about arrowheads still holds.
        if (m_data.isTextPlaced) {
            const double place = m_line.nearest(m_data.textPlace);
            m_isTextInside = place >= 0 && place <= length;
            // Beyond the ends, the direction at the nearer end counts.
            m_direction = textDirection(std::clamp(place, 0.0, length), m_isTextInside);
            m_middle = m_data.textPlace;
        } else if (m_isTextInside) {
            placeInside();
        } else {
            placeOutside();
        }
    }

    void placeInside()
    {
        enum { Middle, AtFirst, AtSecond, OverFirst, OverSecond };
        const double length = m_line.length(), half = extent(m_line.along(length / 2)) / 2;
        // Keeps the text clear of the arrowhead: a gap of 1, a text 20 long and an arrowhead of 3
        // put its middle 14 from the end.
        const double beside = m_gap + half + (m_runsOn ? 0 : m_arrowSize);
        const int wanted = m_look.dimjust();
        if (wanted == OverFirst || wanted == OverSecond)
            return placeOverExtension(wanted == OverSecond);
        // The line begins at the second end if it is swapped, so "first" then means its far end.
        // On a line of 100, 14 from the first end is place 14, or 86 if swapped.
        const bool isAtStart = (wanted == AtFirst) != m_figure.isSwapped;
        const double place = wanted == Middle ? length / 2 : isAtStart ? beside : length - beside;
        m_middle = m_line.at(place) + aside(place);
    }

    // The text is read along the extension line, behind its end and beside it. Noting the end
    // makes drawExtensionLines lengthen that line by the text's width, and joinText leave the
    // dimension line alone.
    void placeOverExtension(bool isSecond)
    {
        const ZrGePoint3d end = m_figure.ends[isSecond];
        const ZrGeVector3d away = m_figure.isArc ? (end - m_figure.centre).normal() : m_figure.away;
        m_direction = toRead(away);
        m_middle = end + away * (m_look.dimexe() * m_scale + m_width / 2) + up() * (m_gap + m_height / 2);
        m_endBelowText = isSecond;
    }

    // Behind the second end.
    void placeOutside()
    {
        // A swapped line has its second end at 0, where outwards is against its direction; hence
        // the -1.
        const double length = m_line.length(), end = m_figure.isSwapped ? 0 : length;
        const double way = m_figure.isSwapped ? -1 : 1;
        const ZrGeVector3d out = m_line.along(end) * way;
        m_direction = textDirection(end, false);
        // A leader length of its own, or as long as the tail that drawDimensionLine gives to outer
        // arrowheads.
        const double tail = m_data.leaderLength > 0 ? m_data.leaderLength : 2 * m_arrowSize;
        // Leaves room for the hook that drawHook adds: out by the tail, then sideways by an
        // arrowhead, the gap and half the text. With 2.5, 0.6 and a width of 10 the middle is 8.1
        // aside, its edge 2.5, and the bend falls at 0, straight behind the tail.
        if (isSpoke() && !isAlong(end)) {
            const ZrGeVector3d aside = m_direction * (out.dotProduct(m_direction) < 0 ? -1 : 1);
            m_middle = m_line.at(end) + out * tail + aside * (m_arrowSize + m_gap + m_width / 2);
            return;
        }
        // If the arrowheads are inside, no tail lies between the end and the text.
        const double toText = m_areHeadsInside && !isSpoke() ? m_gap : tail + m_gap;
        m_middle = m_line.at(end) + out * (toText + extent(out) / 2) + aside(end);
    }

    void finishText()
    {
        if (!m_text)
            return;
        m_text->setDirection(m_direction);
        // In a frame the value isn't in the middle: other fields shift it, and a sign before it
        // takes half its room from either side.
        const double aside = m_inspection ? m_inspection->valueAside() + roomForArcSign() / 2 : 0;
        m_text->setLocation(m_middle + m_direction * aside - up() * m_rise);
        // Letter height, background and width are all taken before the text is moved into the
        // pieces, after which m_text is null. The background also goes in first, so that it lies
        // beneath the text.
        const double letter = m_text->textHeight();
        hideWhatLiesBehind();
        const double width = m_inspection ? m_text->actualWidth() : m_width;
        add(std::move(m_text), {m_look.dimclrt()});
        drawArcSign(letter, m_middle + m_direction * aside, width);
        // A gap below 0 asks for a plain frame. m_gap has lost the sign, so the look is asked. An
        // inspection frame takes its place.
        if (m_inspection)
            m_inspection->draw(m_pieces, m_middle, m_direction);
        else if (m_look.dimgap() < 0)
            drawFrame();
    }

    std::array<ZrGePoint3d, 4> cornersOfFrame() const
    {
        // Round the box from the lower left corner as the text is read, with the gap on each side.
        const ZrGeVector3d x = m_direction * (m_width / 2 + m_gap), y = up() * (m_height / 2 + m_gap);
        return {m_middle - x - y, m_middle + x - y, m_middle + x + y, m_middle - x + y};
    }

    void hideWhatLiesBehind()
    {
        enum { None, AsDrawing, Coloured };
        const auto corners = cornersOfFrame();
        if (m_look.dimtfill() == AsDrawing) {
            // The mask's border is counted in letter heights: a gap of 0.625 at letters of 2.5
            // adds 0.25 to the narrowest one.
            const double border = TextMask::narrowest + m_gap / m_text->textHeight();
            m_text->setMask({TextMask::AsBackground, std::min(border, TextMask::widest)});
        } else if (m_look.dimtfill() == Coloured) {
            auto area = std::make_unique<ZrDbSolid>();
            area->setNormal(m_normal);
            area->setElevation(m_dimension.elevation());
            // A solid takes its corners in zigzag; going round the box would make two crossing
            // triangles of it.
            constexpr int order[] = {0, 1, 3, 2};
            for (int i = 0; i < 4; ++i)
                area->setVertexAt(i, corners[order[i]]);
            add(std::move(area), {m_look.dimtfillclr()});
        }
    }

    void drawFrame()
    {
        const auto corners = cornersOfFrame();
        for (std::size_t i = 0; i < corners.size(); ++i)
            addLine(corners[i], corners[(i + 1) % corners.size()], {m_look.dimclrd(), m_look.dimlwd()});
    }

    enum { SignBefore, SignAbove, NoSign }; // DIMARCSYM
    bool hasArcSign(int place) const
    {
        return m_dimension.isKindOf(ZrDbArcDimension::desc()) && m_look.dimarcsym() == place;
    }
    // Needs m_text, so it can't be asked once finishText has given the text away.
    double roomForArcSign() const // in a frame, where it always stands before the value
    {
        return hasArcSign(SignBefore) || hasArcSign(SignAbove) ? 1.5 * m_text->textHeight() : 0;
    }

    // An arc before the length of one, or above it.
    void drawArcSign(double letter, const ZrGePoint3d& value, double valueWidth)
    {
        // Within an inspection frame the sign stands before the value even if the style wants it
        // above.
        const bool isAbove = hasArcSign(SignAbove) && !m_inspection;
        if (!hasArcSign(SignAbove) && !hasArcSign(SignBefore))
            return;
        constexpr double half = 0.9; // of the arc's angle
        // The radius whose arc of twice that angle has the wanted chord: 10 wide gives 5 / sin
        // 0.9, about 6.4.
        const double width = isAbove ? valueWidth : letter, radius = width / 2 / std::sin(half);
        // The crest of the arc. Before the value its middle is one letter height away and it is as
        // wide as a letter is high, so it ends 1.5 heights from the value, as roomForArcSign
        // reckons.
        const ZrGePoint3d top = isAbove
                                    ? value + up() * (m_height / 2 + letter / 2)
                                    : value - m_direction * (valueWidth / 2 + letter) + up() * (letter / 2);
        // Angles of an arc count from the normal's perpendicular vector, so the direction up is
        // turned into one before going half the angle either way.
        const double middle = m_normal.perpVector().angleTo(up(), m_normal);
        add(std::make_unique<ZrDbArc>(top - up() * radius, m_normal, radius, middle - half, middle + half),
            {m_look.dimclrt()});
    }

    // Lines

    void drawExtensionLines()
    {
        const bool isLeftOut[] = {m_look.dimse1(), m_look.dimse2()};
        for (const int end : {0, 1}) {
            // An end without an origin has nothing to extend from.
            if (!m_figure.origins[end] || isLeftOut[end])
                continue;
            const ZrGePoint3d &from = *m_figure.origins[end], &to = m_figure.ends[end];
            const ZrGeVector3d way = to - from;
            const double length = way.length();
            double start = m_look.dimexo() * m_scale;
            // With a fixed length the line begins that far before the dimension line, but not
            // nearer to the origin than the offset. At 20 long, a fixed 5 starts at 15; a fixed 30
            // starts at the offset.
            if (m_look.dimfxlon())
                start = std::max(start, length - m_look.dimfxl() * m_scale);
            const double stop = length + m_look.dimexe() * m_scale + (end == m_endBelowText ? m_width : 0);
            // The test for zero length comes first, since the places are divided by it. If the
            // offset eats up the whole line, nothing is drawn.
            if (!way.isZeroLength() && start < stop)
                addLine(from + way * (start / length), from + way * (stop / length), extensionLook(end));
        }
    }

    void drawDimensionLine()
    {
        if (m_figure.isArc && !(m_figure.radius > 0)) // between parallel lines
            return;
        // Pieces are first gathered as stretches from place to place, then cut, and drawn at the
        // end. Whatever adds a stretch must come before the halves and arrowheads are cut out.
        const double length = m_line.length(), tail = 2 * m_arrowSize;
        LineParts parts;
        if (m_areHeadsInside || m_look.dimtofl())
            parts.add(0, length);
        // Outer arrowheads need something to stand on: with a size of 2.5 the stretches are -5 to
        // 0 and the length to 5 beyond it.
        if (!m_areHeadsInside && m_hasHeads) {
            if (hasHeadAt(0))
                parts.add(-tail, 0);
            if (hasHeadAt(length))
                parts.add(length, length + tail);
        }
        if (m_runsOn) {
            const double further = m_look.dimdle() * m_scale;
            parts.add(-further, 0);
            parts.add(length, length + further);
        }
        joinText(parts);
        leaveOutHalves(parts);
        leaveRoomForHeads(parts);
        // Cuts may leave crumbs; what isn't longer than the tolerance is dropped.
        for (const LineParts::Part& part : parts.all())
            if (part.to - part.from > ZrGeContext::gTol.equalPoint())
                add(m_line.piece(part.from, part.to), lineLook());
    }

    // The line runs to a text outside, below one beside it, and leaves a gap for one that stands on it.
    void joinText(LineParts& parts)
    {
        constexpr int movesLine = 0, hasLeader = 1;
        if (!m_text || m_endBelowText >= 0)
            return;
        const double place = m_line.nearest(m_middle), length = m_line.length();
        const ZrGeVector3d along = m_line.along(place), across = m_normal.crossProduct(along);
        const double half = extent(along) / 2, distance = m_middle.distanceTo(m_line.at(place));
        // Half a gap is allowed, so that a text set beside the line isn't taken for one on it. At
        // a height of 2.5 and a gap of 0.625 the limit is 1.5625: a text above stands 1.875 away,
        // a centred one 0.
        const bool isOnLine = distance < extent(across) / 2 + m_gap / 2;
        if (isSpoke() && !m_isTextInside && !isAlong(length))
            return drawHook(parts);
        // A line that meets the text stops a gap before it, while one that passes beneath goes on
        // to its far edge. With an end at 10, a text around 20, half its length 4 and a gap of 1,
        // that is 10 to 15 or 10 to 24.
        const double nearer = isOnLine ? half + m_gap : -half;
        // For a placed text DIMTMOVE decides; the line follows only at 0.
        const bool isReached = !m_data.isTextPlaced || m_look.dimtmove() == movesLine;
        if (!m_isTextInside && isReached) {
            if (place > length)
                parts.add(length, place - nearer);
            else
                parts.add(place + nearer, 0);
        }
        if (isOnLine)
            parts.cut(place - half - m_gap, place + half + m_gap);
        else if (m_data.isTextPlaced && m_look.dimtmove() == hasLeader)
            addLine(m_line.at(length / 2), edgeTowards(m_line.at(length / 2)), lineLook());
    }

    ZrGePoint3d edgeTowards(const ZrGePoint3d& point) const
    {
        // The side of the text that faces the point, a gap away from the letters.
        const bool isAhead = m_direction.dotProduct(point - m_middle) > 0;
        return m_middle + m_direction * ((m_width / 2 + m_gap) * (isAhead ? 1 : -1));
    }

    // From a circle to a horizontal text beside it.
    void drawHook(LineParts& parts)
    {
        const ZrGePoint3d end = m_line.at(m_line.length()), edge = edgeTowards(end);
        const ZrGeVector3d back = edge - m_middle;
        const ZrGePoint3d bend = edge + back.normal() * m_arrowSize;
        // The hook takes over from the end of the line, so any tail already added there goes away.
        parts.cut(m_line.length(), std::numeric_limits<double>::max());
        addLine(end, bend, lineLook());
        addLine(bend, edge, lineLook());
    }

    void leaveOutHalves(LineParts& parts)
    {
        constexpr double endless = std::numeric_limits<double>::max();
        const double length = m_line.length();
        // The halves meet at the text if it stands inside, even if it isn't in the middle.
        const double split = m_isTextInside && m_text ? m_line.nearest(m_middle) : length / 2;
        const bool isLeftOut[] = {m_look.dimsd1(), m_look.dimsd2()};
        // Index 1 is the second end, where a swapped line begins. Cutting without limit also takes
        // what runs beyond that end.
        if (isLeftOut[m_figure.isSwapped])
            parts.cut(-endless, split);
        if (isLeftOut[!m_figure.isSwapped])
            parts.cut(split, endless);
    }

    // Arrowheads. The line begins at the second one if it is swapped.

    int endAt(double place) const { return (place > 0) != m_figure.isSwapped; }
    // Only whether the place is above 0 counts, so it is meant for the two ends and not for places
    // between.
    bool hasHeadAt(double place) const { return m_figure.hasArrowhead[endAt(place)]; }

    void leaveRoomForHeads(LineParts& parts) const
    {
        if (!m_hasHeads || m_look.dimtsz() > 0)
            return;
        for (const double place : {0.0, m_line.length()}) {
            // The line mustn't show through an arrowhead, of whose size a part is covered. On a
            // line of 100 with 2.5 covered, inner ones cut 0 to 2.5 and 97.5 to 100, outer ones
            // -2.5 to 0 and 100 to 102.5.
            const double covered = coveredByArrowhead(m_arrowheads[endAt(place)]) * m_arrowSize;
            const bool isBehind = (place > 0) == m_areHeadsInside;
            if (hasHeadAt(place) && covered > 0)
                parts.cut(isBehind ? place - covered : place, isBehind ? place : place + covered);
        }
    }

    void drawArrowheads()
    {
        const bool isLeftOut[] = {m_look.dimsd1(), m_look.dimsd2()};
        for (const double place : {0.0, m_line.length()}) {
            const int end = endAt(place);
            // With its half of the line left out, an inner arrowhead goes too; an outer one stays.
            if (!m_hasHeads || !hasHeadAt(place) || (isLeftOut[end] && m_areHeadsInside))
                continue;
            // The way leads towards the tip: outwards for arrowheads inside, back to the line for
            // those outside.
            const bool isForwards = (place > 0) == m_areHeadsInside;
            drawArrowhead(
                end, {m_line.at(place), m_line.along(place) * (isForwards ? 1 : -1), m_normal, m_arrowSize});
        }
    }

    void drawArrowhead(int end, const ArrowheadPlace& place)
    {
        const PieceLook look{m_look.dimclrd(), m_look.dimlwd()};
        if (m_look.dimtsz() > 0) {
            // A stroke at 45 degrees through the end, reaching the size both along and across.
            // Turning the way round gives the same stroke, so both ends of a straight line slant
            // alike.
            const ZrGeVector3d stroke = (place.way + place.normal.crossProduct(place.way)) * place.size;
            addLine(place.tip - stroke, place.tip + stroke, look);
        } else {
            m_pieces.addArrowhead(m_arrowheads[end], place, look);
        }
    }

    // Below 0: with lines that leave the circle.
    void drawCentreMark()
    {
        // A mark is drawn only for radii and diameters with text and arrowheads both outside;
        // otherwise the line would run through the circle's inside. 0 means no mark.
        const double size = std::abs(m_look.dimcen()) * m_scale;
        if (!isSpoke() || m_isTextInside || m_areHeadsInside || size == 0)
            return;
        const double radius = m_figure.centre.distanceTo(m_figure.ends[1]);
        const ZrGeVector3d x = horizontal(), y = m_normal.crossProduct(x);
        for (const ZrGeVector3d& way : {x, y}) {
            addLine(m_figure.centre - way * size, m_figure.centre + way * size, lineLook());
            // With a size of 2.5 and a radius of 20, the cross reaches 2.5, and the lines go from
            // 5 to 22.5. In a circle no larger than twice the size there is no room for them.
            for (const double side : {-1, 1})
                if (m_look.dimcen() < 0 && radius > 2 * size)
                    addLine(m_figure.centre + way * (side * 2 * size),
                            m_figure.centre + way * (side * (radius + size)), lineLook());
        }
    }

    // A leader across what is measured, with a bend if the text stands elsewhere.
    void drawOrdinate()
    {
        const ZrGePoint3d from = m_figure.ends[0], to = m_figure.ends[1];
        const ZrGeVector3d along = m_figure.direction;
        const double whole = along.dotProduct(to - from), straight = 2 * m_arrowSize;
        // The slanted part takes as much as the straight end, two arrowheads. At 30 long and a
        // size of 2.5 it goes from 20 to 25; if there is too little length, it begins right at the
        // offset.
        const double first = std::max(m_look.dimexo() * m_scale, whole - 2 * straight);
        // Equal points have no direction to compare, so they are sorted out first.
        const bool isBent = !from.isEqualTo(to) && !(to - from).isParallelTo(along);
        const ZrGePoint3d start = from + along * (m_look.dimexo() * m_scale);
        if (isBent) {
            addLine(start, from + along * first, lineLook());
            addLine(from + along * first, to - along * straight, lineLook());
            addLine(to - along * straight, to, lineLook());
        } else {
            addLine(start, to, lineLook());
        }
        // Set before the middle, because extent() measures by it.
        m_direction =
            m_data.textRotation != 0 ? horizontal().rotateBy(m_data.textRotation, m_normal) : toRead(along);
        m_middle = m_data.isTextPlaced ? m_data.textPlace : to + along * (m_gap + extent(along) / 2);
    }

    const ZrDbDimension& m_dimension;
    // Belongs to the dimension; not a copy.
    const DimensionData& m_data;
    const ZrDbHeader m_look;
    const DimensionFigure m_figure;
    const ZrGeVector3d m_normal;
    const DimensionLine m_line;
    // The gap without its sign, which in the look asks for a frame.
    const double m_scale, m_gap;
    double m_arrowSize;
    // By end of the dimension, not of the line; endAt() translates between them.
    ZrDbObjectId m_arrowheads[2];
    bool m_runsOn; // ticks need no room, and the line may go on behind them

    std::unique_ptr<ZrDbMText> m_text;
    std::optional<InspectionFrame> m_inspection;
    // Of the lines of text at first; stacks change the height, and an inspection frame the width.
    double m_width = 0, m_height = 0;
    double m_rise = 0; // of the seen middle, from that of the lines
    ZrGePoint3d m_middle;
    ZrGeVector3d m_direction;
    // As if everything fitted, which findRoom leaves so if it does.
    bool m_isTextInside = true, m_areHeadsInside = true, m_hasHeads = true;
    // 0 or 1; -1 matches no end.
    int m_endBelowText = -1; // whose extension line the text stands beside
    StyledPieces m_pieces;
};

} // namespace

std::unique_ptr<ZrDbMText> emptyText(const ZrDbDimension& dimension, const ZrDbHeader& look)
{
    // A height fixed by the text style wins and isn't scaled: a DIMTXT of 2.5 at scale 4 gives 10,
    // but a style with 3 gives 3.
    const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(look.dimtxsty());
    const double fixed = style ? style->textSize() : 0;
    auto text = std::make_unique<ZrDbMText>();
    text->setNormal(dimension.normal());
    text->setTextStyle(look.dimtxsty());
    text->setTextHeight(fixed > 0 ? fixed : look.dimtxt() * scaleOf(look));
    // The drawer places texts by their middle, so its sums depend on this attachment.
    text->setAttachment(ZrDbMText::kMiddleCenter);
    return text;
}

// Works everything out anew at each call and leaves the dimension as it is.
DimensionPicture pictureOf(const ZrDbDimension& dimension, DimensionParts parts)
{
    return Drawer(dimension).run(parts);
}

} // namespace zr
