/*
 * Keeps a list of drawables for each document and shows them as transients, depending on what is
 * picked. Entries start hidden; highlight and unhighlight switch them through show, which
 * remembers the state of each. The drawables belong to the caller, so the list holds bare pointers
 * and never deletes them.
 */
#include "grips/highlight_graphics.h"

#include <algorithm>
#include <utility>

#include "application/ZrDocGlobals.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "gi/ZrGiTransientManager.h"
#include "grips/grips.h"
#include "selected/SSet.h"
#include "transients/ZrTransientManagerService.h"
#include "variables/system_variables.h"

using Status = Zorv::ErrorStatus;

ZrExHilightHost* ZrExHilightHost::of(const ZrDbDatabase* drawing)
{
    ZrApDocImpManager* const documents = ZrApDocImpManager::zrDocMgrObj();
    ZrApDocument* const document = documents ? documents->document(drawing) : nullptr;
    return document ? &static_cast<ZrApDocImpDocument*>(document)->globals()->part<ZrExHilightHost>()
                    : nullptr;
}

bool ZrExHilightHost::isAvailable() const
{
    const int most = getSysVarInt(L"GRIPOBJLIMIT");
    // Zero means no limit. With a limit of 100 the hundredth is still taken, as 99 are there
    // before it, and the next is refused.
    return most == 0 || static_cast<int>(m_entries.size()) < most;
}

bool ZrExHilightHost::contains(const ZrGiDrawable* drawable) const
{
    return std::ranges::count(m_entries, drawable, &Entry::drawable) > 0;
}

Status ZrExHilightHost::add(ZrGiDrawable* drawable, ZrDbObjectId object)
{
    if (!drawable)
        return Zorv::eBadArgument;
    if (contains(drawable))
        return Zorv::eKeyExists;
    if (!isAvailable())
        return Zorv::eNotApplicable;
    m_entries.push_back({drawable, object});
    renewGrips();
    return Zorv::eOk;
}

Status ZrExHilightHost::remove(ZrGiDrawable* drawable)
{
    const auto found = std::ranges::find(m_entries, drawable, &Entry::drawable);
    if (found == m_entries.end())
        return Zorv::eKeyNotFound;
    // Has to come before the erasure: the entry alone knows whether the drawable is on display,
    // and its owner may delete it afterwards.
    show(*found, false);
    m_entries.erase(found);
    return Zorv::eOk;
}

void ZrExHilightHost::show(Entry& entry, bool shown)
{
    ZrGiTransientManager* const transients = zrgiGetTransientManager();
    // The exchange stores the new state and yields the old one, so a repeated call neither adds
    // nor erases twice. Without a manager it isn't reached, and the entry keeps its state.
    if (!transients || std::exchange(entry.isShown, shown) == shown)
        return;
    constexpr int aboveGrips = 0x7FFFFFFE;
    if (shown)
        transients->addTransient(entry.drawable, kTransientTopmost, aboveGrips, {});
    else
        transients->eraseTransient(entry.drawable, {});
}

void ZrExHilightHost::highlight(const SSet& picked)
{
    // Entries that no longer match are hidden in the same pass, so nothing needs to call
    // unhighlight between two selections.
    for (Entry& each : m_entries)
        show(each, each.object.isNull() ? !picked.is_empty() : picked.find(each.object) >= 0);
}

void ZrExHilightHost::unhighlight()
{
    for (Entry& each : m_entries)
        show(each, false);
}
