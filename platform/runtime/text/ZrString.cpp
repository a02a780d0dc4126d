/*
 * Holds text in a counted block that several strings can share; an empty string may have none.
 * Changes in place go through writable, which makes sure that the block is large enough and used
 * by this string alone, and then setLength where the length changes. Larger rebuildings fill a new
 * string and take it over. Searches run on views, and small freed blocks wait in a list of their
 * thread for the next allocate.
 */
#include "runtime/ZrString.h"

#include "runtime/fold.h"
#include "runtime/ZrArray.h"

#include <algorithm>
#include <cstddef>
#include <cstdlib>
#include <cwchar>
#include <new>
#include <string_view>
#include <utility>

#include <unicode/uchar.h>

namespace
{

std::wstring_view view(const wchar_t* text)
{
    return text ? std::wstring_view(text) : std::wstring_view();
}
// Goes by size() and so keeps nulls inside the text, where the view of a pointer ends at the
// first.
std::wstring_view view(const ZrString& text)
{
    return {text.c_str(), text.size()};
}

// Blocks of memory grow in the steps of the heap, whose own note in front of each takes half a one.
constexpr std::size_t step = 16, charactersInStep = step / sizeof(wchar_t);

// With wchar_t of 4 bytes a step holds 4 characters. Capacity 16 needs (16 + 5) / 4 = 5 steps,
// which hold 5 * 4 - 2 = 18 and take 88 bytes: 76 for 18 characters and the null, 12 for the rest
// of Shared. capacityOf and stepsFor must fit each other, because free gets the steps back from
// the capacity: 18 gives 5 again.
constexpr std::size_t stepsFor(std::size_t capacity)
{
    return (capacity + 1 + charactersInStep) / charactersInStep;
}
constexpr std::size_t capacityOf(std::size_t steps)
{
    return steps * charactersInStep - 2;
}
constexpr std::size_t bytesOf(std::size_t steps)
{
    return steps * step + step / 2;
}

// Most texts are short and soon gone: each prompt and answer makes dozens. So a thread keeps some blocks for
// the next ones. Whoever looks for misused memory wants them back in the heap.
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
void* takeSpare(std::size_t)
{
    return nullptr;
}
bool keepSpare(void*, std::size_t)
{
    return false;
}
#else
struct Spare {
    Spare* next;
};
constexpr std::size_t mostSteps = 24;
constexpr int mostSpares = 32;
struct Spares {
    Spare* first[mostSteps];
    int left[mostSteps]; // room for so many more
};
[[gnu::tls_model("initial-exec")]] constinit thread_local Spares spares{};

struct EndOfThread {
    EndOfThread() { std::ranges::fill(spares.left, mostSpares); }
    ~EndOfThread()
    {
        // Strings destroyed after this find no room and go to the heap, as nobody would empty the
        // lists again.
        std::ranges::fill(spares.left, -1);
        for (Spare*& first : spares.first)
            while (first)
                std::free(std::exchange(first, first->next));
    }
};

void* takeSpare(std::size_t steps)
{
    Spare* const found = steps < mostSteps ? spares.first[steps] : nullptr;
    if (found) {
        spares.first[steps] = found->next;
        ++spares.left[steps];
    }
    return found;
}

bool keepSpare(void* block, std::size_t steps)
{
    if (steps >= mostSteps)
        return false;
    // left is 0 before the first block is kept and when the list is full, and -1 after the
    // thread's end. Building end sets it to 32 only once, so the second test tells the first case
    // from the others.
    if (spares.left[steps] <= 0) {
        thread_local const EndOfThread end; // gives room the first time
        if (spares.left[steps] <= 0)
            return false;
    }
    --spares.left[steps];
    spares.first[steps] = new (block) Spare{spares.first[steps]};
    return true;
}
#endif

} // namespace

ZrString::ZrString(const wchar_t* text) : ZrString(text, text ? std::wcslen(text) : 0) {}

ZrString::ZrString(const wchar_t* text, size_type length)
{
    if (length == 0)
        return;
    m_shared = allocate(length);
    std::copy_n(text, length, m_shared->text);
    setLength(length);
}

ZrString::ZrString(size_type count, wchar_t character)
{
    append(count, character);
}

ZrString::Shared* ZrString::allocate(size_type capacity)
{
    const std::size_t steps = stepsFor(capacity);
    auto* shared = static_cast<Shared*>(takeSpare(steps));
    if (!shared)
        shared = static_cast<Shared*>(zr::reallocateBytes(nullptr, bytesOf(steps)));
    shared->uses = 1;
    shared->length = 0;
    shared->capacity = static_cast<unsigned>(capacityOf(steps));
    shared->text[0] = L'\0';
    return shared;
}

void ZrString::free(Shared* shared) noexcept
{
    if (!keepSpare(shared, stepsFor(shared->capacity)))
        std::free(shared);
}

// Gives a block with room for capacity characters that only this string uses, with the old text
// and length in it; callers set the new length afterwards. Pointers from c_str() may no longer
// hold after this.
wchar_t* ZrString::writable(size_type capacity)
{
    if (m_shared && m_shared->capacity >= capacity && __atomic_load_n(&m_shared->uses, __ATOMIC_ACQUIRE) == 1)
        return m_shared->text;
    const size_type length = size();
    // A text that grows once will grow again, often by single characters.
    constexpr size_type least = 16;
    // A first block, or a copy made only because of sharing, gets no reserve. Growing from length
    // 10 to 19 asks for max(19, 10 + 5 + 16) = 31, which rounds up to 34.
    const size_type grown =
        m_shared && capacity > length ? std::max(capacity, length + length / 2 + least) : capacity;
    Shared* own = allocate(std::max(grown, length));
    std::copy_n(c_str(), length + 1, own->text);
    own->length = static_cast<unsigned>(length);
    // Only now, since this may free the block that was just copied.
    release();
    m_shared = own;
    return own->text;
}

void ZrString::setLength(size_type length)
{
    m_shared->length = static_cast<unsigned>(length);
    m_shared->text[length] = L'\0';
}

void ZrString::reserve(size_type length)
{
    if (length > 0)
        writable(length);
}

// Like the searches below, answers a position in the whole text or npos, and treats null as an
// empty text.
ZrString::size_type ZrString::find(const wchar_t* text, size_type from) const
{
    return view(*this).find(view(text), from);
}

ZrString::size_type ZrString::find(wchar_t character, size_type from) const
{
    return view(*this).find(character, from);
}

ZrString::size_type ZrString::rfind(const wchar_t* text, size_type from) const
{
    return view(*this).rfind(view(text), from);
}

ZrString::size_type ZrString::rfind(wchar_t character, size_type from) const
{
    return view(*this).rfind(character, from);
}

ZrString::size_type ZrString::find_first_of(const wchar_t* characters, size_type from) const
{
    return view(*this).find_first_of(view(characters), from);
}

ZrString::size_type ZrString::find_last_of(const wchar_t* characters, size_type from) const
{
    return view(*this).find_last_of(view(characters), from);
}

ZrString::size_type ZrString::find_first_not_of(const wchar_t* characters, size_type from) const
{
    return view(*this).find_first_not_of(view(characters), from);
}

bool ZrString::starts_with(const wchar_t* text) const
{
    return view(*this).starts_with(view(text));
}

bool ZrString::ends_with(const wchar_t* text) const
{
    return view(*this).ends_with(view(text));
}

ZrString ZrString::substr(size_type from, size_type count) const
{
    // A start behind the end gives an empty text, where std::wstring would throw.
    if (from >= size())
        return {};
    if (from == 0 && count >= size())
        return *this;
    return ZrString(c_str() + from, std::min(count, size() - from));
}

// position carries the state from call to call, starting at 0. For a,,b with a comma it becomes 1
// after a, 4 after b, and -1 with an empty answer at the end; separators in a row yield no empty
// pieces.
ZrString ZrString::tokenize(const wchar_t* separators, int& position) const
{
    const size_type start =
        position < 0 ? npos : find_first_not_of(separators, static_cast<size_type>(position));
    if (start == npos) {
        position = -1;
        return {};
    }
    const size_type end = std::min(find_first_of(separators, start), size());
    position = static_cast<int>(end);
    return substr(start, end - start);
}

ZrString& ZrString::append(const wchar_t* text)
{
    return append(text, view(text).size());
}

ZrString& ZrString::append(const wchar_t* text, size_type length)
{
    if (length == 0)
        return *this;
    if (m_shared && text >= m_shared->text && text <= m_shared->text + size())
        return append(ZrString(text, length)); // a piece of this one, which moves now
    const size_type old = size();
    std::copy_n(text, length, writable(old + length) + old);
    setLength(old + length);
    return *this;
}

ZrString& ZrString::append(size_type count, wchar_t character)
{
    if (count == 0)
        return *this;
    const size_type old = size();
    std::fill_n(writable(old + count) + old, count, character);
    setLength(old + count);
    return *this;
}

// Position and count are cut to the text, so a position behind the end appends. text may lie in
// this string, which stays unchanged until the last line.
ZrString& ZrString::replace(size_type position, size_type count, const wchar_t* text)
{
    position = std::min(position, size());
    count = std::min(count, size() - position);
    ZrString changed;
    changed.reserve(size() - count + view(text).size());
    changed.append(c_str(), position)
        .append(text)
        .append(c_str() + position + count, size() - position - count);
    return *this = static_cast<ZrString&&>(changed);
}

ZrString& ZrString::replaceAll(const wchar_t* old, const wchar_t* with)
{
    const size_type length = view(old).size();
    size_type found = length ? find(old) : npos;
    if (found == npos)
        return *this;
    ZrString changed;
    size_type from = 0;
    for (; found != npos; found = find(old, from)) {
        changed.append(c_str() + from, found - from).append(with);
        // Goes on behind the match and never looks into what was put in: aaa with aa to b gives
        // ba.
        from = found + length;
    }
    changed.append(c_str() + from, size() - from);
    return *this = static_cast<ZrString&&>(changed);
}

void ZrString::setAt(size_type position, wchar_t character)
{
    if (position < size())
        writable(size())[position] = character;
}

static wchar_t upperOf(wchar_t character)
{
    if (static_cast<unsigned>(character) < 0x80)
        return character >= L'a' && character <= L'z' ? character - (L'a' - L'A') : character;
    // One character for one: ß has no single capital here and stays.
    return static_cast<wchar_t>(u_toupper(static_cast<UChar32>(character)));
}

ZrString& ZrString::makeUpper()
{
    // Writes only where something changes, so a text already in capitals keeps sharing its block.
    for (size_type i = 0; i < size(); ++i)
        if (const wchar_t upper = upperOf((*this)[i]); upper != (*this)[i])
            setAt(i, upper);
    return *this;
}

ZrString& ZrString::makeLower()
{
    for (size_type i = 0; i < size(); ++i)
        if (const auto lower = static_cast<wchar_t>(u_tolower(static_cast<UChar32>((*this)[i])));
            lower != (*this)[i])
            setAt(i, lower);
    return *this;
}

ZrString& ZrString::trimLeft(const wchar_t* characters)
{
    const size_type start = find_first_not_of(characters);
    if (start != 0)
        *this = substr(start);
    return *this;
}

ZrString& ZrString::trimRight(const wchar_t* characters)
{
    // If nothing remains, last is npos, and last + 1 wraps to 0, which gives the empty text.
    const size_type last = view(*this).find_last_not_of(view(characters));
    if (last + 1 != size())
        *this = substr(0, last + 1);
    return *this;
}

// other ends at its first null; compareWhole goes by both sizes.
int ZrString::compare(const wchar_t* other) const
{
    return view(*this).compare(view(other));
}

int ZrString::compareWhole(const ZrString& other) const
{
    // The same block, or none on both sides, means equal texts.
    if (m_shared == other.m_shared)
        return 0;
    if (front() != other.front()) // as most that are sorted
        return front() < other.front() ? -1 : 1;
    return view(*this).compare(view(other));
}

int ZrString::compareNoCase(const wchar_t* other) const
{
    return zr::compareFolded(c_str(), other);
}
