// What can be called: functions that programs define, and built-in ones.
#pragma once

#include <span>
#include <vector>

#include "lisp/value.h"

namespace zr::lisp
{
using Arguments = std::span<const Value>;

struct Function : Counted {
    explicit Function(const ZrString& name) : name(name) {}
    ZrString name;
};

// One row of a table of functions. Arguments come evaluated, as many as the row allows.
struct BuiltIn {
    static constexpr int Any = 1000000;
    const wchar_t* name;
    int least, most;
    Value (*run)(Interpreter& interpreter, Arguments arguments);
};

// Gets its arguments as they stand.
struct Form {
    const wchar_t* name;
    Value (*run)(Interpreter& interpreter, const Value& arguments);
};

struct BuiltInFunction : Function {
    explicit BuiltInFunction(const BuiltIn& row) : Function(row.name), row(row) {}
    const BuiltIn& row;
};

struct FormFunction : Function {
    explicit FormFunction(const Form& row) : Function(row.name), row(row) {}
    const Form& row;
};

// Brought by whoever runs the programs.
struct HostFunction : Function {
    using Function::Function;
    virtual Value run(Interpreter& interpreter, Arguments arguments) const = 0;
};

struct DefinedFunction : Function {
    static constexpr const wchar_t* nameless = L"LAMBDA";
    using Function::Function;
    std::vector<Symbol*> parameters, locals; // have their own values while it runs
    Value body;
};
} // namespace zr::lisp
