// Dimensions that are measured again on each part, or on some: a frame stands round the value, with a name
// for the check before it and how often it is made behind it.
#pragma once

#include <vector>

#include "database/dimensions/styled_pieces.h"
#include "database/ZrDbDimension.h"

namespace zr
{

struct Inspection {
    bool isOn = false;
    int frame = 0; // ZrDbDimension::InspectionFrame
    ZrString label, rate;

    bool has(int bit) const { return frame & bit; }
};
Inspection inspectionOf(const ZrDbDimension& dimension);

// How it is laid out round a value of some size.
class InspectionFrame
{
public:
    InspectionFrame(const ZrDbDimension& dimension, const ZrDbHeader& look, double valueWidth, double height,
                    double gap);

    double width() const { return m_width; }      // of all that is framed
    double valueAside() const { return m_value; } // of its middle, from that of the whole
    void draw(StyledPieces& pieces, const ZrGePoint3d& middle, const ZrGeVector3d& along) const;

private:
    struct Cell {
        ZrString text; // empty: the value
        double width, middle;
    };
    void add(const ZrString& text, double width);
    void drawFrame(StyledPieces& pieces, const ZrGePoint3d& middle, const ZrGeVector3d& along) const;

    const ZrDbDimension& m_dimension;
    const ZrDbHeader& m_look;
    const Inspection m_inspection;
    const double m_gap, m_half; // of the height, with the gap
    std::vector<Cell> m_cells;
    double m_width = 0, m_value = 0;
};

} // namespace zr
