/*
 * Marks, per document, the command depth that asks what lies at a point; nested marks must end in
 * reverse order.
 */
#include "input/points_show_things.h"

#include <utility>

#include "application/ZrDocGlobals.h"
#include "documents/DocumentActivity.h"

namespace
{
struct Asking {
    int depth = -1; // of the command that asks; below 0: none does
};

Asking& asking()
{
    // Without a current document all calls share this one, so the reference is still valid.
    static Asking noDocument;
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? globals->part<Asking>() : noDocument;
}
} // namespace

PointsShowThings::PointsShowThings() : m_outer(std::exchange(asking().depth, activity().commandDepth)) {}
PointsShowThings::~PointsShowThings()
{
    asking().depth = m_outer;
}

bool PointsShowThings::isSo()
{
    return asking().depth == activity().commandDepth;
}
