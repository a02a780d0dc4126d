/*
 * Announces the running search in the document's selections and puts the outer one back at the
 * end, so searches may nest.
 */
#include "selected/search_context.h"

#include <utility>

#include "selected/document_selections.h"
#include "selected/selection_codes.h"

SearchContext::SearchContext(int context, ZrQueryEntity* query) : m_selections(documentSelections())
{
    if (m_selections) {
        m_outerContext = std::exchange(m_selections->context, context);
        m_outerQuery = std::exchange(m_selections->query, query);
    }
}

SearchContext::~SearchContext()
{
    // The stored pointer is compared, not followed, until it proves to belong to the current
    // document.
    if (m_selections && m_selections == documentSelections()) {
        m_selections->context = m_outerContext;
        m_selections->query = m_outerQuery;
    }
}
