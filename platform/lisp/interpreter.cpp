/*
 * Runs programs that are held as lists. evaluate looks up symbols and sends pairs through callPair
 * to callFunction, which hands forms their arguments as they stand and evaluates those of other
 * functions for call. Variables are dynamic: a defined function puts its arguments into the shared
 * symbols, and Bindings brings the earlier values back. A failure travels up as a marker value
 * while its reason waits in m_failure; the innermost call adds the place and tells onFailure.
 * m_stack holds the place, the frames and the bottom of the stack, and Deeper restores it when a
 * call ends.
 */
#include "lisp/interpreter.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <numbers>

#include "lisp/message_names.h"
#include "lisp/tables.h"
#include "runtime/ZrRxResourceInstance.h"

namespace zr::lisp
{
namespace
{
// In bytes, as it is compared with a distance between addresses. Ordinary calls fail this much
// earlier than those made while failures are held.
constexpr long stackForTidyingUp = 200'000; // when calls have gone too deep
constexpr unsigned stepsBetweenQuestions = 4096;

// Most calls have few arguments: these need no memory.
class EvaluatedArguments
{
public:
    void add(Value value)
    {
        if (m_count < m_few.size())
            m_few[m_count++] = std::move(value);
        else {
            // The fifth argument copies the first four over, and from then on m_many holds all of
            // them. That it isn't empty tells the conversion below which store counts.
            if (m_many.empty())
                m_many.assign(m_few.begin(), m_few.end());
            m_many.push_back(std::move(value));
        }
    }
    // The span points into this object, so it is good only while the object lives and nothing more
    // is added.
    operator Arguments() const
    {
        return m_many.empty() ? Arguments(m_few.data(), m_count) : Arguments(m_many);
    }

private:
    std::array<Value, 4> m_few;
    std::vector<Value> m_many;
    std::size_t m_count = 0;
};

// Who calls comes back to where he was.
class Deeper
{
public:
    explicit Deeper(CallStack& stack) : m_stack(stack), m_before(stack) {}
    ~Deeper() { m_stack = m_before; }
    Deeper(const Deeper&) = delete;
    Deeper& operator=(const Deeper&) = delete;

private:
    CallStack& m_stack;
    const CallStack m_before;
};

// The values that symbols had before a function took them come back when it returns.
class Bindings
{
public:
    explicit Bindings(const DefinedFunction& function) : m_function(function)
    {
        m_before.reserve(function.parameters.size() + function.locals.size());
    }
    ~Bindings()
    {
        // Backwards, for a name may be listed twice. With x at 1, calling a function of (x / x)
        // with 5 keeps 1 and then 5; undone in this order, x ends at 1 again.
        for (std::size_t i = m_before.size(); i-- > 0;)
            symbolAt(i)->value = std::move(m_before[i]);
    }
    void bind(Value value)
    {
        // The number of values kept so far is also the index of the next symbol: parameters first,
        // then locals. With two parameters, index 3 is the second local.
        Symbol& symbol = *symbolAt(m_before.size());
        m_before.push_back(std::exchange(symbol.value, std::move(value)));
    }

private:
    Symbol* symbolAt(std::size_t i) const
    {
        const std::size_t parameters = m_function.parameters.size();
        return i < parameters ? m_function.parameters[i] : m_function.locals[i - parameters];
    }
    const DefinedFunction& m_function;
    std::vector<Value> m_before;
};
} // namespace

Interpreter::Interpreter() : m_t(symbol(L"T"))
{
    // T evaluates to itself, and as a constant it is refused by setq and as a parameter. PI below
    // is an ordinary variable that programs may set.
    m_t->value = Value(m_t);
    m_t->isConstant = true;
    symbol(L"PI")->value = Value(std::numbers::pi);
    for (const Form& form : forms())
        symbol(form.name)->value = Value(Kind::Function, new FormFunction(form));
    for (const auto table : {numberFunctions(), listFunctions(), textFunctions(), fileFunctions()})
        add(table);
}

// Functions and symbols may hold each other.
Interpreter::~Interpreter()
{
    for (auto& [name, symbol] : m_symbols)
        symbol->value = {};
}

// Each function keeps a reference to its row, so the table must outlive it. A row replaces
// whatever its name stood for before.
void Interpreter::add(std::span<const BuiltIn> functions)
{
    for (const BuiltIn& row : functions)
        symbol(row.name)->value = Value(Kind::Function, new BuiltInFunction(row));
}

// "wall" and "Wall" give the same symbol, made with the value nil when first asked for. It stays
// at its address while the table grows, which matters because functions keep pointers to symbols
// and symbols are compared by address.
Symbol* Interpreter::symbol(const ZrString& name)
{
    ZrString known = name;
    known.makeUpper();
    std::unique_ptr<Symbol>& place = m_symbols[known.c_str()];
    if (!place)
        place = std::make_unique<Symbol>(Symbol{known, {}, false});
    return place.get();
}

// --- Failures ---

Value Interpreter::fail(const ZrString& reason)
{
    // Replaces the whole record, with the marks of an earlier failure; so stop sets its own marks
    // after this call.
    m_failure = {reason};
    return Value::failure();
}

ZrString Interpreter::text(unsigned message)
{
    static const ZrRxResourceInstance texts(L"zorvres.dll");
    return ZrString(texts, message);
}

Value Interpreter::failOfKind(unsigned expected, const Value& found)
{
    constexpr std::size_t mostShown = 60;
    ZrString shown = toText(found);
    if (shown.size() > mostShown)
        shown = shown.substr(0, mostShown) + L"...";
    return fail(Message::IsNotOfKind, shown, text(expected));
}

// Who calls a variable "list" seldom thinks of the function.
Value Interpreter::failOfNoFunction(const Symbol& name)
{
    // Looks through all running calls, since a caller's variable hides the function as well. In
    // (defun wall (list) (list 1 2)) the inner list is found among the parameters of WALL.
    for (const CallFrame* frame = m_stack.top; frame; frame = frame->caller)
        for (const auto* const names : {&frame->function->parameters, &frame->function->locals})
            if (std::ranges::find(*names, &name) != names->end())
                return fail(Message::VariableHidesFunction, name.name);
    return name.value.isNil() ? fail(Message::NoSuchFunction, name.name)
                              : failOfKind(Message::AFunction, name.value);
}

Value Interpreter::stop()
{
    fail(Message::ProgramStopped);
    // Counts as placed already, so neither a function's name nor a line is put in front of the
    // reason.
    m_failure.isStop = m_failure.isPlaced = true;
    return Value::failure();
}

Failure Interpreter::takeFailure()
{
    return std::exchange(m_failure, {});
}

// Which function has refused its arguments; many reasons begin with its name.
Value Interpreter::failedIn(const wchar_t* function)
{
    // A failure from an inner call is placed by now and keeps its own name: in (if (repeat "x") 1)
    // the reason names REPEAT, not IF.
    Failure& failure = m_failure;
    if (!failure.isPlaced && !failure.reason.empty() && !failure.reason.starts_with(function))
        failure.reason = ZrString(function) + L": " + failure.reason;
    return leaveFailed();
}

// "hut.lsp, line 12, in WALL, called by C:HUT: " as far as it is known
ZrString Interpreter::placeOfFailure() const
{
    // inner becomes the innermost function with a name of its own; command is overwritten on the
    // way out and ends as the outermost one. Where both are the same function, "called by" is left
    // out.
    const ZrString *inner = nullptr, *command = nullptr;
    for (const CallFrame* frame = m_stack.top; frame; frame = frame->caller) {
        const ZrString& name = frame->function->name;
        if (!inner && name != DefinedFunction::nameless)
            inner = &name;
        if (name.starts_with(L"C:"))
            command = &name;
    }
    ZrString function = inner ? *inner : ZrString();
    if (command && command != inner)
        function = ZrString::format(text(Message::CalledBy), function, *command);
    const auto next = std::ranges::upper_bound(m_files, m_stack.place, {}, &File::firstPlace);
    if (next == m_files.begin())
        return function.empty() ? function : ZrString::format(text(Message::InFunction), function);
    const File& file = *std::prev(next);
    const int line = static_cast<int>(m_stack.place - file.firstPlace) + 1;
    return function.empty() ? ZrString::format(text(Message::InFile), file.name, line)
                            : ZrString::format(text(Message::InFileAndFunction), file.name, line, function);
}

// The innermost call knows the place, and its program may tidy up while its variables have their values.
Value Interpreter::leaveFailed()
{
    if (!std::exchange(m_failure.isPlaced, true) && !m_failure.reason.empty())
        m_failure.reason = placeOfFailure() + m_failure.reason;
    if (!m_failure.isTold && m_holds == 0 && onFailure) {
        // What onFailure runs may fail in its turn and overwrite m_failure, so a copy is handed
        // over and put back. Marked as told, it isn't reported again by the calls further out.
        const HoldFailures alone(*this);
        Failure failure = m_failure;
        onFailure(failure);
        failure.isTold = true;
        m_failure = failure;
    }
    return Value::failure();
}

bool Interpreter::isTooDeep() const
{
    // The address of a local variable shows how far the stack has come; the absolute distance
    // serves whichever way it grows.
    const char here = 0;
    const long deepest = m_holds ? m_stackSize : m_stackSize - stackForTidyingUp;
    return std::labs(m_stack.bottom - &here) > deepest;
}

bool Interpreter::isInterrupted()
{
    return ++m_steps % stepsBetweenQuestions == 0 && isStopped && isStopped();
}

// --- Evaluation ---

Value Interpreter::evaluate(const Value& form)
{
    if (form.kind() == Kind::Symbol)
        return form.symbol()->value;
    return form.isPair() ? callPair(form) : form;
}

// Gives the value of the last form, nil if there are none, and stops at the first failure. The
// result before is dropped first, as it may be the very list that the next form wants to extend.
Value Interpreter::evaluateAll(const Value& forms)
{
    if (isInterrupted()) // every loop and every function comes by here
        return stop();
    Value value;
    for (const Value& form : Items(forms)) {
        value = {}; // see setq
        value = evaluate(form);
        if (value.isFailure())
            break;
    }
    return value;
}

Value Interpreter::callPair(const Value& form)
{
    const char here = 0;
    // Taken before the bottom is set, so the outermost call leaves it null again and the next run
    // measures from its own start.
    const Deeper scope(m_stack);
    if (!m_stack.bottom)
        m_stack.bottom = &here;
    // Lists without a place of their own leave the last known one in force.
    if (form.place())
        m_stack.place = form.place();
    const Value value = isTooDeep() ? fail(Message::NestedTooDeep) : callFunction(form);
    return value.isFailure() ? leaveFailed() : value;
}

Value Interpreter::callFunction(const Value& form)
{
    // This copy holds the function while it runs, even if the program gives its name another value
    // meanwhile.
    Value function = evaluate(form.first());
    if (function.isFailure())
        return function;
    if (function.isNil() && form.first().kind() == Kind::Symbol && findFunction)
        function = findFunction(*form.first().symbol());
    const Value name = function.isPair() ? function.first() : Value();
    if (name.kind() == Kind::Symbol && name.symbol()->name == L"LAMBDA") // a quoted one that has got a name
        function = evaluate(function);
    if (function.isFailure())
        return function;
    if (function.kind() != Kind::Function)
        return form.first().kind() == Kind::Symbol ? failOfNoFunction(*form.first().symbol())
                                                   : failOfKind(Message::AFunction, function);
    if (const auto* const own = functionAs<FormFunction>(function)) {
        const Value value = own->row.run(*this, form.rest());
        return value.isFailure() ? failedIn(own->row.name) : value;
    }
    EvaluatedArguments arguments;
    for (const Value& argument : Items(form.rest())) {
        Value value = evaluate(argument);
        if (value.isFailure())
            return value;
        arguments.add(std::move(value));
    }
    return call(function, arguments);
}

// Takes arguments that are evaluated already, and a function, a name or a lambda list. Forms are
// refused at the end, since they need their arguments unevaluated.
Value Interpreter::call(const Value& function, Arguments arguments)
{
    if (function.kind() == Kind::Symbol) {
        constexpr int longestChain = 100; // of names that stand for names; T stands for itself
        const Value* value = &function.symbol()->value;
        for (int i = 0; i < longestChain && value->kind() == Kind::Symbol; ++i)
            value = &value->symbol()->value;
        if (value->isNil()) {
            // The host is asked for the name that was called, not for the last one in the chain.
            const Value brought = findFunction ? findFunction(*function.symbol()) : Value();
            return brought.isNil() ? failOfNoFunction(*function.symbol()) : call(brought, arguments);
        }
        return value->kind() == Kind::Symbol ? failOfKind(Message::AFunction, function)
                                             : call(*value, arguments);
    }
    if (function.isPair()) // '(lambda (x) ...)
        if (const Value made = evaluate(function); made.kind() == Kind::Function || made.isFailure())
            return made.isFailure() ? made : call(made, arguments);
    if (function.kind() != Kind::Function)
        return failOfKind(Message::AFunction, function);
    if (const auto* const defined = functionAs<DefinedFunction>(function))
        return callDefined(*defined, arguments);
    if (const auto* const others = functionAs<HostFunction>(function))
        return others->run(*this, arguments);
    const auto* const builtIn = functionAs<BuiltInFunction>(function);
    if (!builtIn)
        return failOfKind(Message::AFunction, function);
    const BuiltIn& row = builtIn->row;
    const int count = static_cast<int>(arguments.size());
    if (count < row.least || count > row.most)
        return fail(count < row.least ? Message::NeedsMore : Message::TakesFewer, row.name);
    const Value value = row.run(*this, arguments);
    return value.isFailure() ? failedIn(row.name) : value;
}

Value Interpreter::callWithList(const Value& function, const Value& list)
{
    EvaluatedArguments arguments;
    for (const Value& each : Items(list))
        arguments.add(each);
    return call(function, arguments);
}

Value Interpreter::callDefined(const DefinedFunction& function, Arguments arguments)
{
    // Bindings goes by position: with an argument too few, the nil meant for the first local would
    // land in a parameter.
    if (arguments.size() != function.parameters.size())
        return fail(Message::TakesOtherCount, function.name, static_cast<int>(function.parameters.size()),
                    static_cast<int>(arguments.size()));
    const Value kept(Kind::Function, const_cast<DefinedFunction*>(&function)); // it may define itself anew
    // The frame lies on this function's own stack. scope is declared after it and so ends first,
    // taking the pointer out of m_stack before the frame is gone.
    const CallFrame frame{&function, m_stack.top};
    const Deeper scope(m_stack);
    m_stack.top = &frame;
    Bindings bindings(function);
    for (const Value& argument : arguments)
        bindings.bind(argument);
    for (std::size_t i = 0; i < function.locals.size(); ++i)
        bindings.bind({});
    const Value value = evaluateAll(function.body);
    // bindings still stands here, so onFailure finds the variables as they were when the body
    // failed.
    return value.isFailure() ? leaveFailed() : value;
}
} // namespace zr::lisp
