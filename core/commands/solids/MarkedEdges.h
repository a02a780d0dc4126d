// Edges of a solid, surface or region that stand out over the drawing: of what is chosen, or of what a click
// would take.
#pragma once

#include <functional>
#include <vector>

#include "gi/ZrGiDrawable.h"
#include "modeler/solid.h"
#include "requests/ZrEdInputPointManager.h"

std::vector<ZrGePoint3d> pointsAlong(const zr::Shape& shape, int edge); // of its chords, if it is bent

class ZrDbEntity;

class MarkedEdges : public ZrGiDrawable
{
public:
    MarkedEdges() = default;
    ~MarkedEdges() override { hide(); }
    MarkedEdges(const MarkedEdges&) = delete;
    MarkedEdges& operator=(const MarkedEdges&) = delete;

    // In place of what was shown before.
    void show(const zr::SharedShape& shape, const std::vector<int>& edges);
    void show(const zr::SharedShape& shape); // all of them
    void show(const ZrDbEntity& curve);
    void hide();

private:
    bool subWorldDraw(ZrGiWorldDraw* draw) override;

    using Lines = std::vector<std::vector<ZrGePoint3d>>;
    void show(Lines lines);

    Lines m_lines;
    bool m_isShown = false;
};

// For what is done at each movement of the pointer: once it takes too long it isn't done any more, or the
// pointer would seem to stick.
class Patience
{
public:
    bool allows(const std::function<void()>& work); // false: what it has shown would stay behind

private:
    bool m_isOver = false;
};

// While it lives, what lies under the pointer is marked.
class PointedEdges : public ZrEdInputPointMonitor
{
public:
    using Mark =
        std::function<void(const ZrGePoint3d& local, MarkedEdges& marks)>; // nothing there: hides them

    explicit PointedEdges(Mark mark);

private:
    Zorv::ErrorStatus monitorInputPoint(const ZrEdInputPoint& input, ZrEdInputPointMonitorResult&) override;

    const Mark m_mark;
    MarkedEdges m_marks;
    ZrGePoint3d m_place; // world
    bool m_isKnown = false, m_isControlHeld = false;
    Patience m_patience;
};

bool isControlHeld();
