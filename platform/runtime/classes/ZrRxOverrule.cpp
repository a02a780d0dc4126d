/*
 * Registers overrules on classes and gathers those that apply to an object. An iterator collects
 * them once, from the object's own class up to the root; a line chains the same ones through
 * m_next for as long as it lives. Adding and removing must keep the counters in step, since a
 * count of zero ends the search early.
 */
#include "runtime/ZrRxOverrule.h"

#include "runtime/classes/class_tree.h"

#include <algorithm>

ZR_RX_CLASS(ZrRxOverrule, L"ZrRxObject", nullptr)

Zorv::ErrorStatus ZrRxOverrule::addOverrule(ZrRxClass* aClass, ZrRxOverrule* overrule, bool addAtLast)
{
    if (!aClass || !overrule)
        return Zorv::eBadArgument;
    auto& line = aClass->m_record->overrules;
    if (std::find(line.begin(), line.end(), overrule) != line.end())
        return Zorv::eKeyExists;
    line.insert(addAtLast ? line.end() : line.begin(), overrule);
    // Counted for the overrule's own class and its parents, not for aClass: the iterator asks by
    // kind of overrule.
    ZrRxClassTree::countOverrules(overrule->isA(), 1);
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrRxOverrule::removeOverrule(ZrRxClass* aClass, ZrRxOverrule* overrule)
{
    if (!aClass || !overrule)
        return Zorv::eBadArgument;
    if (std::erase(aClass->m_record->overrules, overrule) == 0)
        return Zorv::eKeyNotFound;
    ZrRxClassTree::countOverrules(overrule->isA(), -1);
    return Zorv::eOk;
}

bool ZrRxOverrule::applies(const ZrRxObject* object, const ZrRxClass* overruleClass)
{
    return !ZrRxOverruleIterator(object, overruleClass).done();
}

ZrRxOverruleIterator::ZrRxOverruleIterator(const ZrRxObject* object, const ZrRxClass* overruleClass)
{
    if (!object || !overruleClass || overruleClass->m_overrules == 0)
        return;
    for (const ZrRxClass* aClass = object->isA(); aClass; aClass = aClass->myParent())
        for (ZrRxOverrule* overrule : aClass->m_record->overrules)
            if (overrule->isKindOf(overruleClass) && overrule->isApplicable(object))
                m_overrules.append(overrule);
}

ZrRxOverruleLine::ZrRxOverruleLine(const ZrRxObject* object, const ZrRxClass* overruleClass)
{
    // The old m_next of each is saved first. For A and B, A then points to B and B to null.
    for (ZrRxOverruleIterator each(object, overruleClass); !each.done(); each.next())
        m_links.append({each.overrule(), each.overrule()->m_next});
    for (int i = 0; i < m_links.length(); ++i)
        m_links[i].overrule->m_next = i + 1 < m_links.length() ? m_links[i + 1].overrule : nullptr;
}

ZrRxOverruleLine::~ZrRxOverruleLine()
{
    // Restoring the links lets a line made within another one's lifetime give the outer chain
    // back.
    for (int i = m_links.length() - 1; i >= 0; --i)
        m_links[i].overrule->m_next = m_links[i].before;
}
