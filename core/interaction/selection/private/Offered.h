// Marks objects that the user may take. Afterwards they look again as they did before.
#pragma once

#include "application/document_region.h"
#include "selected/SSet.h"

class Offered
{
public:
    Offered(const SSet& objects, const SSet* selected); // what is selected already; null: nothing
    ~Offered();
    Offered(const Offered&) = delete;
    Offered& operator=(const Offered&) = delete;

private:
    const SSet m_objects;
    const SSet* const m_selected;
    DestroyedDocWatcher m_document;
};
