/*
 * Holds the shared contents of list values, compares them, builds and extends lists and writes
 * them as text. Contents count their holders; when the last one goes, Value::destroy takes them
 * apart in a loop, and cells of pairs return to a store from which the next lists are made.
 * ListBuilder and Value::grow are what change cells after they are made, the latter only while
 * nobody else can see the list. The store, the queue of destroy and the memory of the last grown
 * list are shared without locks, so values belong to one thread at a time.
 */
#include "lisp/value.h"

#include <charconv>
#include <cmath>

#include "lisp/function.h"
#include "runtime/utf8.h"

namespace zr::lisp
{
namespace
{
// Comparing and writing call themselves once for each level of nesting, so this bounds the stack
// they need. The length of a list doesn't count.
constexpr int deepest = 5000; // lists in lists that are compared and written

struct Text : Counted {
    explicit Text(const ZrString& content) : text(content) {}
    ZrString text;
};

// first() and rest() return references to it for whatever isn't a pair, so a walk beyond the end
// of a list stays at nil.
const Value nil;
} // namespace

// Programs that collect make a copy of their list with each item, so cells are kept for the next list.
class CellStore
{
public:
    void* take(std::size_t size)
    {
        // The size matters only when the store is empty: kept cells are all as big as a Pair,
        // since nothing else comes from here.
        if (!m_first)
            return ::operator new(size);
        --m_count;
        return std::exchange(m_first, m_first->next);
    }
    void give(void* cell)
    {
        constexpr int most = 1 << 20; // some 50 MB
        if (m_count == most)
            return ::operator delete(cell);
        ++m_count;
        // The link to the next free cell is written into the dead cell itself, so the store needs
        // no memory of its own. The cell given last is taken first.
        m_first = new (cell) Free{m_first};
    }

private:
    struct Free {
        Free* next;
    };
    Free* m_first = nullptr;
    int m_count = 0;
};
static CellStore cells;

// Final, because a derived type would ask the store for a different size than its cells have.
struct Pair final : Counted {
    Pair(const Value& first, const Value& rest) : first(first), rest(rest) {}
    static void* operator new(std::size_t size) { return cells.take(size); }
    static void operator delete(void* cell) { cells.give(cell); }
    Value first, rest;
};

// The list that grew last: its end needn't be looked for again.
static struct {
    const Counted* list = nullptr;
    Value* end = nullptr; // where something was put last
} grown;

// The new object starts with 0 uses; the constructor that this one hands it to holds it and makes
// that 1.
Value::Value(const ZrString& text) : Value(Kind::Text, new Text(text)) {}
Value::Value(const Value& first, const Value& rest) : Value(Kind::Pair, new Pair(first, rest)) {}

// One after the other: long and deep lists would need a deep stack.
void Value::destroy()
{
    // Deleting an object can end further values, which call destroy again. Such inner calls only
    // put their object here and return, and the outermost call works through them, so the stack
    // stays flat.
    static std::vector<std::pair<Kind, Counted*>> waiting;
    static bool isDestroying = false;
    waiting.emplace_back(m_kind, m_content.object);
    if (std::exchange(isDestroying, true))
        return;
    while (!waiting.empty()) {
        // A copy, not a reference: the entry is removed at once, and the deletion below may add
        // others and move the whole vector.
        const auto [kind, object] = waiting.back();
        waiting.pop_back();
        kind == Kind::Pair ? destroyCells(static_cast<Pair*>(object)) : delete object;
    }
    isDestroying = false;
}

// All that nobody else holds.
void Value::destroyCells(Pair* cell)
{
    while (cell) {
        // Taken out first, so that deleting the cell doesn't destroy the rest of the list from
        // inside.
        Value rest = std::move(cell->rest);
        // The store may hand out the same address for the next list, which would then be mistaken
        // for this one and grow at a dead end.
        if (cell == grown.list)
            grown = {};
        delete cell;
        // A rest that others hold, or that is no pair, is left to the destructor of `rest`, which
        // gives up just this one use.
        const bool isLast = !rest.isPair() || rest.m_content.object->uses > 1;
        cell = isLast ? nullptr : static_cast<Pair*>(rest.m_content.object);
        if (!isLast)
            rest.m_kind = Kind::Nil; // it is this cell now
    }
}

const ZrString& Value::text() const
{
    return static_cast<const Text*>(m_content.object)->text;
}

const Value& Value::first() const
{
    return isPair() ? static_cast<const Pair*>(m_content.object)->first : nil;
}

const Value& Value::rest() const
{
    return isPair() ? static_cast<const Pair*>(m_content.object)->rest : nil;
}

std::uint32_t Value::place() const
{
    return isPair() ? static_cast<const Pair*>(m_content.object)->place : 0;
}

// Numbers compare across kinds, so 1 and 1.0 are the same, and texts by content. Pairs and
// functions must be the same object: two lists made separately with equal items differ here, but
// not in isEqual.
bool Value::isSame(const Value& other) const
{
    if (isNumber() && other.isNumber())
        return number() == other.number();
    if (m_kind != other.m_kind)
        return false;
    switch (m_kind) {
    case Kind::Nil:
    case Kind::Failure: return true;
    case Kind::Symbol: return symbol() == other.symbol();
    case Kind::Text: return text() == other.text();
    case Kind::Foreign:
        return static_cast<const Foreign*>(object())->isEqual(*static_cast<const Foreign*>(other.object()));
    default: return object() == other.object();
    }
}

bool Value::isEqual(const Value& other, double tolerance, int depth) const
{
    const Value *a = this, *b = &other;
    // Walks along the list and calls itself only for the items, so long lists need no deep stack.
    // Once both sides reach the same cell, all that follows is shared and therefore equal.
    for (; a->isPair() && b->isPair(); a = &a->rest(), b = &b->rest())
        if (a->object() == b->object())
            return true;
        else if (depth > deepest || !a->first().isEqual(b->first(), tolerance, depth + 1))
            return false;
    if (a->isNumber() && b->isNumber())
        return std::abs(a->number() - b->number()) <= tolerance;
    // Here at least one side has no more pairs. Lists of different length end with nil against a
    // pair and are unequal.
    return a->isSame(*b);
}

bool Value::grow(const Value& rest)
{
    // With a second holder of the first cell, that holder would see its list change.
    if (!isPair() || m_content.object->uses > 1)
        return false;
    // Otherwise the walk starts at the end found last time. If somebody may have taken hold of a
    // later cell since then, that shortcut proves nothing and all cells are looked at again.
    if (grown.list != m_content.object || std::exchange(Counted::holdsAnyPart, false))
        grown = {m_content.object, &static_cast<Pair*>(m_content.object)->rest};
    Value* at = grown.end;
    for (; at->isPair(); at = &static_cast<Pair*>(at->m_content.object)->rest) {
        if (at->m_content.object->uses > 1) {
            grown = {};
            return false;
        }
        // From now on hold() reports when this cell gets another holder.
        at->m_content.object->isInGrownList = 1;
    }
    if (!at->isNil())
        return false;
    // Points to the place where the rest goes, not behind it. After (1 2) has grown by (3), the
    // next call starts there and passes just the cell of 3.
    grown.end = at;
    *at = rest;
    return true;
}

void ListBuilder::add(const Value& item)
{
    // m_end is the place for the next cell: at first m_first itself, then the rest of the last
    // cell. Adding thus takes the same time however long the list is.
    auto* const cell = new Pair(item, {});
    *m_end = Value(Kind::Pair, cell);
    m_end = &cell->rest;
}

void ListBuilder::end(const Value& rest)
{
    *m_end = rest;
}

Value ListBuilder::take(std::uint32_t place)
{
    // Only the first cell carries the place; an empty list has no cell and so none.
    if (m_first.isPair())
        static_cast<Pair*>(m_first.object())->place = place;
    return std::move(m_first);
}

// --- As texts ---

namespace
{
void write(const Value& value, bool quotesTexts, ZrString& out, int depth);

// As few digits as read back as the same number, with a point or an exponent, so that it stays a real one.
ZrString realText(double value)
{
    constexpr double least = 1e-5, most = 1e16; // outside people read powers of ten more easily
    const double size = std::abs(value);
    const bool isPlain = value == 0 || (size >= least && size < most);
    char digits[32];
    const auto written = std::to_chars(std::begin(digits), std::end(digits), value,
                                       isPlain ? std::chars_format::fixed : std::chars_format::scientific);
    // to_chars writes no closing zero, so the end comes from its result.
    ZrString text = fromUtf8({digits, written.ptr});
    // 3 is written as "3" and becomes "3.0", while 1e16 already has its exponent.
    if (std::isfinite(value) && text.find_first_of(L".e") == ZrString::npos)
        text += L".0";
    return text;
}

void writeQuoted(const ZrString& text, ZrString& out)
{
    out += L'"';
    for (const wchar_t each : text)
        switch (each) {
        case L'\n': out += L"\\n"; break;
        case L'\r': out += L"\\r"; break;
        case L'\t': out += L"\\t"; break;
        case L'"':
        case L'\\': out += L'\\'; [[fallthrough]];
        default: out += each;
        }
    out += L'"';
}

void writeList(const Value& list, bool quotesTexts, ZrString& out, int depth)
{
    if (depth > deepest) {
        out += L"(...)";
        return;
    }
    out += L'(';
    const Value* at = &list;
    for (; at->isPair(); at = &at->rest()) {
        if (at != &list)
            out += L' ';
        write(at->first(), quotesTexts, out, depth + 1);
    }
    // A list that doesn't end with nil shows its last rest behind a point, as in (1 2 . 3).
    if (!at->isNil()) {
        out += L" . ";
        write(*at, quotesTexts, out, depth + 1);
    }
    out += L')';
}

void write(const Value& value, bool quotesTexts, ZrString& out, int depth)
{
    switch (value.kind()) {
    case Kind::Nil:
    case Kind::Failure: out += L"nil"; break;
    case Kind::Integer: out += ZrString::format(L"%d", value.integer()); break;
    case Kind::Real: out += realText(value.number()); break;
    case Kind::Symbol: out += value.symbol()->name; break;
    case Kind::Text: quotesTexts ? writeQuoted(value.text(), out) : void(out += value.text()); break;
    case Kind::Pair: writeList(value, quotesTexts, out, depth); break;
    case Kind::Function:
        out += ZrString::format(L"<function %s>", static_cast<const Function*>(value.object())->name);
        break;
    case Kind::Foreign: out += static_cast<const Foreign*>(value.object())->description(); break;
    }
}
} // namespace

ZrString toText(const Value& value, bool quotesTexts)
{
    ZrString text;
    write(value, quotesTexts, text, 0);
    return text;
}
} // namespace zr::lisp
