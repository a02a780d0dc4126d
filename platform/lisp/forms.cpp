// What gets its arguments unevaluated: decisions, loops, definitions.
#include <optional>

#include "lisp/function.h"
#include "lisp/message_names.h"
#include "lisp/tables.h"

namespace zr::lisp
{
namespace
{
// FUNCTION runs this too, so (function x) and (quote x) both give x as it stands; further
// arguments are ignored.
Value quote(Interpreter&, const Value& arguments)
{
    return arguments.first();
}

// "(setq l (append l …))", by which programs collect. Nobody else sees the list any more, so that it can
// grow.
std::optional<Value> appended(Interpreter& interpreter, Symbol& list, const Value& form)
{
    const Value &name = form.first(), &rest = form.rest().rest();
    const bool isAppend = name.kind() == Kind::Symbol && name.symbol()->name == L"APPEND" &&
                          form.rest().first().kind() == Kind::Symbol && form.rest().first().symbol() == &list;
    // The short way needs exactly two arguments, a list in the variable that isn't empty, and
    // APPEND still standing for a built-in function; otherwise setq evaluates the form as usual.
    // functionAs casts without asking, so the kind is tested first.
    if (!isAppend || !list.value.isPair() || !rest.isPair() || rest.rest().isPair() ||
        name.symbol()->value.kind() != Kind::Function || !functionAs<BuiltInFunction>(name.symbol()->value))
        return {};
    // Keeps the list while the other argument runs. If that sets the variable anew, the objects
    // differ and the old list is the one appended to, as in evaluation from left to right.
    Value before = list.value, end = interpreter.evaluate(rest.first());
    if (end.isFailure())
        return end;
    if (end.isList() && before.object() == list.value.object()) {
        // This hold must go before the list may grow; where grow refuses, the list is taken again
        // for the ordinary call.
        before = {};
        if (list.value.grow(end))
            return list.value;
        before = list.value;
    }
    // Both values are evaluated by now, so the second argument, with all that it does, doesn't run
    // twice.
    const Value both[] = {before, end};
    return interpreter.call(name.symbol()->value, both);
}

// Pairs are set from left to right, so (setq a 1 b a) makes b 1 too. What was set before a failure
// stays: (setq a 1 b) sets a and then fails. Without arguments the result is nil.
Value setq(Interpreter& interpreter, const Value& arguments)
{
    Value value;
    for (const Value* at = &arguments; at->isPair(); at = &at->rest().rest()) {
        if (at->first().kind() != Kind::Symbol || !at->rest().isPair())
            return interpreter.fail(Message::UseOfSetq);
        Symbol& symbol = *at->first().symbol();
        if (symbol.isConstant)
            return interpreter.fail(Message::CannotBeSet, symbol.name);
        const std::optional<Value> longer = appended(interpreter, symbol, at->rest().first());
        value = longer ? *longer : interpreter.evaluate(at->rest().first());
        if (value.isFailure())
            break;
        symbol.value = value;
    }
    return value;
}

Value ifForm(Interpreter& interpreter, const Value& arguments)
{
    const Value condition = interpreter.evaluate(arguments.first());
    if (condition.isFailure())
        return condition;
    const Value& rest = arguments.rest();
    return interpreter.evaluate(condition.isNil() ? rest.rest().first() : rest.first());
}

// The first clause whose condition isn't nil ends the search. One without a body gives the
// condition itself: (cond (5)) gives 5.
Value cond(Interpreter& interpreter, const Value& arguments)
{
    for (const Value& clause : Items(arguments)) {
        const Value condition = interpreter.evaluate(clause.first());
        if (condition.isFailure())
            return condition;
        if (!condition.isNil())
            return clause.rest().isNil() ? condition : interpreter.evaluateAll(clause.rest());
    }
    return {};
}

// Stops at the first nil or failure and returns it. Otherwise the result is plain truth, not the
// last value: (and 1 2) doesn't give 2, and no arguments count as true.
Value andForm(Interpreter& interpreter, const Value& arguments)
{
    for (const Value& each : Items(arguments))
        if (const Value value = interpreter.evaluate(each); value.isNil() || value.isFailure())
            return value;
    return interpreter.truth(true);
}

Value orForm(Interpreter& interpreter, const Value& arguments)
{
    for (const Value& each : Items(arguments))
        if (const Value value = interpreter.evaluate(each); !value.isNil())
            return value.isFailure() ? value : interpreter.truth(true);
    return {};
}

Value progn(Interpreter& interpreter, const Value& arguments)
{
    return interpreter.evaluateAll(arguments);
}

// Gives the value of the last round, or nil if there was none. Even an empty body goes through
// evaluateAll, where a stop is noticed, so that an endless loop can be ended.
Value whileForm(Interpreter& interpreter, const Value& arguments)
{
    Value value;
    for (;;) {
        const Value condition = interpreter.evaluate(arguments.first());
        if (condition.isFailure())
            return condition;
        if (condition.isNil())
            return value;
        value = {}; // a list may grow that nobody holds
        value = interpreter.evaluateAll(arguments.rest());
        if (value.isFailure())
            return value;
    }
}

// The count is evaluated once. 0 or less runs nothing and gives nil; a real number such as 2.0 is
// refused.
Value repeat(Interpreter& interpreter, const Value& arguments)
{
    const Value times = interpreter.evaluate(arguments.first());
    if (times.isFailure())
        return times;
    if (times.kind() != Kind::Integer)
        return interpreter.failOfKind(Message::AWholeNumber, times);
    Value value;
    for (std::int32_t i = 0; i < times.integer() && !value.isFailure(); ++i) {
        value = {};
        value = interpreter.evaluateAll(arguments.rest());
    }
    return value;
}

// The variable is an ordinary symbol that is only borrowed: its earlier value comes back at the
// end, after a failure in the body too.
Value foreach (Interpreter& interpreter, const Value& arguments)
{
    const Value list = interpreter.evaluate(arguments.rest().first());
    if (list.isFailure())
        return list;
    if (arguments.first().kind() != Kind::Symbol || !list.isList())
        return interpreter.fail(Message::UseOfForeach);
    Symbol& symbol = *arguments.first().symbol();
    const Value before = symbol.value;
    Value value;
    for (const Value& each : Items(list)) {
        symbol.value = each;
        value = {};
        value = interpreter.evaluateAll(arguments.rest().rest());
        if (value.isFailure())
            break;
    }
    symbol.value = before;
    return value;
}

// (parameters / locals) and what is done
Value makeFunction(Interpreter& interpreter, const ZrString& name, const Value& description)
{
    auto* const function = new DefinedFunction(name);
    Value result(Kind::Function, function);
    // (a b / c) gives the parameters a and b and the local c: after the slash, names go to the
    // other vector.
    std::vector<Symbol*>* names = &function->parameters;
    for (const Value& each : Items(description.first())) {
        if (each.kind() != Kind::Symbol)
            return interpreter.failOfKind(Message::ASymbol, each);
        if (each.symbol()->name == L"/")
            names = &function->locals;
        else if (each.symbol()->isConstant)
            return interpreter.fail(Message::CannotBeSet, each.symbol()->name);
        else
            names->push_back(each.symbol());
    }
    function->body = description.rest();
    return result;
}

// Keeps no variables of the place where it is made: symbols in its body are looked up when it
// runs.
Value lambda(Interpreter& interpreter, const Value& arguments)
{
    return makeFunction(interpreter, DefinedFunction::nameless, arguments);
}

Value defun(Interpreter& interpreter, const Value& arguments)
{
    if (arguments.first().kind() != Kind::Symbol || arguments.first().symbol()->isConstant)
        return interpreter.failOfKind(Message::AName, arguments.first());
    Symbol& symbol = *arguments.first().symbol();
    // Made in full before the symbol changes, so a definition that fails leaves the earlier value
    // in force.
    const Value function = makeFunction(interpreter, symbol.name, arguments.rest());
    if (function.isFailure())
        return function;
    symbol.value = function;
    if (interpreter.onDefined)
        interpreter.onDefined(symbol);
    return arguments.first();
}

// FormFunction keeps a reference to its row, so the table has to outlive the functions made from
// it. Names are in capitals, as Interpreter::symbol makes them.
constexpr Form all[] = {
    {L"QUOTE", quote},     {L"FUNCTION", quote}, {L"SETQ", setq},       {L"IF", ifForm},
    {L"COND", cond},       {L"AND", andForm},    {L"OR", orForm},       {L"PROGN", progn},
    {L"WHILE", whileForm}, {L"REPEAT", repeat},  {L"FOREACH", foreach}, {L"LAMBDA", lambda},
    {L"DEFUN", defun},
};
} // namespace

std::span<const Form> forms()
{
    return all;
}
} // namespace zr::lisp
