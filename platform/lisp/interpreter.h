// Evaluates list programs: one interpreter for each drawing, with its own symbols. Values belong to symbols
// until a function that has them as parameters or locals returns (dynamic scope), and functions are values of
// symbols like all others.
#pragma once

#include <functional>
#include <memory>
#include <span>
#include <unordered_map>
#include <utility>

#include "lisp/function.h"

namespace zr::lisp
{
// Texts to values.
struct Reading {
    enum class State { Done, NeedsMore, Wrong };
    State state = State::Done;
    int openParentheses = 0;
    bool isInText = false;
    int line = 1; // of what is wrong
};

class Interpreter
{
public:
    Interpreter();
    ~Interpreter();
    Interpreter(const Interpreter&) = delete;
    Interpreter& operator=(const Interpreter&) = delete;

    void add(std::span<const BuiltIn> functions); // the rows must stay
    Symbol* symbol(const ZrString& name);         // new where there is none
    Value truth(bool value) const { return value ? Value(m_t) : Value(); }

    // All that stands in the text, or up to its end.
    Reading read(const ZrString& text, ListBuilder& forms);

    Value evaluate(const Value& form);
    Value evaluateAll(const Value& forms); // the last one's value
    Value call(const Value& function, Arguments arguments);
    Value callWithList(const Value& function, const Value& list);

    // What can't go on gives this back, and so does everybody that gets it. The reason stays here.
    Value fail(const ZrString& reason);
    template <class... Values> Value fail(unsigned message, const Values&... values)
    {
        return fail(ZrString::format(text(message), values...));
    }
    Value failOfKind(unsigned expected, const Value& found); // a message such as "a number"
    ZrString takeFailure();

    // Programs that wait for the user have stacks of their own. Whoever goes on with another one says where
    // calls began there (null: none has), and gets where they began on the one before.
    const char* changeStack(const char* bottom) { return std::exchange(m_bottom, bottom); }

    // The host's: whether the user wants to stop, where functions are that nobody has defined here (nil: it
    // has none), what is printed, and what hears of new functions.
    std::function<bool()> isStopped;
    std::function<Value(const Symbol&)> findFunction;
    std::function<void(const ZrString&)> print;
    std::function<void(Symbol&)> onDefined;

private:
    static ZrString text(unsigned message);
    Value callPair(const Value& form);
    Value callDefined(const DefinedFunction& function, Arguments arguments);
    bool isTooDeep() const;
    bool isInterrupted();

    std::unordered_map<std::wstring, std::unique_ptr<Symbol>> m_symbols;
    Symbol* m_t;
    ZrString m_failure;
    const char* m_bottom = nullptr; // of the stack where evaluation began
    unsigned m_steps = 0;
};
} // namespace zr::lisp
