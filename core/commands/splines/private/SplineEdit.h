// SPLINEDIT at work on one spline. Each option of its first question is a step that Undo takes back; Escape
// takes all of them back.
#pragma once

#include <optional>

#include "database/open_objects.h"
#include "database/ZrDbSpline.h"
#include "questions/questions.h"
#include "transients/PointMarks.h"
#include "undo/undo_scope.h"

// Points that a spline goes through, each once: a smooth ring begins and ends in the same one.
struct FitPoints {
    explicit FitPoints(const ZrDbSpline& spline);
    Zorv::ErrorStatus writeTo(ZrDbSpline& spline) const;

    std::vector<ZrGePoint3d> points;
    bool isRing = false;
    std::size_t fewest = 2;

    bool mayLoseOne() const { return points.size() > fewest; }
    bool isNeighbour(int index, const ZrGePoint3d& place) const; // of the point with that number
    // Onto a neighbour: they become one. The new number; below 0: too few would be left.
    int move(int index, const ZrGePoint3d& place);
};

class SplineEdit
{
public:
    explicit SplineEdit(ZrDbObjectId spline) : m_id(spline) {}
    void run();

private:
    enum class Kind { Fit, Control };

    // The whole
    bool choose(); // false: the user has finished
    void openOrClose();
    void join();
    void insertKink();

    // Points that it goes through
    void editFitPoints();
    void addFitPoints();
    void addFitPointsBeside(int index);
    void deletePoints(Kind kind);
    void editEnds();
    void editTolerance();

    // Control points
    void editControlPoints();
    void addControlPoints();
    void elevateOrder();
    void editWeights();

    // Both
    void movePoints(Kind kind);
    std::optional<int> pickPoint(Kind kind); // none: the user wants no other
    template <class Ask> void walk(Kind kind, const Ask& ask);
    std::vector<ZrGePoint3d> pointsOf(Kind kind) const;
    void mark(Kind kind, int current = -1) { m_marks.mark(pointsOf(kind), current, kind == Kind::Control); }

    const Answer& heard(const Answer& answer); // notes that the user has cancelled
    std::unique_ptr<ZrDbSpline> copy() const;
    // edit(spline) answers a status.
    template <class Edit> bool change(const Edit& edit) const
    {
        const ZrDbObjectPointer<ZrDbSpline> spline(m_id, ZrDb::kForWrite);
        return spline && spline->assertWriteEnabled() == Zorv::eOk && edit(*spline) == Zorv::eOk;
    }

    const ZrDbObjectId m_id;
    PointMarks m_marks;
    bool m_isCancelled = false;
    UndoSteps m_steps;
};
