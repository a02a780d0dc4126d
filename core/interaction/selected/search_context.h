// For what the program looks under the pointer just now. Objects and applications that are asked meanwhile
// may want to know, and say what was hit.
#pragma once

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

// While objects are asked for that have to be of some kind.
class WantedObjects
{
public:
    using TakesObject = bool (*)(ZrDbObjectId object);
    // `below` a pattern, too, where the hatch itself could be taken. `refuses`: RejectBit
    WantedObjects(TakesObject takes, TakesObject below, int refuses);
    ~WantedObjects();
    WantedObjects(const WantedObjects&) = delete;
    WantedObjects& operator=(const WantedObjects&) = delete;

private:
    DocumentSelections* const m_selections; // whose document may end meanwhile
    TakesObject m_outer = nullptr, m_outerBelow = nullptr;
    int m_outerRefused = 0;
};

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
