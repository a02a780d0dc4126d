// One variable by name with a plain value, for code that holds it for a moment. A failed read gives zero.
//
//     const bool echoes = CZrSysBool().getBool(L"CMDECHO");
#pragma once

#include "runtime/resbuf.h"
#include "runtime/ZrString.h"

// Base of the typed holders below: one record that reads fill and sets send. Choose the subclass
// that suits the variable's type, because the numeric getters take their member of the value
// without looking at restype.
class CZrSysVar
{
public:
    CZrSysVar() = default;
    virtual ~CZrSysVar();
    // A copy would share the text pointer in the record, and both destructors would free it.
    CZrSysVar(const CZrSysVar&) = delete;
    CZrSysVar& operator=(const CZrSysVar&) = delete;
    bool getVar(const wchar_t* name);
    bool setVar(const wchar_t* name);
    // The record as the last read or set left it. The pointer lasts as long as this object, but
    // text in it goes with the next read.
    const resbuf* getVar() const { return &m_value; }

protected:
    void releaseText();
    // Type None at the start lets the destructor run before any read without freeing something.
    resbuf m_value{nullptr, ItemType::None, {}};
};

class CZrSysInt : public CZrSysVar
{
public:
    // Reads the variable first, while the form without a name returns what the record already
    // holds. A failed read gives 0, just like a variable that is 0; call getVar to tell them
    // apart.
    int getInt(const wchar_t* name) { return getVar(name) ? getInt() : 0; }
    int getInt() const { return m_value.value.shortValue; }
    int setInt(const wchar_t* name, int value); // the status of zredSetVar, here and below
};

class CZrSysLong : public CZrSysVar
{
public:
    long getLong(const wchar_t* name) { return getVar(name) ? getLong() : 0; }
    long getLong() const { return m_value.value.longValue; }
    int setLong(const wchar_t* name, long value);
};

class CZrSysReal : public CZrSysVar
{
public:
    double getReal(const wchar_t* name) { return getVar(name) ? getReal() : 0; }
    double getReal() const { return m_value.value.realValue; }
    int setReal(const wchar_t* name, double value);
};

// Truth values travel as short integers: setBool writes 1 or 0, and getBool takes whatever is not
// 0 as true.
class CZrSysBool : public CZrSysVar
{
public:
    bool getBool(const wchar_t* name) { return getVar(name) && getBool(); }
    bool getBool() const { return m_value.value.shortValue != 0; }
    int setBool(const wchar_t* name, bool value);
};

// Keeps a copy of the text beside the record, since the text in the record is freed or taken out
// while callers may still hold the result. The returned reference lasts as long as this object and
// shows later changes.
class CZrSysStr : public CZrSysVar
{
public:
    const ZrString& getStr(const wchar_t* name); // after a failed read the text before
    const ZrString& getStr() const { return m_text; }
    int setStr(const wchar_t* name, const wchar_t* text);

private:
    ZrString m_text;
};

// getLUNITS() and setLUNITS(2), and so on.
class ShareZRSysVar
{
public:
// Builds a pair of static methods by pasting the name: ZR_SHARED(LUNITS, Int, int) gives
// getLUNITS(), which returns CZrSysInt().getInt(L"LUNITS"), and setLUNITS(int), which returns the
// status. Each call works on its own temporary holder, so nothing is kept between calls.
#define ZR_SHARED(name, Type, type)                                                                          \
    static type get##name()                                                                                  \
    {                                                                                                        \
        return CZrSys##Type().get##Type(L## #name);                                                          \
    }                                                                                                        \
    static int set##name(type value)                                                                         \
    {                                                                                                        \
        return CZrSys##Type().set##Type(L## #name, value);                                                   \
    }
    ZR_SHARED(ANGBASE, Real, double)
    ZR_SHARED(ANGDIR, Bool, bool)
    ZR_SHARED(AUNITS, Int, int)
    ZR_SHARED(AUPREC, Int, int)
    ZR_SHARED(CMDACTIVE, Int, int)
    ZR_SHARED(CMDDIA, Bool, bool)
    ZR_SHARED(CMDECHO, Bool, bool)
    ZR_SHARED(EXTNAMES, Bool, bool)
    ZR_SHARED(FILEDIA, Bool, bool)
    ZR_SHARED(INSUNITS, Int, int)
    ZR_SHARED(LIGHTINGUNITS, Int, int)
    ZR_SHARED(LUNITS, Int, int)
    ZR_SHARED(LUPREC, Int, int)
    ZR_SHARED(SNAPANG, Real, double)
    ZR_SHARED(UNITMODE, Bool, bool)
#undef ZR_SHARED
};
