// What programs hear, and may refuse, when references or their symbols change: which, with two texts for
// each.
#pragma once

#include <vector>

#include "database/external_references.h"
#include "runtime/ZrStringArray.h"

class StepNotice
{
public:
    StepNotice(ZrDbDatabase* host, ZrXrefSubCommand step) : m_host(host), m_step(step) {}

    void add(ZrDbObjectId id, const ZrString& name, const ZrString& path);
    Zorv::ErrorStatus start(); // eVetoed, or whatever else stops it
    void end(bool isDone);

private:
    void gather();

    ZrDbDatabase* const m_host;
    const ZrXrefSubCommand m_step;
    ZrDbObjectIdArray m_ids;
    ZrStringArray m_names, m_paths;
    std::vector<const wchar_t*> m_nameTexts, m_pathTexts;
};
