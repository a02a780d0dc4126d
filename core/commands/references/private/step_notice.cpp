/*
 * Collects references with two texts each and announces them to programs as one batch. All add
 * calls come first, then start once, then end, which sends the same pointers again.
 */
#include "references/private/step_notice.h"

#include "database/ZrDbEventImp.h"

static ZrDbEventImp& events()
{
    return *ZrDbEventImp::zrDbEventObj();
}

void StepNotice::add(ZrDbObjectId id, const ZrString& name, const ZrString& path)
{
    m_ids.append(id);
    m_names.append(name);
    m_paths.append(path);
}

// The pointers lead into m_names and m_paths, so these mustn't change afterwards, and a second
// call would list each text twice.
void StepNotice::gather()
{
    for (const ZrString& name : m_names)
        m_nameTexts.push_back(name.c_str());
    for (const ZrString& path : m_paths)
        m_pathTexts.push_back(path.c_str());
}

Zorv::ErrorStatus StepNotice::start()
{
    gather();
    return events().sendXrefSubCommandStart(m_host, m_step, m_ids, m_nameTexts.data(), m_pathTexts.data());
}

void StepNotice::end(bool isDone)
{
    if (isDone)
        events().sendXrefSubCommandEnd(m_host, m_step, m_ids, m_nameTexts.data(), m_pathTexts.data());
    else
        events().sendXrefSubCommandAborted(m_host, m_step, m_ids, m_nameTexts.data(), m_pathTexts.data());
}
