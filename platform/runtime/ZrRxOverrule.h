// Changes how objects of a class do something, without a class of their own. A kind of overrule, such as that
// of grip points, derives from this; its own operations are what it can change. What they do when a
// registered overrule calls them from its own:
//
//   void ZrDbGripOverrule::getGripPoints(const ZrDbEntity* entity, …)
//   {
//       if (auto* other = cast(next()))
//           return other->getGripPoints(entity, …);
//       return entity->subGetGripPoints(…); // how the class does it
//   }
//
// And who performs the operation starts the line:
//
//   const ZrRxOverruleLine line(entity, ZrDbGripOverrule::desc());
//   if (auto* first = ZrDbGripOverrule::cast(line.first()))
//       return first->getGripPoints(entity, …);
#pragma once

#include "runtime/ZrArray.h"
#include "runtime/ZrRxClass.h"

class ZrRxOverrule : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrRxOverrule)

public:
    virtual bool isApplicable(const ZrRxObject* object) const = 0;

    // For objects of that class and below. The last one added is asked first, unless it was added at the end.
    static Zorv::ErrorStatus addOverrule(ZrRxClass* aClass, ZrRxOverrule* overrule, bool addAtLast = false);
    static Zorv::ErrorStatus removeOverrule(ZrRxClass* aClass, ZrRxOverrule* overrule);
    static bool isAny(const ZrRxClass* overruleClass) { return overruleClass->m_overrules > 0; }
    // One that applies. Costs nothing while there is none of that kind.
    static bool hasOverrule(const ZrRxObject* object, const ZrRxClass* overruleClass)
    {
        return overruleClass && overruleClass->m_overrules > 0 && applies(object, overruleClass);
    }

protected:
    ZrRxOverrule* next() const { return m_next; } // whom the operation that runs now passes on to

private:
    friend class ZrRxOverruleLine;
    static bool applies(const ZrRxObject* object, const ZrRxClass* overruleClass);

    ZrRxOverrule* m_next = nullptr;
};

// Those that apply to an object, in the order in which they are asked.
class ZrRxOverruleIterator
{
public:
    ZrRxOverruleIterator(const ZrRxObject* object, const ZrRxClass* overruleClass);

    bool done() const { return m_place >= m_overrules.length(); }
    void next() { ++m_place; }
    ZrRxOverrule* overrule() const { return done() ? nullptr : m_overrules[m_place]; }

private:
    ZrArray<ZrRxOverrule*> m_overrules;
    int m_place = 0;
};

// While it lives, each passes on to the one after it.
class ZrRxOverruleLine
{
public:
    ZrRxOverruleLine(const ZrRxObject* object, const ZrRxClass* overruleClass);
    ~ZrRxOverruleLine();
    ZrRxOverruleLine(const ZrRxOverruleLine&) = delete;

    ZrRxOverrule* first() const { return m_links.isEmpty() ? nullptr : m_links[0].overrule; }

private:
    struct Link {
        ZrRxOverrule *overrule, *before; // whom it passed on to before: the same overrule may run already
    };
    ZrArray<Link> m_links;
};
