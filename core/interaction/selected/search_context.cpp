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
    if (m_selections && m_selections == documentSelections()) {
        m_selections->context = m_outerContext;
        m_selections->query = m_outerQuery;
    }
}

WantedObjects::WantedObjects(TakesObject takes, TakesObject below, int refuses)
    : m_selections(documentSelections())
{
    if (m_selections) {
        m_outer = std::exchange(m_selections->takes, takes);
        m_outerBelow = std::exchange(m_selections->below, below);
        m_outerRefused = std::exchange(m_selections->refuses, refuses & RejectBit::ForItsKind);
    }
}

WantedObjects::~WantedObjects()
{
    if (m_selections && m_selections == documentSelections()) {
        m_selections->takes = m_outer;
        m_selections->below = m_outerBelow;
        m_selections->refuses = m_outerRefused;
    }
}
