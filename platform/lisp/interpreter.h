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
    int line = 1; // of what is wrong, or where the list began that has no end
};

// How deep calls go on one stack, and through which functions.
struct CallFrame {
    const DefinedFunction* function;
    const CallFrame* caller;
};
struct CallStack {
    const char* bottom = nullptr; // where evaluation began; null: nothing runs
    const CallFrame* top = nullptr;
    std::uint32_t place = 0; // of what is evaluated
};

struct Failure {
    ZrString reason;       // none: the program has ended itself
    bool isStop = false;   // the user has
    bool isPlaced = false; // the reason begins with the place
    bool isTold = false;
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

    // All that stands in the text, or up to its end. Failures tell in which line of which file they were.
    Reading read(const ZrString& text, ListBuilder& forms, const ZrString& file = L"");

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
    Value failOfNoFunction(const Symbol& name);
    Value stop(); // the user wants it: no mistake, so nobody asks where it was
    Failure takeFailure();
    bool endsNow() const { return m_failure.isStop || m_failure.reason.empty(); } // somebody wanted it
    // While there is one, nobody hears of failures: whoever made it decides what becomes of them.
    class HoldFailures
    {
    public:
        explicit HoldFailures(Interpreter& interpreter) : m_count(interpreter.m_holds) { ++m_count; }
        ~HoldFailures() { --m_count; }
        HoldFailures(const HoldFailures&) = delete;
        HoldFailures& operator=(const HoldFailures&) = delete;

    private:
        int& m_count;
    };

    // Programs that wait for the user have stacks of their own: whoever goes on with another one gives it,
    // and gets the one before.
    CallStack changeStack(CallStack stack) { return std::exchange(m_stack, stack); }
    void setStackSize(long bytes) { m_stackSize = bytes; }

    // The host's: whether the user wants to stop, where functions are that nobody has defined here (nil: it
    // has none), what is printed, and what hears of new functions.
    std::function<bool()> isStopped;
    std::function<Value(const Symbol&)> findFunction;
    std::function<void(const ZrString&)> print;
    std::function<void(Symbol&)> onDefined;
    // Called where something has failed, before functions give their variables back; takeFailure() then has
    // nothing more to tell.
    std::function<void(const Failure&)> onFailure;

private:
    struct File {
        ZrString name;
        std::uint32_t firstPlace;
    };

    static ZrString text(unsigned message);
    Value callPair(const Value& form);
    Value callFunction(const Value& form);
    Value failedIn(const wchar_t* function);
    Value leaveFailed();
    ZrString placeOfFailure() const;
    Value callDefined(const DefinedFunction& function, Arguments arguments);
    bool isTooDeep() const;
    bool isInterrupted();

    std::unordered_map<std::wstring, std::unique_ptr<Symbol>> m_symbols;
    Symbol* m_t;
    Failure m_failure;
    int m_holds = 0;
    std::vector<File> m_files; // places count on from one to the next
    std::uint32_t m_nextPlace = 1;
    CallStack m_stack;
    long m_stackSize = 2'000'000; // of eight that a program's own stack has: commands need theirs
    unsigned m_steps = 0;
};
} // namespace zr::lisp
