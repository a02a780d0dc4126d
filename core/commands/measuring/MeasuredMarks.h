// What was measured, shown over the drawing: lines, shaded areas, and labels with the values. It goes with
// the object. Points are local.
#pragma once

#include <memory>
#include <vector>

#include "geometry/points.h"
#include "notices/ZrEditorReactor.h"
#include "viewaids/OverlayPicture.h"

class ZrGeCurve3d;

class MeasuredMarks : public ZrEditorReactor
{
public:
    MeasuredMarks();
    ~MeasuredMarks() override;

    void clear(); // until the next show
    enum class Line { Solid, Dashed };
    void addLine(std::vector<ZrGePoint3d> points, Line look = Line::Solid);
    void addCurve(const ZrGeCurve3d& curve); // world coordinates
    enum class Shade { Counted, TakenAway };
    void addShade(std::vector<ZrGePoint3d> corners, Shade shade = Shade::Counted);
    void addLabel(const ZrGePoint3d& place, const ZrString& text);
    void addLength(const ZrGePoint3d& from, const ZrGePoint3d& to, Line look = Line::Solid); // with its label
    void show();

    void viewChanged() override { show(); }

private:
    struct Shape {
        std::vector<ZrGePoint3d> points;
        OverlayPicture::Area look;
    };
    struct Label {
        ZrGePoint3d place;
        ZrString text;
    };
    std::vector<Shape> m_shapes;
    std::vector<Label> m_labels;
    OverlayPicture m_picture;
    std::vector<std::unique_ptr<OverlayPicture>> m_labelPictures;
};

ZrString lengthText(double length); // as the drawing's units want it
ZrString areaText(double area);
ZrString volumeText(double volume);
ZrString angleText(double radians);
