// What can be called: functions that programs define, and built-in ones.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "lisp/value.h"

namespace zr::lisp
{
using Arguments = std::span<const Value>;

enum class FunctionKind : std::uint8_t { BuiltIn, Form, Host, Defined };

struct Function : Counted {
    Function(const ZrString& name, FunctionKind kind) : name(name), kind(kind) {}
    ZrString name;
    const FunctionKind kind;
};

// Each call asks, and a dynamic cast compares names. Null: it is one of another kind.
template <class Type> const Type* functionAs(const Value& function)
{
    const auto* const known = static_cast<const Function*>(function.object());
    return known->kind == Type::ownKind ? static_cast<const Type*>(known) : nullptr;
}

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
    static constexpr FunctionKind ownKind = FunctionKind::BuiltIn;
    explicit BuiltInFunction(const BuiltIn& row) : Function(row.name, ownKind), row(row) {}
    const BuiltIn& row;
};

struct FormFunction : Function {
    static constexpr FunctionKind ownKind = FunctionKind::Form;
    explicit FormFunction(const Form& row) : Function(row.name, ownKind), row(row) {}
    const Form& row;
};

// Brought by whoever runs the programs.
struct HostFunction : Function {
    static constexpr FunctionKind ownKind = FunctionKind::Host;
    explicit HostFunction(const ZrString& name) : Function(name, ownKind) {}
    virtual Value run(Interpreter& interpreter, Arguments arguments) const = 0;
};

struct DefinedFunction : Function {
    static constexpr FunctionKind ownKind = FunctionKind::Defined;
    static constexpr const wchar_t* nameless = L"LAMBDA";
    explicit DefinedFunction(const ZrString& name) : Function(name, ownKind) {}
    std::vector<Symbol*> parameters, locals; // have their own values while it runs
    Value body;
};
} // namespace zr::lisp
