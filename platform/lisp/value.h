// Values of list programs: numbers, texts, symbols, pairs and what they make up. Copies share what they hold;
// nothing changes once it is made, so there are no circles, and what nobody holds any more goes at once.
#pragma once

#include <cstdint>
#include <utility>

#include "runtime/ZrString.h"

namespace zr::lisp
{
class Interpreter;
struct Pair;
struct Symbol;

enum class Kind : unsigned char {
    Nil, // also the empty list, and what is false
    Integer,
    Real,
    Symbol,
    Failure, // on its way to whoever handles it: see Interpreter::fail
    Text,    // from here on counted
    Pair,
    Function,
    Foreign
};

// What several values share.
struct Counted {
    virtual ~Counted() = default;
    void hold() noexcept
    {
        ++uses;
        if (isInGrownList)
            holdsAnyPart = true;
    }

    int uses = 0;
    std::uint32_t place : 31 = 0;            // see Value::place
    std::uint32_t isInGrownList : 1 = 0;     // behind its first item
    static inline bool holdsAnyPart = false; // somebody may hold such a part since Value::grow last looked
};

class Value
{
public:
    constexpr Value() noexcept = default;
    Value(std::int32_t integer) noexcept : m_kind(Kind::Integer) { m_content.integer = integer; }
    Value(double real) noexcept : m_kind(Kind::Real) { m_content.real = real; }
    Value(Symbol* symbol) noexcept : m_kind(Kind::Symbol) { m_content.symbol = symbol; }
    Value(const ZrString& text);
    Value(const wchar_t* text) : Value(ZrString(text)) {}
    Value(const Value& first, const Value& rest); // a pair
    Value(Kind kind, Counted* object) noexcept : m_kind(kind)
    {
        m_content.object = object;
        object->hold();
    }
    Value(bool) = delete; // see Interpreter::truth
    static Value failure() noexcept
    {
        Value value;
        value.m_kind = Kind::Failure;
        return value;
    }

    Value(const Value& other) noexcept : m_kind(other.m_kind), m_content(other.m_content)
    {
        if (isCounted())
            m_content.object->hold();
    }
    Value(Value&& other) noexcept : m_kind(std::exchange(other.m_kind, Kind::Nil)), m_content(other.m_content)
    {
    }
    Value& operator=(Value other) noexcept
    {
        std::swap(m_kind, other.m_kind);
        std::swap(m_content, other.m_content);
        return *this;
    }
    ~Value()
    {
        if (isCounted() && --m_content.object->uses == 0)
            destroy();
    }

    Kind kind() const { return m_kind; }
    bool isNil() const { return m_kind == Kind::Nil; }
    bool isPair() const { return m_kind == Kind::Pair; }
    bool isList() const { return isNil() || isPair(); }
    bool isNumber() const { return m_kind == Kind::Integer || m_kind == Kind::Real; }
    bool isText() const { return m_kind == Kind::Text; }
    bool isFailure() const { return m_kind == Kind::Failure; }

    // Of the kind that they name
    std::int32_t integer() const { return m_content.integer; }
    Symbol* symbol() const { return m_content.symbol; }
    Counted* object() const { return m_content.object; }
    const ZrString& text() const;
    double number() const { return m_kind == Kind::Integer ? m_content.integer : m_content.real; }
    const Value& first() const; // of nil: nil
    const Value& rest() const;
    std::uint32_t place() const; // where the list stood in a file, see Interpreter::read; 0: in none

    // Puts the rest behind the last item. False: somebody else holds a part of the list, which never changes.
    bool grow(const Value& rest);

    bool isSame(const Value& other) const; // the very same, or equal numbers and texts
    bool isEqual(const Value& other, double tolerance = 0, int depth = 0) const;

private:
    bool isCounted() const { return m_kind >= Kind::Text; }
    void destroy();
    static void destroyCells(Pair* cell);

    Kind m_kind = Kind::Nil;
    union Content {
        std::int32_t integer;
        double real;
        Symbol* symbol;
        Counted* object;
    } m_content{};
};

struct Symbol {
    ZrString name; // in capitals
    Value value;
    bool isConstant = false;
};

// Names things outside of list programs, for instance an object of a drawing.
struct Foreign : Counted {
    virtual ZrString description() const = 0;
    virtual const wchar_t* typeName() const = 0;
    virtual bool isEqual(const Foreign& other) const { return this == &other; }
};

// Lists, from their beginning on.
class ListBuilder
{
public:
    void add(const Value& item);
    void end(const Value& rest); // in place of nil
    Value take(std::uint32_t place = 0);

private:
    Value m_first;
    Value* m_end = &m_first;
};

class Items // for (const Value& item : Items(list))
{
public:
    explicit Items(const Value& list) : m_list(list) {}
    class Iterator
    {
    public:
        explicit Iterator(const Value* at) : m_at(at) {}
        const Value& operator*() const { return m_at->first(); }
        Iterator& operator++()
        {
            m_at = &m_at->rest();
            return *this;
        }
        bool operator!=(const Iterator&) const { return m_at->isPair(); }

    private:
        const Value* m_at;
    };
    Iterator begin() const { return Iterator(&m_list); }
    Iterator end() const { return Iterator(nullptr); }

private:
    const Value& m_list;
};

// As programs print it; texts in quotation marks or as they stand.
ZrString toText(const Value& value, bool quotesTexts = true);
} // namespace zr::lisp
