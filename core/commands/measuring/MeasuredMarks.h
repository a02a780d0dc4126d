// What was measured, shown over the drawing: lines, shaded areas, and labels with the values. It goes with
// the object.
#pragma once

#include <memory>
#include <vector>

#include "database/local_points.h"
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
    void addLine(std::vector<LocalPoint> points, Line look = Line::Solid);
    enum class Shade { Counted, TakenAway };
    void addShade(std::vector<LocalPoint> corners, Shade shade = Shade::Counted);
    void addBentShade(std::vector<LocalPoint> facets, Shade shade); // three corners each
    void addLabel(const LocalPoint& place, const ZrString& text);
    void setScale(double scale) { m_scale = scale; } // of lengths that labels tell
    void addLength(const LocalPoint& from, const LocalPoint& to, Line look = Line::Solid); // with its label
    void show();

    void viewChanged() override { show(); }

private:
    struct Shape {
        std::vector<LocalPoint> points;
        OverlayPicture::Area look;
        bool areFacets = false;
    };
    struct Label {
        LocalPoint place;
        ZrString text;
    };
    std::vector<Shape> m_shapes;
    std::vector<Label> m_labels;
    double m_scale = 1;
    OverlayPicture m_picture;
    std::vector<std::unique_ptr<OverlayPicture>> m_labelPictures;
};

ZrString lengthText(double length); // as the drawing's units want it
ZrString areaText(double area);
ZrString volumeText(double volume);
ZrString angleText(double radians);
