// Objects by name.
#pragma once

#include "runtime/ZrRxIterator.h"

struct ZrRxDictionaryEntries;

class ZrRxDictionaryIterator : public ZrRxIterator
{
    ZR_RX_MEMBERS(ZrRxDictionaryIterator)

public:
    virtual const wchar_t* key() const = 0; // null when done
};

class ZrRxDictionary : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrRxDictionary)

public:
    enum class Owns : bool { No, Yes };
    enum class Order : bool { AsAdded, Sorted };
    enum class Case : bool { Matters, Ignored };

    explicit ZrRxDictionary(Owns = Owns::No, Order = Order::AsAdded, Case = Case::Ignored);
    ~ZrRxDictionary() override;
    ZrRxDictionary(const ZrRxDictionary&) = delete;

    ZrRxObject* at(const wchar_t* name) const; // null when missing
    bool has(const wchar_t* name) const { return at(name) != nullptr; }
    // Takes the place of an earlier object of that name; null removes it. An owner deletes the earlier one.
    void atPut(const wchar_t* name, ZrRxObject* object);
    ZrRxObject* remove(const wchar_t* name); // the caller's, even out of an owner
    int count() const;
    ZrRxDictionaryIterator* newIterator() const; // over the names of this moment; the caller's

private:
    ZrRxDictionaryEntries* m_entries;
};
