// For what the program looks under the pointer just now. Objects and applications that are asked meanwhile
// may want to know, and say what was hit.
#pragma once

#include "geometry/points.h"
#include "runtime/ZrDbObjectId.h"

class ZrQueryEntity;
struct DocumentSelections;

namespace SelectionContext
{
inline constexpr int None = 0;
inline constexpr int Preview = 1; // of what a click would select
inline constexpr int Selection = 2;
inline constexpr int ObjectSnap = 3;
} // namespace SelectionContext

int zredGetSelectionContext(); // of the current document

// Lasts for one search.
class SearchContext
{
public:
    explicit SearchContext(int context, ZrQueryEntity* query = nullptr);
    ~SearchContext();
    SearchContext(const SearchContext&) = delete;
    SearchContext& operator=(const SearchContext&) = delete;

private:
    DocumentSelections* const m_selections; // whose document may end meanwhile
    int m_outerContext = 0;
    ZrQueryEntity* m_outerQuery = nullptr;
};

// Whether the current viewport shows a painted place of the hatch at a point of the world: a stroke of its
// pattern under the pick box, or an area around it. The search that runs now then selects it by the marker of
// that place. The direction makes no difference.
bool zrdbHatchHitTest(ZrDbObjectId entity, const ZrGePoint3d& point, const ZrGeVector3d& direction);

// By which marker the search selects the object that it looks at now, in place of the one it has met.
void zrediSetSelectedEntitySelectionMarker(ZrQueryEntity& query, long long marker);
