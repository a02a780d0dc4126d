/*
 * Lays out and draws the row of cells round an inspected value, and gives ZrDbDimension access to
 * the settings behind it. The constructor settles all widths and middles, counted from the middle
 * of the whole, so that draw only has to place them along a direction. The setters share one path:
 * read the settings, change them, store them, and rebuild the dimension's picture if storing went
 * well.
 */
#include "database/dimensions/inspection.h"

#include <cmath>

#include "database/dimensions/own_values.h"
#include "database/dimensions/picture.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbMText.h"

using Status = Zorv::ErrorStatus;

namespace zr
{

static double widthOf(const ZrDbDimension& dimension, const ZrDbHeader& look, const ZrString& text)
{
    // Measured on the same kind of text that draw makes, so that a cell fits what is written in
    // it.
    const std::unique_ptr<ZrDbMText> letters = emptyText(dimension, look);
    letters->setContents(text);
    return letters->actualWidth();
}

InspectionFrame::InspectionFrame(const ZrDbDimension& dimension, const ZrDbHeader& look, double valueWidth,
                                 double height, double gap)
    : m_dimension(dimension), m_look(look), m_inspection(inspectionOf(dimension)), m_gap(gap),
      m_half(height / 2 + gap)
{
    const bool hasEnds = !m_inspection.has(ZrDbDimension::kInspectionNone);
    const double end = hasEnds ? m_half : 0; // as long as the frame is high, half at each side
    // With height 2 and gap 1 the half is 2. A label 4 wide then gets a cell of 6 and a value 6
    // wide one of 8, and the whole is 2 + 6 + 8 + 2 = 18. From its middle, the label stands at -4
    // and the value at 3.
    m_width = end;
    if (m_inspection.has(ZrDbDimension::kInspectionLabel) && !m_inspection.label.empty())
        add(m_inspection.label, widthOf(dimension, look, m_inspection.label));
    add({}, valueWidth);
    // Taken before the rate is added, while the value's cell is still the last.
    m_value = m_cells.back().middle;
    if (m_inspection.has(ZrDbDimension::kInspectionRate) && !m_inspection.rate.empty())
        add(m_inspection.rate, widthOf(dimension, look, m_inspection.rate));
    m_width += end;
    for (Cell& cell : m_cells)
        cell.middle -= m_width / 2;
    m_value -= m_width / 2;
}

void InspectionFrame::add(const ZrString& text, double width)
{
    const double whole = width + 2 * m_gap;
    m_cells.push_back({text, whole, m_width + whole / 2});
    m_width += whole;
}

void InspectionFrame::draw(StyledPieces& pieces, const ZrGePoint3d& middle, const ZrGeVector3d& along) const
{
    for (const Cell& cell : m_cells) {
        // An empty text marks the cell of the value; empty labels and rates get no cell, so they
        // cannot be mistaken for it.
        if (cell.text.empty())
            continue;
        std::unique_ptr<ZrDbMText> text = emptyText(m_dimension, m_look);
        text->setContents(cell.text);
        text->setDirection(along);
        text->setLocation(middle + along * cell.middle);
        pieces.add(std::move(text), {m_look.dimclrt()});
    }
    if (!m_inspection.has(ZrDbDimension::kInspectionNone))
        drawFrame(pieces, middle, along);
}

void InspectionFrame::drawFrame(StyledPieces& pieces, const ZrGePoint3d& middle,
                                const ZrGeVector3d& along) const
{
    const ZrGeVector3d normal = m_dimension.normal(), up = normal.crossProduct(along) * m_half;
    const PieceLook look{m_look.dimclrd(), m_look.dimlwd()};
    // The straight edges stop half a height before the outermost points, which leaves room for the
    // tips or half circles.
    const ZrGeVector3d side = along * (m_width / 2 - m_half);
    for (const ZrGeVector3d& edge : {up, -up})
        pieces.addLine(middle - side + edge, middle + side + edge, look);
    // Dividers stand where a cell begins, except for the first, which borders on the end piece.
    for (std::size_t i = 1; i < m_cells.size(); ++i) {
        const ZrGePoint3d between = middle + along * (m_cells[i].middle - m_cells[i].width / 2);
        pieces.addLine(between - up, between + up, look);
    }
    for (const double way : {1.0, -1.0}) {
        const ZrGePoint3d end = middle + side * way;
        const ZrGeVector3d out = along * way;
        if (m_inspection.has(ZrDbDimension::kInspectionAngular)) {
            pieces.addLine(end + up, end + out * m_half, look);
            pieces.addLine(end + out * m_half, end - up, look);
            continue;
        }
        // Arcs run counter-clockwise, so one starts below and the other above for both to bulge
        // outwards.
        const double start = normal.perpVector().angleTo(-up * way, normal);
        pieces.add(std::make_unique<ZrDbArc>(end, normal, m_half, start, start + M_PI), look);
    }
}

} // namespace zr

bool ZrDbDimension::inspection() const
{
    return zr::inspectionOf(*this).isOn;
}
int ZrDbDimension::inspectionFrame() const
{
    return zr::inspectionOf(*this).frame;
}
ZrString ZrDbDimension::inspectionLabel() const
{
    return zr::inspectionOf(*this).label;
}
ZrString ZrDbDimension::inspectionRate() const
{
    return zr::inspectionOf(*this).rate;
}

template <class Change> static Status changeInspection(ZrDbDimension& dimension, const Change& change)
{
    zr::Inspection inspection = zr::inspectionOf(dimension);
    change(inspection);
    const Status status = zr::keepInspection(dimension, inspection);
    // If storing fails, its status goes back and the picture is not rebuilt.
    return status == Zorv::eOk ? dimension.recomputeDimBlock() : status;
}
Status ZrDbDimension::setInspection(bool isOn)
{
    return changeInspection(*this, [&](zr::Inspection& inspection) {
        inspection.isOn = isOn;
        // A frame without a shape would have none to show, so it becomes round and keeps its other
        // bits. Turning it off leaves the frame as it was.
        if (isOn && !(inspection.frame & kInspectionShapes))
            inspection.frame |= kInspectionRound;
    });
}
Status ZrDbDimension::setInspectionFrame(int frame)
{
    return changeInspection(*this, [&](zr::Inspection& inspection) { inspection.frame = frame; });
}
Status ZrDbDimension::setInspectionLabel(const wchar_t* label)
{
    return changeInspection(*this, [&](zr::Inspection& inspection) { inspection.label = label; });
}
Status ZrDbDimension::setInspectionRate(const wchar_t* rate)
{
    return changeInspection(*this, [&](zr::Inspection& inspection) { inspection.rate = rate; });
}
