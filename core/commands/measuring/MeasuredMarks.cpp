/*
 * Gathers lines, shades and labels at places of the drawing, and turns them into places on the
 * screen only in show(). Adding or clearing therefore changes nothing in view until show() is
 * called, and a changed view needs just another show() with the same marks. The text functions
 * beside it write values by the drawing's unit variables, read anew at each call.
 */
#include "measuring/MeasuredMarks.h"

#include <cmath>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/unit_texts.h"
#include "geometry/curves3d.h"
#include "measuring/message_names.h"
#include "notices/ZrEditor.h"
#include "variables/system_variables.h"
#include "viewports/ZrViewport.h"

namespace
{

constexpr int green = 3, red = 1, orange = 30; // colours by number

// Needs a current viewport; show() makes sure of it before it calls this.
ZrGePoint2d seen(const LocalPoint& local)
{
    const ZrGePoint3d point = GetCurVP()->cvltd(local.numbers());
    return {point.x, point.y};
}

// Both sides of a bent face may be in view, one behind the other. With the way there and back they are one
// outline.
std::vector<ZrGePoint2d> largerSideOf(const std::vector<ZrGePoint2d>& facets)
{
    struct Side {
        std::vector<ZrGePoint2d> outline;
        double size = 0;
    } front, back;
    for (std::size_t i = 0; i + 2 < facets.size(); i += 3) {
        const ZrGePoint2d &a = facets[i], &b = facets[i + 1], &c = facets[i + 2];
        const ZrGeVector2d first = b - a, second = c - a;
        // Twice the triangle's area, with a sign that tells which way round it appears, and so
        // which side is seen: (0, 0), (4, 0), (0, 3) gives 4 * 3 - 0 * 0 = 12, the front. Doubled
        // sizes do for comparing.
        const double size = first.x * second.y - first.y * second.x;
        Side& side = size > 0 ? front : back;
        side.size += std::abs(size);
        // Each triangle is closed, then the outline returns to its very first corner. The way from
        // there to the next triangle is so walked in both directions and encloses nothing.
        side.outline.insert(side.outline.end(), {a, b, c, a});
        side.outline.push_back(ZrGePoint2d(side.outline.front()));
    }
    return front.size < back.size ? back.outline : front.outline;
}

} // namespace

ZrString lengthText(double length)
{
    return distanceText(length, {getSysVarInt(L"LUNITS"), getSysVarInt(L"LUPREC")});
}
ZrString areaText(double area)
{
    return areaText(area, {getSysVarInt(L"LUNITS"), getSysVarInt(L"LUPREC")});
}
ZrString volumeText(double volume)
{
    constexpr int engineering = 3, architectural = 4;
    const int units = getSysVarInt(L"LUNITS");
    // Only the two units in feet and inches name what the number counts; the others leave it bare.
    return smallNumberText(volume, getSysVarInt(L"LUPREC")) +
           (units == engineering || units == architectural ? rcCoreMsg(Message::CubicInches) : ZrString());
}
ZrString angleText(double radians)
{
    const int units = getSysVarInt(L"AUNITS");
    const UnitForm form = formOfMeasured(radians, {units, getSysVarInt(L"AUPREC")});
    // The degree sign goes with decimal degrees alone.
    return turnText(radians, form) + (units == 0 ? L"\u00B0" : L"");
}

MeasuredMarks::MeasuredMarks()
{
    hearEditor(this);
}

MeasuredMarks::~MeasuredMarks()
{
    // Without this the editor would go on calling an object that is gone.
    hearEditorNoMore(this);
}

void MeasuredMarks::clear()
{
    m_shapes.clear();
    m_labels.clear();
}

void MeasuredMarks::addLine(std::vector<LocalPoint> points, Line look)
{
    OverlayPicture::Area line{.corners = {}, .colour = ComplexColor::index(orange)};
    line.isClosed = false;
    line.isDashed = look == Line::Dashed;
    m_shapes.push_back({std::move(points), line});
}

void MeasuredMarks::addShade(std::vector<LocalPoint> corners, Shade shade)
{
    constexpr int quarter = 64;
    OverlayPicture::Area area{.corners = {},
                              .colour = ComplexColor::index(shade == Shade::Counted ? green : red)};
    area.fill = quarter;
    area.hasOutline = false; // it leads to islands and back
    m_shapes.push_back({std::move(corners), area});
}

void MeasuredMarks::addBentShade(std::vector<LocalPoint> facets, Shade shade)
{
    addShade(std::move(facets), shade);
    // addShade() has just put the shape at the end. From now on show() reads its points in threes.
    m_shapes.back().areFacets = true;
}

void MeasuredMarks::addLabel(const LocalPoint& place, const ZrString& text)
{
    m_labels.push_back({place, text});
}

void MeasuredMarks::addLength(const LocalPoint& from, const LocalPoint& to, Line look)
{
    addLine({from, to}, look);
    // The label is written with the scale of this moment, so setScale() has to come before: points
    // 5 apart at scale 50 read 250, and a later scale doesn't change that.
    addLabel(from + (to - from) / 2, lengthText(from.distanceTo(to) * m_scale));
}

void MeasuredMarks::show()
{
    constexpr int besideThePlace = 4;
    if (!GetCurVP())
        return;
    std::vector<OverlayPicture::Area> areas;
    for (const Shape& shape : m_shapes) {
        std::vector<ZrGePoint2d> corners;
        for (const LocalPoint& point : shape.points)
            corners.push_back(seen(point));
        areas.push_back(shape.look);
        areas.back().corners = shape.areFacets ? largerSideOf(corners) : std::move(corners);
    }
    m_picture.show(std::move(areas));
    // Pictures beyond the number of labels are destroyed, which takes surplus labels off the
    // screen; the others are used again.
    m_labelPictures.resize(std::min(m_labelPictures.size(), m_labels.size()));
    for (std::size_t i = 0; i < m_labels.size(); ++i) {
        if (i == m_labelPictures.size())
            m_labelPictures.push_back(std::make_unique<OverlayPicture>());
        m_labelPictures[i]->show(
            {}, {.text = m_labels[i].text, .place = seen(m_labels[i].place), .away = besideThePlace});
    }
}
