/*
 * Supplies the built-in functions that take lists apart, build and search them, run other
 * functions over them, and ask what a value is. A table at the end joins names to C++ functions
 * and to the numbers of arguments they take, and listFunctions() hands it out. Since the table
 * says nothing about kinds, functions that need a list or a number check for it themselves and
 * return the interpreter's failure value when it is missing. Calls back into the interpreter can
 * fail too, so their results are tested before they go into a list or decide an order.
 */
#include <iterator>

#include "lisp/message_names.h"
#include "lisp/tables.h"

namespace zr::lisp
{
namespace
{
// "AD": the first of the rest, and so on, read from the end.
template <char... steps> Value part(Interpreter& interpreter, Arguments arguments)
{
    // The letters stand as in the name, and the last one is applied first. For CADR the path is
    // {'A', 'D'}: i = 1 goes to the rest, then i = 0 to its first, so (1 2 3) gives (2 3) and then
    // 2. Each step asks isList() anew, because an item on the way may be no list.
    constexpr char path[] = {steps...};
    const Value* at = &arguments[0];
    for (std::size_t i = sizeof path; i-- > 0;) {
        if (!at->isList())
            return interpreter.failOfKind(Message::AList, *at);
        at = path[i] == 'A' ? &at->first() : &at->rest();
    }
    return *at;
}

// The second argument need not be a list: (CONS 1 '(2 3)) gives (1 2 3), while (CONS 1 2) gives
// the pair (1 . 2).
Value cons(Interpreter&, Arguments arguments)
{
    return {arguments[0], arguments[1]};
}

Value list(Interpreter&, Arguments arguments)
{
    ListBuilder items;
    for (const Value& each : arguments)
        items.add(each);
    return items.take();
}

Value append(Interpreter& interpreter, Arguments arguments)
{
    ListBuilder items;
    for (const Value& each : arguments) {
        if (!each.isList())
            return interpreter.failOfKind(Message::AList, each);
        // Only the last list becomes the end as it is; those before it are added item by item.
        // Addresses are compared, not values, so a list that is given twice still counts as last
        // only in its last place.
        if (&each == &arguments.back())
            items.end(each);
        else
            for (const Value& item : Items(each))
                items.add(item);
    }
    return items.take();
}

Value reverse(Interpreter& interpreter, Arguments arguments)
{
    if (!arguments[0].isList())
        return interpreter.failOfKind(Message::AList, arguments[0]);
    // Each item is put in front of what is there already: (1 2 3) grows as (1), (2 1), (3 2 1).
    Value reversed;
    for (const Value& each : Items(arguments[0]))
        reversed = Value(each, reversed);
    return reversed;
}

Value length(Interpreter& interpreter, Arguments arguments)
{
    if (!arguments[0].isList())
        return interpreter.failOfKind(Message::AList, arguments[0]);
    std::int32_t count = 0;
    for ([[maybe_unused]] const Value& each : Items(arguments[0]))
        ++count;
    return count;
}

Value nth(Interpreter& interpreter, Arguments arguments)
{
    if (arguments[0].kind() != Kind::Integer || arguments[0].integer() < 0 || !arguments[1].isList())
        return interpreter.fail(Message::UseOfNth);
    const Value* at = &arguments[1];
    // Counts from 0: (NTH 1 '(A B C)) takes one step and finds B. The test for a pair ends the
    // walk with the list, so a huge index costs no more than the list is long.
    for (std::int32_t i = arguments[0].integer(); i > 0 && at->isPair(); --i)
        at = &at->rest();
    return at->first();
}

Value last(Interpreter& interpreter, Arguments arguments)
{
    if (!arguments[0].isList())
        return interpreter.failOfKind(Message::AList, arguments[0]);
    const Value* at = &arguments[0];
    while (at->rest().isPair())
        at = &at->rest();
    return at->first();
}

Value member(Interpreter& interpreter, Arguments arguments)
{
    if (!arguments[1].isList())
        return interpreter.failOfKind(Message::AList, arguments[1]);
    // The answer is the list from the found item on, not the item: (MEMBER 'B '(A B C)) gives (B
    // C).
    for (const Value* at = &arguments[1]; at->isPair(); at = &at->rest())
        if (at->first().isEqual(arguments[0]))
            return *at;
    return {};
}

Value assoc(Interpreter& interpreter, Arguments arguments)
{
    if (!arguments[1].isList())
        return interpreter.failOfKind(Message::AList, arguments[1]);
    // Items that are no pairs are passed over. The first match wins, so a pair put in front hides
    // later ones with the same key.
    for (const Value& pair : Items(arguments[1]))
        if (pair.isPair() && pair.first().isEqual(arguments[0]))
            return pair;
    return {};
}

// The arguments are the new item, the old one and the list. Only whole items are compared, so
// lists inside stay as they are: (SUBST 9 1 '(1 (1) 2)) gives (9 (1) 2).
Value subst(Interpreter& interpreter, Arguments arguments)
{
    if (!arguments[2].isList())
        return interpreter.failOfKind(Message::AList, arguments[2]);
    ListBuilder items;
    for (const Value& each : Items(arguments[2]))
        items.add(each.isEqual(arguments[1]) ? arguments[0] : each);
    return items.take();
}

Value apply(Interpreter& interpreter, Arguments arguments)
{
    return arguments[1].isList() ? interpreter.callWithList(arguments[0], arguments[1])
                                 : interpreter.failOfKind(Message::AList, arguments[1]);
}

// Until the shortest list ends.
Value mapcar(Interpreter& interpreter, Arguments arguments)
{
    // A function given as a list is evaluated once here, before any item is read, and its value
    // serves all rows.
    const Value function = arguments[0].isPair() ? interpreter.evaluate(arguments[0]) : arguments[0];
    if (function.isFailure())
        return function;
    std::vector<const Value*> places;
    for (const Value& each : arguments.subspan(1)) {
        if (!each.isList())
            return interpreter.failOfKind(Message::AList, each);
        places.push_back(&each);
    }
    ListBuilder results;
    std::vector<Value> row(places.size());
    // Each round takes one item from every list and moves that list's pointer on. A list that ends
    // while the row is being filled ends everything, and the half-filled row is dropped: for (1 2
    // 3) and (10 20) the third round reads 3, finds no partner and returns two results. Without
    // any list the loop would never end, hence the table's minimum of two arguments.
    for (;;) {
        for (std::size_t i = 0; i < places.size(); ++i) {
            if (!places[i]->isPair())
                return results.take();
            row[i] = places[i]->first();
            places[i] = &places[i]->rest();
        }
        const Value result = interpreter.call(function, row);
        if (result.isFailure())
            return result;
        results.add(result);
    }
}

// Merges halves in place of a library's sort, which needs answers that never contradict each other.
class Sorter
{
public:
    Sorter(Interpreter& interpreter, const Value& comesFirst)
        : m_interpreter(interpreter), m_comesFirst(comesFirst)
    {
    }

    // False: the function has failed.
    bool sort(std::span<Value> items)
    {
        if (items.size() < 2)
            return true;
        // The first failure skips all that is left, since && stops there. The items may then be
        // partly moved away, so whoever gets false must not use them.
        const std::size_t middle = items.size() / 2;
        return sort(items.first(middle)) && sort(items.subspan(middle)) && merge(items, middle);
    }

private:
    bool merge(std::span<Value> items, std::size_t middle)
    {
        std::vector<Value> merged;
        merged.reserve(items.size());
        std::size_t left = 0, right = middle;
        while (left < middle && right < items.size()) {
            // Asks whether the right item comes before the left one. Nil takes the left, which is
            // what keeps equal items in order. Each answer uses up exactly one item, so the loop
            // ends even when answers contradict each other.
            const Value both[] = {items[right], items[left]};
            const Value isRightFirst = m_interpreter.call(m_comesFirst, both);
            if (isRightFirst.isFailure())
                return false;
            merged.push_back(std::move(items[isRightFirst.isNil() ? left++ : right++]));
        }
        // Only the rest of the left half needs moving. What remains of the right half already
        // stands in its place, because merged then holds exactly `right` items: with 1 3 | 2 4 it
        // becomes 1 2 3 while right is 3, and the 4 stays at index 3.
        std::move(items.begin() + static_cast<long>(left), items.begin() + static_cast<long>(middle),
                  std::back_inserter(merged));
        std::move(merged.begin(), merged.end(), items.begin());
        return true;
    }

    Interpreter& m_interpreter;
    const Value& m_comesFirst;
};

// By a function of two items: whether the one comes before the other. Equal ones keep their order.
Value sortList(Interpreter& interpreter, Arguments arguments)
{
    if (!arguments[0].isList())
        return interpreter.failOfKind(Message::AList, arguments[0]);
    std::vector<Value> items;
    for (const Value& each : Items(arguments[0]))
        items.push_back(each);
    if (!Sorter(interpreter, arguments[1]).sort(items))
        return Value::failure();
    ListBuilder sorted;
    for (const Value& each : items)
        sorted.add(each);
    return sorted.take();
}

// The function's value. When it fails, that of another function, which gets the reason, or nil.
Value tryCall(Interpreter& interpreter, Arguments arguments)
{
    if (!arguments[1].isList())
        return interpreter.failOfKind(Message::AList, arguments[1]);
    Value value;
    {
        // Failures are held back only for this one call. The block ends before the other function
        // runs, so a failure in that one is told as usual.
        const Interpreter::HoldFailures untilItIsClear(interpreter);
        value = interpreter.callWithList(arguments[0], arguments[1]);
    }
    // A stop by the user and a program that ends itself also arrive as failures. They go on to the
    // caller untouched; otherwise a program could swallow its own end.
    if (!value.isFailure() || interpreter.endsNow())
        return value;
    const Value reason(interpreter.takeFailure().reason);
    return arguments.size() == 3 ? interpreter.call(arguments[2], {&reason, 1}) : Value();
}

Value eval(Interpreter& interpreter, Arguments arguments)
{
    return interpreter.evaluate(arguments[0]);
}

Value set(Interpreter& interpreter, Arguments arguments)
{
    // The kind is tested first, as only a symbol can be asked whether it is constant. Constants
    // are refused with the same message as values that are no symbols.
    if (arguments[0].kind() != Kind::Symbol || arguments[0].symbol()->isConstant)
        return interpreter.failOfKind(Message::ASymbol, arguments[0]);
    arguments[0].symbol()->value = arguments[1];
    return arguments[1];
}

// --- Questions ---

Value isNot(Interpreter& interpreter, Arguments arguments)
{
    return interpreter.truth(arguments[0].isNil());
}
Value isAtom(Interpreter& interpreter, Arguments arguments)
{
    return interpreter.truth(!arguments[0].isPair());
}
Value isListValue(Interpreter& interpreter, Arguments arguments)
{
    return interpreter.truth(arguments[0].isList());
}
Value isNumberValue(Interpreter& interpreter, Arguments arguments)
{
    return interpreter.truth(arguments[0].isNumber());
}
Value hasValue(Interpreter& interpreter, Arguments arguments)
{
    // A symbol whose value is nil counts as having none, so one set to nil can't be told from one
    // never set.
    return interpreter.truth(arguments[0].kind() == Kind::Symbol && !arguments[0].symbol()->value.isNil());
}
Value eq(Interpreter& interpreter, Arguments arguments)
{
    return interpreter.truth(arguments[0].isSame(arguments[1]));
}

Value equal(Interpreter& interpreter, Arguments arguments)
{
    const bool hasTolerance = arguments.size() == 3;
    if (hasTolerance && !arguments[2].isNumber())
        return interpreter.failOfKind(Message::ANumber, arguments[2]);
    return interpreter.truth(arguments[0].isEqual(arguments[1], hasTolerance ? arguments[2].number() : 0));
}

Value type(Interpreter& interpreter, Arguments arguments)
{
    const Value& value = arguments[0];
    // Gives null for kinds without a case, which becomes nil below instead of a symbol. Functions
    // defined in Lisp are USUBR, built-in ones SUBR, and foreign objects name their own type.
    const auto name = [&]() -> const wchar_t* {
        switch (value.kind()) {
        case Kind::Integer: return L"INT";
        case Kind::Real: return L"REAL";
        case Kind::Symbol: return L"SYM";
        case Kind::Text: return L"STR";
        case Kind::Pair: return L"LIST";
        case Kind::Function: return functionAs<DefinedFunction>(value) ? L"USUBR" : L"SUBR";
        case Kind::Foreign: return static_cast<const Foreign*>(value.object())->typeName();
        default: return nullptr;
        }
    }();
    return name ? Value(interpreter.symbol(name)) : Value();
}

constexpr int Any = BuiltIn::Any;
constexpr BuiltIn all[] = {
    {L"CAR", 1, 1, part<'A'>},
    {L"CDR", 1, 1, part<'D'>},
    {L"CAAR", 1, 1, part<'A', 'A'>},
    {L"CADR", 1, 1, part<'A', 'D'>},
    {L"CDAR", 1, 1, part<'D', 'A'>},
    {L"CDDR", 1, 1, part<'D', 'D'>},
    {L"CAAAR", 1, 1, part<'A', 'A', 'A'>},
    {L"CAADR", 1, 1, part<'A', 'A', 'D'>},
    {L"CADAR", 1, 1, part<'A', 'D', 'A'>},
    {L"CADDR", 1, 1, part<'A', 'D', 'D'>},
    {L"CDAAR", 1, 1, part<'D', 'A', 'A'>},
    {L"CDADR", 1, 1, part<'D', 'A', 'D'>},
    {L"CDDAR", 1, 1, part<'D', 'D', 'A'>},
    {L"CDDDR", 1, 1, part<'D', 'D', 'D'>},
    {L"CAAAAR", 1, 1, part<'A', 'A', 'A', 'A'>},
    {L"CAAADR", 1, 1, part<'A', 'A', 'A', 'D'>},
    {L"CAADAR", 1, 1, part<'A', 'A', 'D', 'A'>},
    {L"CAADDR", 1, 1, part<'A', 'A', 'D', 'D'>},
    {L"CADAAR", 1, 1, part<'A', 'D', 'A', 'A'>},
    {L"CADADR", 1, 1, part<'A', 'D', 'A', 'D'>},
    {L"CADDAR", 1, 1, part<'A', 'D', 'D', 'A'>},
    {L"CADDDR", 1, 1, part<'A', 'D', 'D', 'D'>},
    {L"CDAAAR", 1, 1, part<'D', 'A', 'A', 'A'>},
    {L"CDAADR", 1, 1, part<'D', 'A', 'A', 'D'>},
    {L"CDADAR", 1, 1, part<'D', 'A', 'D', 'A'>},
    {L"CDADDR", 1, 1, part<'D', 'A', 'D', 'D'>},
    {L"CDDAAR", 1, 1, part<'D', 'D', 'A', 'A'>},
    {L"CDDADR", 1, 1, part<'D', 'D', 'A', 'D'>},
    {L"CDDDAR", 1, 1, part<'D', 'D', 'D', 'A'>},
    {L"CDDDDR", 1, 1, part<'D', 'D', 'D', 'D'>},
    {L"CONS", 2, 2, cons},
    {L"LIST", 0, Any, list},
    {L"APPEND", 0, Any, append},
    {L"REVERSE", 1, 1, reverse},
    {L"LENGTH", 1, 1, length},
    {L"NTH", 2, 2, nth},
    {L"LAST", 1, 1, last},
    {L"MEMBER", 2, 2, member},
    {L"ASSOC", 2, 2, assoc},
    {L"SUBST", 3, 3, subst},
    {L"APPLY", 2, 2, apply},
    {L"MAPCAR", 2, Any, mapcar},
    {L"SORT-LIST", 2, 2, sortList},
    {L"TRY-CALL", 2, 3, tryCall},
    {L"EVAL", 1, 1, eval},
    {L"SET", 2, 2, set},
    {L"NOT", 1, 1, isNot},
    {L"NULL", 1, 1, isNot},
    {L"ATOM", 1, 1, isAtom},
    {L"LISTP", 1, 1, isListValue},
    {L"NUMBERP", 1, 1, isNumberValue},
    {L"BOUNDP", 1, 1, hasValue},
    {L"EQ", 2, 2, eq},
    {L"EQUAL", 2, 3, equal},
    {L"TYPE", 1, 1, type},
};
} // namespace

std::span<const BuiltIn> listFunctions()
{
    return all;
}
} // namespace zr::lisp
