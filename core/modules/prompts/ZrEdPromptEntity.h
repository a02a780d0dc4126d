// Prompts for one object, as objects: what may be picked, and what the user hears otherwise.
#pragma once

#include "modules/prompts/ZrEdPrompt.h"
#include "runtime/ZrRxClass.h"

// A kind of object, with those derived from it unless the match is exact.
class ZrEdAllowedClass
{
public:
    explicit ZrEdAllowedClass(const ZrRxClass* kind = nullptr, bool exactMatch = true)
        : m_class(kind), m_isExact(exactMatch)
    {
    }
    explicit ZrEdAllowedClass(const ZrString& name, bool exactMatch = true); // an unknown one matches nothing

    const ZrRxClass* classToMatch() const { return m_class; }
    bool exactMatch() const { return m_isExact; }
    void setExactMatch(bool exact) { m_isExact = exact; }
    bool isAllowedClass(const ZrRxClass* kind) const;
    bool isAllowedClass(const ZrDbObjectId& object) const { return isAllowedClass(object.objectClass()); }
    bool operator==(const ZrEdAllowedClass& other) const { return m_class == other.m_class; }

private:
    const ZrRxClass* m_class;
    bool m_isExact;
};

// Without any, all are allowed.
class ZrEdAllowedClassCollection
{
public:
    void addAllowedClass(const ZrEdAllowedClass& kind);
    bool removeAllowedClass(const ZrEdAllowedClass& kind); // false: it wasn't there
    bool isAllowedClass(const ZrRxClass* kind) const;
    bool isAllowedClass(const ZrDbObjectId& object) const { return isAllowedClass(object.objectClass()); }
    bool isEmpty() const { return m_classes.empty(); }

private:
    std::vector<ZrEdAllowedClass> m_classes;
};

// Asks until one is picked that may be.
class ZrEdPromptEntity : public ZrEdPromptEditor
{
public:
    void addAllowedClass(const ZrRxClass* kind, bool exactMatch);
    void addAllowedClass(const ZrString& name, bool exactMatch);
    bool removeAllowedClass(const ZrRxClass* kind);
    bool removeAllowedClass(const ZrString& name);
    const ZrString& rejectMessage() const { return m_rejectMessage; } // for other classes
    void setRejectMessage(const ZrString& message) { m_rejectMessage = message; }
    bool allowObjectOnLockedLayer() const { return m_allowsLocked; }
    void setAllowObjectOnLockedLayer(bool allows) { m_allowsLocked = allows; }

    void getEntity(ZrEdPromptEntityResult& result);

private:
    bool isAllowedObject(ZrDbObjectId entity) const;

    ZrEdAllowedClassCollection m_classes;
    ZrString m_rejectMessage;
    bool m_allowsLocked = false;
};

// Of what lies inside blocks the innermost object. With a place of its own it doesn't ask.
class ZrEdPromptNestedEntity : public ZrEdPromptEditor
{
public:
    bool useNonInteractivePickPoint() const { return m_hasPoint; }
    void setUseNonInteractivePickPoint(bool uses) { m_hasPoint = uses; }
    const ZrGePoint3d& nonInteractivePickPoint() const { return m_point; }
    void setNonInteractivePickPoint(const ZrGePoint3d& point) { m_point = point; }

    void getNestedEntity(ZrEdPromptNestedEntityResult& result);

private:
    ZrGePoint3d m_point;
    bool m_hasPoint = false;
};
