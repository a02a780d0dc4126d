// Rubber bands of commands that draw segment after segment.
#pragma once

#include "requests/ZrEdJig.h"

class ZrDbCurve;

// A line, or a polyline's segment in the plane of the user with the width that new ones get. Without length
// yet.
std::unique_ptr<ZrDbCurve> makeRubberSegment(const ZrGePoint3d& start, bool drawsLine);
void moveRubberEnd(ZrDbCurve& segment, const ZrGePoint3d& end);

// A line from a fixed start to the pointer, or a polyline's segment with its widths.
class LineJig : public ZrEdJig
{
public:
    LineJig(const ZrGePoint3d& start, int inputControls, bool drawsLine);
    ~LineJig() override;

    DragStatus getPoint(ZrGePoint3d& point); // world coordinates
    void setKeywords(const ZrString& keywords) { m_keywords = keywords; }
    void setStartEndWidth(double start, double end);

    DragStatus sampler() override;
    bool update() override;
    ZrDbEntity* entity() const override;

private:
    std::unique_ptr<ZrDbCurve> m_segment;
    ZrGePoint3d m_current;
    ZrString m_keywords;
    int m_inputControls;
};
