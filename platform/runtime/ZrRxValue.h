// A value of any type, for panels and previews that read objects they don't know.
#pragma once

#include "runtime/ZrRxClass.h"

#include <memory>
#include <vector>

class IZrRxEnumeration;
class ZrRxValueType;

class ZrRxValue
{
public:
    ZrRxValue(); // of type void
    template <class T>
    requires(!std::is_base_of_v<ZrRxValue, std::decay_t<T>>) ZrRxValue(const T& value);
    ZrRxValue(const ZrRxValue& other);
    ZrRxValue(ZrRxValue&& other) noexcept;
    ZrRxValue& operator=(ZrRxValue other) noexcept;
    ~ZrRxValue();

    const ZrRxValueType& type() const { return *m_type; }
    bool isEmpty() const;
    // Null when it is of another type.
    template <class T> const T* get() const;
    ZrString toString() const;

    // The same type, and that type finds them equal.
    friend bool operator==(const ZrRxValue& a, const ZrRxValue& b);
    // Stands for several objects that differ. Equals no other value.
    static const ZrRxValue& varies();
    bool isVaries() const { return m_type == varies().m_type; }

private:
    const void* data() const;

    const ZrRxValueType* m_type;
    union {
        alignas(double) std::byte m_bytes[32]; // small plain values
        void* m_block;                         // all others
    };
};

// Two values have the same type exactly when they carry the same type object.
class ZrRxValueType : public ZrRxClass
{
public:
    // The type of T, made when first needed. Its owner writes make(), in the header that declares T:
    //   template <> ZrRxValueType* ZrRxValueType::Desc<FontEffects>::make();
    template <class T> struct Desc {
        static ZrRxValueType* value()
        {
            if (!s_type)
                s_type = make();
            return s_type;
        }
        static void del()
        {
            if (s_type)
                remove(s_type);
            s_type = nullptr;
        }

    private:
        static ZrRxValueType* make();
        static inline ZrRxValueType* s_type = nullptr;
    };

    int size() const { return m_size; }
    bool isInPlace() const { return m_isInPlace; }
    // What is written, or what it needs without a buffer.
    int toString(const void* value, wchar_t* buffer, std::size_t size) const
    {
        return subToString(value, buffer, size);
    }
    bool equalTo(const void* a, const void* b) const { return subEqualTo(a, b); }
    virtual const IZrRxEnumeration* enumeration() const { return nullptr; }

    virtual void* copy(const void*) const { return nullptr; } // of a value in a block of its own
    virtual void destroy(void*) const {}

protected:
    ZrRxValueType(const wchar_t* name, int size, bool isInPlace, ZrRxMemberBuilder members, void* userData);

    virtual int subToString(const void* value, wchar_t* buffer, std::size_t size) const = 0;
    virtual bool subEqualTo(const void* a, const void* b) const = 0;
    static int write(const ZrString& text, wchar_t* buffer, std::size_t size);

private:
    static void remove(ZrRxValueType* type);

    int m_size;
    bool m_isInPlace;
};

// A type whose values the formatter can write and "==" compares. Others override the two operations.
template <class T> class ZrRxValueTypeOf : public ZrRxValueType
{
public:
    static constexpr bool inPlace = std::is_trivially_copyable_v<T> && sizeof(T) <= 32;

    explicit ZrRxValueTypeOf(const wchar_t* name, ZrRxMemberBuilder members = nullptr,
                             void* userData = nullptr)
        : ZrRxValueType(name, sizeof(T), inPlace, members, userData)
    {
    }

    void* copy(const void* value) const override { return new T(*static_cast<const T*>(value)); }
    void destroy(void* value) const override { delete static_cast<T*>(value); }

protected:
    int subToString(const void* value, wchar_t* buffer, std::size_t size) const override
    {
        if constexpr (requires(const T& t) { FormatArgument(t); })
            return write(ZrString::format(L"%s", *static_cast<const T*>(value)), buffer, size);
        else
            return write(ZrString(), buffer, size);
    }
    bool subEqualTo(const void* a, const void* b) const override
    {
        return *static_cast<const T*>(a) == *static_cast<const T*>(b);
    }
};

template <class T> using ZrRxValueTypePOD = ZrRxValueTypeOf<T>;

// One choice of an enumeration.
class ZrRxEnumTag
{
public:
    ZrRxEnumTag(const wchar_t* name, const ZrRxValue& value, unsigned message = 0)
        : m_name(name), m_value(value), m_message(message)
    {
    }

    const wchar_t* name() const { return m_name; }
    const ZrRxValue& value() const { return m_value; } // an int
    ZrString localName() const;                        // for people; else the name

private:
    ZrString m_name;
    ZrRxValue m_value;
    unsigned m_message;
};

class IZrRxEnumeration
{
public:
    virtual ~IZrRxEnumeration() = default;
    virtual int count() const = 0;
    virtual const ZrRxEnumTag& getAt(int index) const = 0;
};

template <class T> class ZrRxEnumType : public ZrRxValueTypeOf<T>, public IZrRxEnumeration
{
public:
    using ZrRxValueTypeOf<T>::ZrRxValueTypeOf;

    void append(const wchar_t* name, T value, unsigned message = 0)
    {
        m_tags.emplace_back(name, ZrRxValue(static_cast<int>(value)), message);
    }
    int count() const override { return static_cast<int>(m_tags.size()); }
    const ZrRxEnumTag& getAt(int index) const override { return m_tags.at(static_cast<std::size_t>(index)); }
    const IZrRxEnumeration* enumeration() const override { return this; }

protected:
    // Bits combine to numbers that no tag has.
    int subToString(const void* value, wchar_t* buffer, std::size_t size) const override
    {
        return this->write(ZrString::format(L"%d", static_cast<int>(*static_cast<const T*>(value))), buffer,
                           size);
    }

private:
    std::vector<ZrRxEnumTag> m_tags;
};

using ZrValue = ZrRxValue;

template <> ZrRxValueType* ZrRxValueType::Desc<void>::make();
template <> ZrRxValueType* ZrRxValueType::Desc<bool>::make();
template <> ZrRxValueType* ZrRxValueType::Desc<int>::make();
template <> ZrRxValueType* ZrRxValueType::Desc<double>::make();
template <> ZrRxValueType* ZrRxValueType::Desc<wchar_t>::make();
template <> ZrRxValueType* ZrRxValueType::Desc<const wchar_t*>::make();
template <> ZrRxValueType* ZrRxValueType::Desc<ZrString>::make();
template <> ZrRxValueType* ZrRxValueType::Desc<ZrRxObject*>::make(); // a reference: somebody else owns it

template <class T>
requires(!std::is_base_of_v<ZrRxValue, std::decay_t<T>>) ZrRxValue::ZrRxValue(const T& value)
    : m_type(ZrRxValueType::Desc<std::decay_t<T>>::value())
{
    using Kept = std::decay_t<T>; // L"…" is kept as its address
    if constexpr (ZrRxValueTypeOf<Kept>::inPlace)
        new (m_bytes) Kept(value);
    else
        m_block = new Kept(value);
}

template <class T> const T* ZrRxValue::get() const
{
    return m_type == ZrRxValueType::Desc<T>::value() ? static_cast<const T*>(data()) : nullptr;
}
