// Growing arrays of all layers: 24 bytes, 32-bit lengths, indexes checked in every build.
#pragma once

#include <initializer_list>
#include <new>
#include <type_traits>

namespace zr
{
[[noreturn]] void badIndex(int index, int length);
void* reallocateBytes(void* bytes, std::size_t size); // size 0 frees
} // namespace zr

// Moves items by their bytes.
template <class T> struct ZrArrayMemCopyReallocator {
    static T* reallocate(T* items, int, int physicalLength)
    {
        static_assert(std::is_trivially_copyable_v<T>, "its items need their own copying");
        return static_cast<T*>(
            zr::reallocateBytes(items, sizeof(T) * static_cast<std::size_t>(physicalLength)));
    }
};

// Moves items as their class says.
template <class T> struct ZrArrayObjectCopyReallocator {
    static T* reallocate(T* items, int length, int physicalLength)
    {
        if constexpr (std::is_trivially_copyable_v<T>) {
            return ZrArrayMemCopyReallocator<T>::reallocate(items, length, physicalLength);
        } else {
            T* moved = nullptr;
            if (physicalLength)
                moved = static_cast<T*>(
                    zr::reallocateBytes(nullptr, sizeof(T) * static_cast<std::size_t>(physicalLength)));
            for (int i = 0; i < length; ++i) {
                new (moved + i) T(static_cast<T&&>(items[i]));
                items[i].~T();
            }
            zr::reallocateBytes(items, 0);
            return moved;
        }
    }
};

template <class T, class R = std::conditional_t<std::is_scalar_v<T>, ZrArrayMemCopyReallocator<T>,
                                                ZrArrayObjectCopyReallocator<T>>>
class ZrArray
{
public:
    using value_type = T;
    using iterator = T*;
    using const_iterator = const T*;

    constexpr ZrArray() noexcept = default;
    // Room for so many items, and the least number by which it grows.
    explicit ZrArray(int physicalLength, int growLength = 8) : m_growLength(growLength > 0 ? growLength : 1)
    {
        reserve(physicalLength);
    }
    ZrArray(std::initializer_list<T> items)
    {
        reserve(static_cast<int>(items.size()));
        for (const T& item : items)
            construct(item);
    }
    template <class Iterator> ZrArray(Iterator first, Iterator last)
    {
        for (; first != last; ++first)
            append(*first);
    }
    ZrArray(const ZrArray& other) : m_growLength(other.m_growLength)
    {
        reserve(other.m_length);
        for (const T& item : other)
            construct(item);
    }
    ZrArray(ZrArray&& other) noexcept { swap(other); }
    ZrArray& operator=(const ZrArray& other)
    {
        ZrArray copy(other);
        swap(copy);
        return *this;
    }
    ZrArray& operator=(ZrArray&& other) noexcept
    {
        swap(other);
        return *this;
    }
    ~ZrArray()
    {
        destroyFrom(0);
        if (m_items)
            zr::reallocateBytes(m_items, 0);
    }

    int length() const noexcept { return m_length; }
    bool isEmpty() const noexcept { return m_length == 0; }
    int physicalLength() const noexcept { return m_physicalLength; }

    T& operator[](int index) { return m_items[checked(index)]; }
    const T& operator[](int index) const { return m_items[checked(index)]; }
    T& first() { return (*this)[0]; }
    const T& first() const { return (*this)[0]; }
    T& last() { return (*this)[m_length - 1]; }
    const T& last() const { return (*this)[m_length - 1]; }
    T* data() noexcept { return m_items; }
    const T* data() const noexcept { return m_items; }
    iterator begin() noexcept { return m_items; }
    iterator end() noexcept { return m_items + m_length; }
    const_iterator begin() const noexcept { return m_items; }
    const_iterator end() const noexcept { return m_items + m_length; }

    // All but the range forms answer the index of the new item. An item of the array itself may be given.
    int append(const T& item) { return emplace(item); }
    int append(T&& item) { return emplace(static_cast<T&&>(item)); }
    template <class Items>
    requires std::is_same_v<Items, ZrArray> // so that append({…}) means one item
    void append(const Items& items)
    {
        const int count = items.m_length;
        makeRoom(count);
        for (int i = 0; i < count; ++i)
            construct(items.m_items[i]);
    }
    int insertAt(int index, T item)
    {
        append(static_cast<T&&>(item));
        rotateInto(checked(index));
        return index;
    }
    void removeAt(int index)
    {
        for (int i = checked(index); i + 1 < m_length; ++i)
            m_items[i] = static_cast<T&&>(m_items[i + 1]);
        destroyFrom(m_length - 1);
    }
    void removeLast() { destroyFrom(checked(m_length - 1)); }
    void removeRange(int index, int count)
    {
        if (count <= 0)
            return;
        checked(index);
        for (int i = checked(index + count - 1) + 1; i < m_length; ++i)
            m_items[i - count] = static_cast<T&&>(m_items[i]);
        destroyFrom(m_length - count);
    }
    bool removeFirst(const T& value)
    {
        const int index = indexOf(value);
        if (index >= 0)
            removeAt(index);
        return index >= 0;
    }
    void clear() noexcept { destroyFrom(0); }

    bool contains(const T& value) const { return indexOf(value) >= 0; }
    int indexOf(const T& value, int from = 0) const // -1 when missing
    {
        for (int i = from; i < m_length; ++i)
            if (m_items[i] == value)
                return i;
        return -1;
    }

    void resize(int length)
    {
        destroyFrom(length < 0 ? 0 : length);
        reserve(length);
        while (m_length < length)
            new (m_items + m_length++) T();
    }
    void reserve(int physicalLength)
    {
        if (physicalLength > m_physicalLength)
            setPhysicalLength(physicalLength);
    }

    void swap(ZrArray& other) noexcept
    {
        exchange(m_items, other.m_items);
        exchange(m_length, other.m_length);
        exchange(m_physicalLength, other.m_physicalLength);
        exchange(m_growLength, other.m_growLength);
    }

    friend bool operator==(const ZrArray& a, const ZrArray& b)
    {
        if (a.m_length != b.m_length)
            return false;
        for (int i = 0; i < a.m_length; ++i)
            if (!(a.m_items[i] == b.m_items[i]))
                return false;
        return true;
    }

private:
    int checked(int index) const
    {
        if (static_cast<unsigned>(index) >= static_cast<unsigned>(m_length))
            zr::badIndex(index, m_length);
        return index;
    }
    template <class Item> int emplace(Item&& item)
    {
        if (m_length < m_physicalLength) {
            construct(static_cast<Item&&>(item));
        } else {
            T kept(static_cast<Item&&>(item)); // the item may be one of ours, which move now
            makeRoom(1);
            construct(static_cast<T&&>(kept));
        }
        return m_length - 1;
    }
    template <class Item> void construct(Item&& item)
    {
        new (m_items + m_length) T(static_cast<Item&&>(item));
        ++m_length;
    }
    void makeRoom(int count)
    {
        if (m_length + count <= m_physicalLength)
            return;
        // By half: a fixed step would make a million appends quadratic.
        const int step = m_physicalLength / 2 > m_growLength ? m_physicalLength / 2 : m_growLength;
        const int wanted = m_length + count;
        setPhysicalLength(wanted > m_physicalLength + step ? wanted : m_physicalLength + step);
    }
    void setPhysicalLength(int physicalLength)
    {
        m_items = R::reallocate(m_items, m_length, physicalLength);
        m_physicalLength = physicalLength;
    }
    void rotateInto(int index)
    {
        for (int i = m_length - 1; i > index; --i)
            exchange(m_items[i], m_items[i - 1]);
    }
    void destroyFrom(int length) noexcept
    {
        while (m_length > length)
            m_items[--m_length].~T();
    }
    template <class U> static void exchange(U& a, U& b)
    {
        U kept(static_cast<U&&>(a));
        a = static_cast<U&&>(b);
        b = static_cast<U&&>(kept);
    }

    T* m_items = nullptr;
    int m_length = 0;
    int m_physicalLength = 0;
    int m_growLength = 8;
};
