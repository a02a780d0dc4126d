// Lines and arcs that a user draws one after the other. Arcs go on in the direction before them.
#pragma once

#include <memory>
#include <vector>

#include "database/local_points.h"
#include "questions/questions.h"

class ZrDbPolyline;
struct OpenEnd;

class DrawnPath
{
public:
    struct Vertex {
        LocalPoint point;
        double bulge = 0, startWidth = 0, endWidth = 0; // of the segment that begins here
        double direction = 0;                           // in which that one ends
    };

    explicit DrawnPath(const LocalPoint& start) : m_vertices{{start}} {}
    ~DrawnPath(); // polar tracking and ZOOM have forgotten it

    const std::vector<Vertex>& vertices() const { return m_vertices; }
    const LocalPoint& first() const { return m_vertices.front().point; }
    const LocalPoint& last() const { return m_vertices.back().point; }
    bool isClosed() const { return m_isClosed; }
    bool drawsArcs() const { return m_drawsArcs; }
    void setDrawsArcs(bool arcs) { m_drawsArcs = arcs; }
    double width() const { return m_width; } // with which the next segment begins
    void setWidths(double start, double end);

    // False: no arc leads there, and the user is told.
    bool add(const LocalPoint& point) { return add(point, bulgeTo(point, MayTurnOver::Yes)); }
    bool add(const LocalPoint& point, double bulge);
    double direction() const; // in which an arc goes on
    // The end of the next line or arc. Arcs touch what is picked with TAN, and meet squarely what is with
    // PER.
    Answer askNext(const Question& question, LocalPoint& point, PointWishes wishes) const;
    // The same while nothing leaves the start, which only touches a curve: it follows.
    bool isOpen(const OpenEnd& start) const;
    Answer askNextFrom(const OpenEnd& start, const Question& question, LocalPoint& point,
                       const CurveMaker& preview);
    enum class ArcBy { Angle, Centre, Direction, Radius, SecondPoint };
    void askArc(ArcBy given); // one that isn't told by its end alone
    // Of lines [Arc/Close/Length/Undo], of arcs [Angle/CEnter/CLose/Direction/Line/Radius/Second/Undo].
    // False: another answer.
    bool takeOption(const Answer& answer);
    void askLength(); // of a line straight on
    bool undo();      // false: there is nothing left, and the user is told
    bool close();     // false, with the same

    // With one point more.
    std::unique_ptr<ZrDbPolyline> polyline(const LocalPoint* next = nullptr) const;
    std::unique_ptr<ZrDbPolyline> polyline(const LocalPoint& next, double bulge) const;
    std::unique_ptr<ZrDbPolyline> end(std::size_t vertices) const; // the last ones alone
    void remember() const;                                         // the next line or arc may go on from it

private:
    enum class MayTurnOver { No, Yes };
    double bulgeTo(const LocalPoint& point, MayTurnOver turning) const;
    void showLastSegment() const;

    std::vector<Vertex> m_vertices;
    double m_width = 0, m_endWidth = 0; // of the next segment
    bool m_drawsArcs = false, m_isClosed = false;
};
