// Members of contexts, each told by how it is read and written:
//
//     ContextMembers<ZrDiHatchCreationContext> members(builder, L"Hatch");
//     members.add<double>(L"PatternAngle", readAngle, writeAngle).called(Message::HatchAngle,
//     12).shownIf(isPattern);
#pragma once

#include "imaging/image.h"
#include "panels/ZrDiContext.h"
#include "variables/system_variables.h"

#include <functional>
#include <vector>

// One entry of a list: the words shown and the value that is written when it is picked.
struct ZrDiChoice {
    ZrString text;
    ZrRxValue value;
    Imvel::Image picture = Imvel::Image(); // none: the words alone
    bool operator==(const ZrDiChoice&) const = default;
};

// What people choose from, where the type doesn't tell it.
class ZrDiChoicesAttribute : public ZrRxAttribute
{
    ZR_RX_MEMBERS(ZrDiChoicesAttribute)

public:
    using List = std::function<std::vector<ZrDiChoice>()>;
    // Holds a function instead of a finished list, so the choices can depend on the settings at
    // the moment of the call.
    explicit ZrDiChoicesAttribute(List list) : list(std::move(list)) {}
    const List list;
};

// A property whose value lives outside the context: the object passed in is only checked for its
// class, then the read and write functions do the work.
template <class Context, class Value> class ContextProperty : public ZrRxProperty
{
public:
    using Read = std::function<Value()>;
    using Write = std::function<void(const Value&)>;
    using Condition = bool (*)();

    ContextProperty(const wchar_t* name, Read read, Write write, const wchar_t* category)
        : ZrRxProperty(name, ZrRxValueType::Desc<Value>::value()), m_read(std::move(read)),
          m_write(std::move(write)), m_category(category)
    {
    }

    // The rank may be a fraction, so a member fits between two others without renumbering: 1.5
    // goes between 1 and 2.
    ContextProperty& called(unsigned text, float rank)
    {
        attributes().add(new ZrRxLocalizedNameAttribute(text));
        attributes().add(new ZrRxUiPlacementAttribute(m_category, rank));
        return *this;
    }
    ContextProperty& in(ZrRxUnitTypeAttribute::UnitType unit)
    {
        attributes().add(new ZrRxUnitTypeAttribute(unit));
        return *this;
    }
    ContextProperty& from(ZrDiChoicesAttribute::List choices)
    {
        attributes().add(new ZrDiChoicesAttribute(std::move(choices)));
        return *this;
    }
    // Only reading looks at this condition. A hidden member answers eNotApplicable there, but can
    // still be written.
    ContextProperty& shownIf(Condition condition)
    {
        m_isShown = condition;
        return *this;
    }
    // Only writing looks at this condition; the member remains readable when it isn't free.
    ContextProperty& freeIf(Condition condition)
    {
        m_isFree = condition;
        return *this;
    }

protected:
    Zorv::ErrorStatus subGetValue(const ZrRxObject* object, ZrRxValue& value) const override
    {
        if (!Context::cast(object))
            return Zorv::eNotThatClass;
        if (m_isShown && !m_isShown())
            return Zorv::eNotApplicable;
        value = m_read();
        return Zorv::eOk;
    }

    Zorv::ErrorStatus subSetValue(ZrRxObject* object, const ZrRxValue& value) const override
    {
        // A member without a write function, or one that isn't free now, refuses before the object
        // is even looked at.
        if (!m_write || (m_isFree && !m_isFree()))
            return Zorv::eNotApplicable;
        if (!Context::cast(object))
            return Zorv::eNotThatClass;
        if constexpr (std::is_enum_v<Value>)
            if (const int* const number = value.get<int>()) { // as the choices of its type have it
                m_write(static_cast<Value>(*number));
                return Zorv::eOk;
            }
        const Value* const written = value.get<Value>();
        if (!written)
            return Zorv::eBadArgument;
        // eOk means only that the function was called; what it does with the value isn't reported
        // back.
        m_write(*written);
        return Zorv::eOk;
    }

private:
    const Read m_read;
    const Write m_write; // empty: it can only be read
    const wchar_t* m_category;
    Condition m_isShown = nullptr, m_isFree = nullptr; // null: always
};

// Of what ends the work for which the context is there: it is always seen.
constexpr const wchar_t* endingCategory = L"End";

// An action of a context. The class of the object is checked here, but the argument reaches the
// function as it came, so the function must check its type itself.
template <class Context, class Argument = void> class ContextMethod : public ZrRxMethod
{
public:
    using Invoke = std::function<Zorv::ErrorStatus(const ZrRxValue& argument)>;
    using Condition = bool (*)();

    ContextMethod(const wchar_t* name, Invoke invoke, Condition isPossible = nullptr)
        : ZrRxMethod(name, ZrRxValueType::Desc<Argument>::value()), m_invoke(std::move(invoke)),
          m_isPossible(isPossible)
    {
    }

    ContextMethod& called(unsigned text, const wchar_t* category, float rank)
    {
        attributes().add(new ZrRxLocalizedNameAttribute(text));
        attributes().add(new ZrRxUiPlacementAttribute(category, rank));
        return *this;
    }

protected:
    Zorv::ErrorStatus subInvoke(ZrRxObject* object, ZrRxValue& argument) const override
    {
        // The condition isn't asked here: whoever invokes must ask subIsExecutable first if it
        // matters.
        return Context::cast(object) ? m_invoke(argument) : Zorv::eNotThatClass;
    }
    Zorv::ErrorStatus subIsExecutable(const ZrRxObject* object, const ZrRxValue&) const override
    {
        return !Context::cast(object)            ? Zorv::eNotThatClass
               : m_isPossible && !m_isPossible() ? Zorv::eNotApplicable
                                                 : Zorv::eOk;
    }

private:
    const Invoke m_invoke;
    const Condition m_isPossible; // null: always
};

// Short-lived helper that gives all members added through it the same category and hands them to
// the builder.
template <class Context> class ContextMembers
{
public:
    ContextMembers(ZrRxMemberCollectionBuilder& builder, const wchar_t* category)
        : m_builder(builder), m_category(category)
    {
    }

    template <class Value>
    ContextProperty<Context, Value>& add(const wchar_t* name,
                                         typename ContextProperty<Context, Value>::Read read,
                                         typename ContextProperty<Context, Value>::Write write = {})
    {
        // The builder gets the property before the chained calls such as called() and shownIf()
        // complete it, so the returned reference is meant for use right away.
        auto* const property =
            new ContextProperty<Context, Value>(name, std::move(read), std::move(write), m_category);
        m_builder.add(property);
        return *property;
    }

private:
    ZrRxMemberCollectionBuilder& m_builder;
    const wchar_t* m_category;
};

// For members that are variables.
template <class Value> auto ofVariable(const wchar_t* name)
{
    // Only the pointer is captured, so the name must outlive the member; a literal does. What is
    // neither double nor ZrString is read as an int and cast: for a bool, any number but 0 is
    // true.
    return [name] {
        if constexpr (std::is_same_v<Value, double>)
            return getSysVarReal(name);
        else if constexpr (std::is_same_v<Value, ZrString>)
            return getSysVarString(name);
        else
            return static_cast<Value>(getSysVarInt(name, 0));
    };
}
template <class Value> auto toVariable(const wchar_t* name)
{
    // The counterpart of ofVariable, with the same three cases: enums and bools are stored as
    // their numbers, true as 1.
    return [name](const Value& value) {
        if constexpr (std::is_same_v<Value, double>)
            setSysVarReal(name, value);
        else if constexpr (std::is_same_v<Value, ZrString>)
            setSysVarString(name, value);
        else
            setSysVarInt(name, static_cast<int>(value));
    };
}
