// What a program wants to select: conditions on properties, as a list of group codes and values.
//
//     -4 "<OR"   8 "WALLS"   8 "DOORS"   -4 "OR>"   -4 ">="   40 2.5
//
// An object must meet them all. "<AND", "<OR", "<XOR" and "<NOT" join conditions up to their closing word; a
// comparison such as ">=" counts for the next value only.
#pragma once

#include <vector>

#include "application/document_region.h"
#include "runtime/resbuf.h"
#include "runtime/ZrString.h"

class ZrDbEntity;
class ZrDocGlobals;

class SelectionFilter
{
public:
    // Why a list is no filter; users read it as ERRNO.
    enum class Error : short {
        None = 0,
        Unbalanced = 56,
        OperandMissing = 57,
        NoSuchOperator = 58,
        NothingToClose = 59,
        WrongClose = 60,
        WrongCount = 61,
        TooDeep = 62,
        BadGroup = 63,
        TextIsCompared = 64,
        VectorIsCompared = 65,
        RealHasBits = 66
    };
    struct Condition {
        enum Kind { Test, And, Or, Xor, Not };
        Kind kind = And;
        std::vector<Condition> operands;
        // Of a test: the group, a comparison for each coordinate in 4 bits, the value.
        int code = 0, comparisons = 0;
        zds_u_val value{};
        ZrString text;
    };

    Error read(const resbuf* list);
    bool isEmpty() const { return m_all.operands.empty(); }
    bool accepts(const ZrDbEntity& entity) const;

private:
    Condition m_all;
};

// What the searches of this document look for, while it lives; RejectBit::Filter applies it.
class ActiveSelectionFilter
{
public:
    explicit ActiveSelectionFilter(const SelectionFilter* filter);
    ~ActiveSelectionFilter();
    ActiveSelectionFilter(const ActiveSelectionFilter&) = delete;
    ActiveSelectionFilter& operator=(const ActiveSelectionFilter&) = delete;

    static const SelectionFilter* current();

private:
    ZrDocGlobals* const m_document;
    const SelectionFilter* m_before = nullptr;
    DestroyedDocWatcher m_watcher;
};
