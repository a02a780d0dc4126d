// What panels and previews may read, write and call on an object.
#pragma once

#include "runtime/ZrRxAttribute.h"
#include "runtime/ZrRxValue.h"

class ZrRxMemberOverrule;

class ZrRxMember : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrRxMember)

public:
    ~ZrRxMember() override;

    const wchar_t* name() const { return m_name; }
    const ZrRxValueType& type() const { return *m_type; }
    const ZrRxClass* owner() const { return m_owner; }
    ZrRxAttributeCollection& attributes() { return m_attributes; }
    const ZrRxAttributeCollection& attributes() const { return m_attributes; }
    ZrString localName() const { return subLocalName(); }
    ZrArray<ZrRxMember*> children() const { return subChildren(); }

protected:
    ZrRxMember(const wchar_t* name, const ZrRxValueType* type) : m_name(name), m_type(type) {}

    virtual ZrString subLocalName() const;
    virtual ZrArray<ZrRxMember*> subChildren() const { return {}; }
    virtual ZrArray<ZrRxMember*> subChildrenEx(const ZrRxObject*) const { return subChildren(); }

private:
    friend class ZrRxMemberCollectionBuilder;
    friend class ZrRxMemberOverrule;
    friend class ZrRxPropertyOverrule;
    friend class ZrRxProperty;

    ZrString m_name;
    const ZrRxValueType* m_type;
    const ZrRxClass* m_owner = nullptr;
    ZrRxAttributeCollection m_attributes;
    ZrArray<ZrRxMemberOverrule*> m_overrules; // asked in this order
};

// Answers: eNotApplicable when it cannot be done now, eBadArgument for a value of another type, eNotThatClass
// for an object of another class.
class ZrRxProperty : public ZrRxMember
{
    ZR_RX_MEMBERS(ZrRxProperty)

public:
    ZrRxProperty(const wchar_t* name, const ZrRxValueType* type) : ZrRxMember(name, type) {}

    Zorv::ErrorStatus getValue(const ZrRxObject* object, ZrRxValue& value) const;
    Zorv::ErrorStatus setValue(ZrRxObject* object, const ZrRxValue& value) const;

protected:
    friend class ZrRxPropertyOverrule;
    virtual Zorv::ErrorStatus subGetValue(const ZrRxObject*, ZrRxValue&) const
    {
        return Zorv::eNotApplicable;
    }
    virtual Zorv::ErrorStatus subSetValue(ZrRxObject*, const ZrRxValue&) const
    {
        return Zorv::eNotApplicable;
    }
};

// Its type is that of its one argument.
class ZrRxMethod : public ZrRxMember
{
    ZR_RX_MEMBERS(ZrRxMethod)

public:
    ZrRxMethod(const wchar_t* name, const ZrRxValueType* type) : ZrRxMember(name, type) {}

    Zorv::ErrorStatus invoke(ZrRxObject* object, ZrRxValue& argument) const
    {
        return subInvoke(object, argument);
    }
    Zorv::ErrorStatus isExecutable(const ZrRxObject* object, const ZrRxValue& argument) const
    {
        return subIsExecutable(object, argument);
    }

protected:
    virtual Zorv::ErrorStatus subInvoke(ZrRxObject*, ZrRxValue&) const { return Zorv::eNotApplicable; }
    virtual Zorv::ErrorStatus subIsExecutable(const ZrRxObject*, const ZrRxValue&) const { return Zorv::eOk; }
};

// Given to the function that a class was registered with, when somebody first asks for its members.
class ZrRxMemberCollectionBuilder
{
public:
    explicit ZrRxMemberCollectionBuilder(ZrRxClass* owner, ZrArray<ZrRxMember*>& members)
        : m_owner(owner), m_members(members)
    {
    }

    void add(ZrRxMember* member); // the class owns it
    ZrRxClass* owner() const { return m_owner; }

private:
    ZrRxClass* m_owner;
    ZrArray<ZrRxMember*>& m_members;
};

class ZrRxMemberIterator
{
public:
    explicit ZrRxMemberIterator(const ZrArray<ZrRxMember*>& members) : m_members(members) {}
    bool done() const { return m_place >= m_members.length(); }
    bool next() { return ++m_place < m_members.length(); }
    ZrRxMember* current() const { return done() ? nullptr : m_members[m_place]; }

private:
    ZrArray<ZrRxMember*> m_members;
    int m_place = 0;
};

class ZrRxMemberQueryContext;

class ZrRxMemberQueryEngine
{
public:
    static const ZrRxMemberQueryEngine* theEngine();
    static const ZrRxMemberQueryContext* promotingContext()
    {
        return nullptr;
    } // all members, parents' included

    // Of an object, or of a class given in its place; null when missing. The nearest class wins.
    ZrRxMember* find(const ZrRxObject* object, const wchar_t* name,
                     const ZrRxMemberQueryContext* = nullptr) const;
    ZrRxMember* find(const ZrRxClass* aClass, const wchar_t* name,
                     const ZrRxMemberQueryContext* = nullptr) const;
    // Those of the farthest parent first. The caller's.
    std::unique_ptr<ZrRxMemberIterator> newMemberIterator(const ZrRxObject* object,
                                                          const ZrRxMemberQueryContext* = nullptr) const;
};

// What was added where, to take it back later.
struct ZrRxMemberOverruleRecord {
    ZrRxMember* member;
    ZrRxMemberOverrule* overrule;
};

class ZrRxMemberOverrule : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrRxMemberOverrule)

public:
    static Zorv::ErrorStatus addOverrule(ZrRxMember* member, ZrRxMemberOverrule* overrule,
                                         bool addAtLast = false);
    static Zorv::ErrorStatus removeOverrule(ZrRxMember* member, ZrRxMemberOverrule* overrule);
    static void removeOverrules(ZrArray<ZrRxMemberOverruleRecord>& records); // and empties them
};

// Whatever it doesn't change, its own functions pass on to the next one, or to the property.
class ZrRxPropertyOverrule : public ZrRxMemberOverrule
{
    ZR_RX_MEMBERS(ZrRxPropertyOverrule)

public:
    virtual Zorv::ErrorStatus getValue(const ZrRxProperty* property, const ZrRxObject* object,
                                       ZrRxValue& value) const;
    virtual Zorv::ErrorStatus setValue(const ZrRxProperty* property, ZrRxObject* object,
                                       const ZrRxValue& value) const;

private:
    friend class ZrRxProperty;
    // The one behind `after`; the first when that is null.
    static const ZrRxPropertyOverrule* next(const ZrRxProperty* property, const ZrRxPropertyOverrule* after);
};
