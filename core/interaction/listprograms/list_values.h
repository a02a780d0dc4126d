// Values of list programs and lists of typed values (runtime/resbuf.h), one from the other.
#pragma once

#include "database/classic_lists.h"
#include "database/group_lists.h"
#include "lisp/interpreter.h"

// The name of an object or of a selection set.
struct NamedThing : zr::lisp::Foreign {
    NamedThing(const zds_name& name, short type) : name(name), type(type) {}
    ~NamedThing() override; // nobody else can name the set then: it is freed
    ZrString description() const override;
    const wchar_t* typeName() const override { return type == RTPICKS ? L"PICKSET" : L"ENAME"; }
    bool isEqual(const Foreign& other) const override;

    zds_name name;
    short type; // RTENAME, RTPICKS
};
zr::lisp::Value valueOf(const zds_name& name, short type);
const zds_name* nameOf(const zr::lisp::Value& value, short type); // null: it names no such thing

// Nil for "none"; several items make a list.
zr::lisp::Value valueOf(const resbuf* list, const zr::lisp::Interpreter& interpreter);
// Null: it holds what can't leave the program: functions, and symbols other than T.
ValueList typedList(const zr::lisp::Value& value);
ValueList typedItems(const zr::lisp::Value& list); // without parentheses around them

// Objects: ((0 . "LINE") (10 1.0 2.0 0.0) ...), with extended data as (-3 ("APPLICATION" (1000 . "text")))
zr::lisp::Value groupsOf(const resbuf* list);
ValueList typedGroups(const zr::lisp::Value& groups); // null: it isn't such a list
ValueList typedTexts(const zr::lisp::Value& texts);

// Points are lists of two or three numbers.
zr::lisp::Value pointValue(const double* point);
bool takePoint(const zr::lisp::Value& value, double* point); // without a third number Z stays as it was
