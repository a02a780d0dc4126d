// What else is known about a class or one of its members: names for people, units, places in panels.
#pragma once

#include "runtime/ZrArray.h"
#include "runtime/ZrRxObject.h"
#include "runtime/ZrString.h"

class ZrRxAttribute : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrRxAttribute)
};

// Owns them; one of each class.
class ZrRxAttributeCollection
{
public:
    ZrRxAttributeCollection() = default;
    ZrRxAttributeCollection(const ZrRxAttributeCollection&) = delete;
    ~ZrRxAttributeCollection();

    void add(ZrRxAttribute* attribute); // in place of an earlier one
    bool remove(const ZrRxClass* attributeClass);
    ZrRxAttribute* get(const ZrRxClass* attributeClass) const; // null when missing
    template <class T> T* get() const { return static_cast<T*>(get(T::desc())); }
    int count() const { return m_attributes.length(); }
    ZrRxAttribute* getAt(int index) const { return m_attributes[index]; }

private:
    ZrArray<ZrRxAttribute*> m_attributes;
};

class ZrRxUnitTypeAttribute : public ZrRxAttribute
{
    ZR_RX_MEMBERS(ZrRxUnitTypeAttribute)

public:
    enum UnitType : int { None = 0, Distance = 1, Angle = 2 };
    explicit ZrRxUnitTypeAttribute(UnitType unit) : unit(unit) {}
    const UnitType unit;
};

// The collection that an object's id refers to: a path of members.
class ZrRxRefersToAttribute : public ZrRxAttribute
{
    ZR_RX_MEMBERS(ZrRxRefersToAttribute)

public:
    explicit ZrRxRefersToAttribute(const wchar_t* path) : path(path) {}
    const ZrString path;
};

// The member of that object which people see in place of its id.
class ZrRxDisplayAsAttribute : public ZrRxAttribute
{
    ZR_RX_MEMBERS(ZrRxDisplayAsAttribute)

public:
    explicit ZrRxDisplayAsAttribute(const wchar_t* member) : member(member) {}
    const ZrString member;
};

// Texts by their number in the program's messages.
class ZrRxLocalizedNameAttribute : public ZrRxAttribute
{
    ZR_RX_MEMBERS(ZrRxLocalizedNameAttribute)

public:
    explicit ZrRxLocalizedNameAttribute(unsigned message) : message(message) {}
    const unsigned message;
};

class ZrRxDescriptionAttribute : public ZrRxAttribute
{
    ZR_RX_MEMBERS(ZrRxDescriptionAttribute)

public:
    explicit ZrRxDescriptionAttribute(unsigned message) : message(message) {}
    const unsigned message;
};

class ZrRxUiPlacementAttribute : public ZrRxAttribute
{
    ZR_RX_MEMBERS(ZrRxUiPlacementAttribute)

public:
    ZrRxUiPlacementAttribute(const wchar_t* category, float weight) : category(category), weight(weight) {}
    const ZrString category;
    const float weight; // rank within the category
};

// The member's name for automation.
class ZrRxCOMAttribute : public ZrRxAttribute
{
    ZR_RX_MEMBERS(ZrRxCOMAttribute)

public:
    explicit ZrRxCOMAttribute(const wchar_t* name) : name(name) {}
    const ZrString name;
};

// On a type of choices: they are bits, and combine.
class ZrRxFlagsAttribute : public ZrRxAttribute
{
    ZR_RX_MEMBERS(ZrRxFlagsAttribute)
};
