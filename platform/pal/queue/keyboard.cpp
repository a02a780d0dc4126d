#include "pal/keyboard.h"

#include "pal/messages.h"

#include <algorithm>
#include <iterator>

namespace zr::Keyboard
{
namespace
{
struct Row {
    int scanCode;
    int key;
    wchar_t plain;
    wchar_t shifted;
};

constexpr Row rows[] = {
#define ZR_KEY(scanCode, key, plain, shifted) {scanCode, key, plain, shifted},
#include "pal/queue/keys.inc"
#undef ZR_KEY
};

// Keys that no row names still need a code that isn't 0: readers take 0 for text of a program.
constexpr int UnknownScanCode = 0x7F;

template <class Test> const Row* find(Test test)
{
    const auto row = std::find_if(std::begin(rows), std::end(rows), test);
    return row == std::end(rows) ? nullptr : row;
}
} // namespace

int keyFor(wchar_t character)
{
    if (character == L'\n')
        character = L'\r';
    const Row* row =
        character
            ? find([=](const Row& each) { return each.plain == character || each.shifted == character; })
            : nullptr;
    return row ? row->key : 0;
}

wchar_t characterOf(int key, bool shift, bool control)
{
    if (control && key >= 'A' && key <= 'Z')
        return key - 'A' + 1;
    const Row* row = find([=](const Row& each) { return each.key == key; });
    if (!row)
        return 0;
    return shift ? row->shifted : row->plain;
}

int scanCodeOf(int key)
{
    const Row* row = find([=](const Row& each) { return each.key == key; });
    return row ? row->scanCode : UnknownScanCode;
}

} // namespace zr::Keyboard
