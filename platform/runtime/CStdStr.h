// std::wstring with the members that older code calls. New code takes ZrString.
#pragma once

#include "runtime/ZrRxResourceInstance.h"

#include <list>
#include <string>
#include <vector>

// Gives std::wstring and the standard containers the member names of older string and array
// classes. The general template is only declared, so CStdStr exists for wchar_t alone.
template <class Character> class CStdStr;

template <> class CStdStr<wchar_t> : public std::wstring
{
public:
    using std::wstring::wstring;
    CStdStr() = default;
    // Null counts as empty text; std::wstring itself must not be given null.
    CStdStr(const wchar_t* text) : std::wstring(text ? text : L"") {}
    CStdStr(std::wstring text) : std::wstring(std::move(text)) {}
    // The length is passed along, so zero characters inside the text survive.
    CStdStr(const ZrString& text) : std::wstring(text.c_str(), text.size()) {}

    CStdStr& operator=(const wchar_t* text)
    {
        assign(text ? text : L"");
        return *this;
    }

    // The new text is complete before the old one is replaced, so the string's own characters may
    // be among the values.
    template <class... Values> void Fmt(const wchar_t* text, const Values&... values)
    {
        *this = CStdStr(ZrString::format(text, values...));
    }
    template <class... Values> void AppendFormat(const wchar_t* text, const Values&... values)
    {
        append(CStdStr(ZrString::format(text, values...)));
    }
    // A negative count would turn into a huge unsigned one and return everything.
    CStdStr Left(int count) const { return count < 1 ? CStdStr() : CStdStr(substr(0, count)); }
    CStdStr Mid(int start, int count = 0x7FFFFFFF) const;
    bool Load(unsigned number, const ZrRxResourceInstance& module); // empty when missing
    bool GetEnvironmentVariableW(const wchar_t* name);              // unchanged when missing
};

template <class T, template <class, class> class Container>
class CStdContainer : public Container<T, std::allocator<T>>
{
public:
    using Container<T, std::allocator<T>>::Container;
    // The base depends on the template's parameters, so push_back is found only through "this->".
    void Add(const T& item) { this->push_back(item); }
};

template <class T, class Argument = const T&> class CArray : public CStdContainer<T, std::vector>
{
public:
    // As an int, GetSize() - 1 is -1 for an empty array.
    int GetSize() const { return static_cast<int>(this->size()); }
    void RemoveAll() { this->clear(); }
};

using CStringList = CStdContainer<CStdStr<wchar_t>, std::list>;
