/*
 * Holds a value whose type is known at run time, beside the type object that copies, compares,
 * prints and destroys it. Types that are in place keep it in m_bytes, others in a block, and
 * m_type tells which of the two applies. An empty value has the type void, which is in place, so
 * there is nothing to free. Type objects are classes in the class tree, and values compare them by
 * address.
 */
#include "runtime/ZrRxValue.h"

#include "runtime/classes/class_tree.h"
#include "runtime/ZrRxResourceInstance.h"

#include <utility>

namespace
{

// For void, and for "varies": nothing to hold.
class EmptyType : public ZrRxValueType
{
public:
    // Size 0 and in place, so that no block is copied or destroyed for it.
    explicit EmptyType(const wchar_t* name) : ZrRxValueType(name, 0, true, nullptr, nullptr) {}

protected:
    int subToString(const void*, wchar_t* buffer, std::size_t size) const override
    {
        return write(ZrString(), buffer, size);
    }
    bool subEqualTo(const void*, const void*) const override { return true; }
};

// Compares the letters instead of the addresses, so that the same text at two places is equal.
class TextAddressType : public ZrRxValueTypeOf<const wchar_t*>
{
public:
    using ZrRxValueTypeOf::ZrRxValueTypeOf;

protected:
    bool subEqualTo(const void* a, const void* b) const override
    {
        return ZrString(*static_cast<const wchar_t* const*>(a)) ==
               ZrString(*static_cast<const wchar_t* const*>(b));
    }
};

} // namespace

ZrRxValueType::ZrRxValueType(const wchar_t* name, int size, bool isInPlace, ZrRxMemberBuilder members,
                             void* userData)
    : ZrRxClass(ZrRxClassTree::newRecord(name, L"ZrRxObject", members, userData)), m_size(size),
      m_isInPlace(isInPlace)
{
    ZrRxClassTree::get().add(this);
}

void ZrRxValueType::remove(ZrRxValueType* type)
{
    deleteZrRxClass(type);
}

int ZrRxValueType::write(const ZrString& text, wchar_t* buffer, std::size_t size)
{
    // Without a buffer the answer is the length of the text, without the zero at its end.
    return static_cast<int>(buffer ? zr::formatInto(buffer, size, L"%s", {text}) : text.size());
}

template <> ZrRxValueType* ZrRxValueType::Desc<void>::make()
{
    return new EmptyType(L"void");
}
template <> ZrRxValueType* ZrRxValueType::Desc<bool>::make()
{
    return new ZrRxValueTypeOf<bool>(L"bool");
}
template <> ZrRxValueType* ZrRxValueType::Desc<int>::make()
{
    return new ZrRxValueTypeOf<int>(L"int");
}
template <> ZrRxValueType* ZrRxValueType::Desc<double>::make()
{
    return new ZrRxValueTypeOf<double>(L"double");
}
template <> ZrRxValueType* ZrRxValueType::Desc<wchar_t>::make()
{
    return new ZrRxValueTypeOf<wchar_t>(L"wchar_t");
}
template <> ZrRxValueType* ZrRxValueType::Desc<const wchar_t*>::make()
{
    return new TextAddressType(L"wchar_t const*");
}
template <> ZrRxValueType* ZrRxValueType::Desc<ZrString>::make()
{
    return new ZrRxValueTypeOf<ZrString>(L"ZrString");
}

template <> ZrRxValueType* ZrRxValueType::Desc<ZrRxObject*>::make()
{
    return new ZrRxValueTypeOf<ZrRxObject*>(L"ZrRxObject*");
}

ZrRxValue::ZrRxValue() : m_type(ZrRxValueType::Desc<void>::value()) {}

ZrRxValue::ZrRxValue(const ZrRxValue& other) : m_type(other.m_type)
{
    // Plain bytes will do for types in place. A block is copied by its type, as each value
    // destroys its own.
    if (m_type->isInPlace())
        std::copy(std::begin(other.m_bytes), std::end(other.m_bytes), m_bytes);
    else
        m_block = m_type->copy(other.m_block);
}

ZrRxValue::ZrRxValue(ZrRxValue&& other) noexcept : m_type(other.m_type)
{
    std::copy(std::begin(other.m_bytes), std::end(other.m_bytes), m_bytes);
    // As void it no longer destroys the block, which now belongs to the new value.
    other.m_type = ZrRxValueType::Desc<void>::value();
}

// The argument is a copy, made before anything changes here; after the swap its destructor takes
// the old contents away. Assigning a value to itself needs no special case.
ZrRxValue& ZrRxValue::operator=(ZrRxValue other) noexcept
{
    std::swap(m_type, other.m_type);
    std::swap(m_bytes, other.m_bytes);
    return *this;
}

ZrRxValue::~ZrRxValue()
{
    if (!m_type->isInPlace())
        m_type->destroy(m_block);
}

const void* ZrRxValue::data() const
{
    return m_type->isInPlace() ? static_cast<const void*>(m_bytes) : m_block;
}

bool ZrRxValue::isEmpty() const
{
    return m_type == ZrRxValueType::Desc<void>::value();
}

ZrString ZrRxValue::toString() const
{
    // The first call measures, the second writes: a text of 5 letters gets room for 6, with the
    // zero.
    std::wstring text(static_cast<std::size_t>(m_type->toString(data(), nullptr, 0)) + 1, L'\0');
    m_type->toString(data(), text.data(), text.size());
    return text.c_str();
}

bool operator==(const ZrRxValue& a, const ZrRxValue& b)
{
    // The types are compared first, as equalTo reads both values as a's type: an int 1 doesn't
    // equal a double 1.0.
    return a.m_type == b.m_type && a.m_type->equalTo(a.data(), b.data());
}

const ZrRxValue& ZrRxValue::varies()
{
    static const ZrRxValue value = [] {
        ZrRxValue made;
        // A type of its own keeps this apart from the empty value. It is not deleted, since copies
        // go on pointing to it.
        made.m_type = new EmptyType(L"varies");
        return made;
    }();
    return value;
}

ZrString ZrRxEnumTag::localName() const
{
    ZrString text;
    // Without a message, or a text for it, the tag's plain name serves.
    return m_message && ZrRxResourceInstance::globalResource().tryLoadString(m_message, text) ? text : m_name;
}
