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
