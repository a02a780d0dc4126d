#include "pal/keyboard.h"

#include "pal/messages.h"

#include <algorithm>
#include <array>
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

// Of each key: every message of a key asks for one.
constexpr auto rowOfKey = [] {
    std::array<const Row*, 256> found{};
    for (const Row& row : rows)
        if (!found[row.key])
            found[row.key] = &row;
    return found;
}();

const Row* rowOf(int key)
{
    return key >= 0 && key < static_cast<int>(rowOfKey.size()) ? rowOfKey[key] : nullptr;
}
} // namespace

int keyFor(wchar_t character)
{
    if (character == L'\n')
        character = L'\r';
    const auto row = std::find_if(std::begin(rows), std::end(rows), [=](const Row& each) {
        return each.plain == character || each.shifted == character;
    });
    return character && row != std::end(rows) ? row->key : 0;
}

wchar_t characterOf(int key, bool shift, bool control)
{
    if (control && key >= 'A' && key <= 'Z')
        return key - 'A' + 1;
    const Row* const row = rowOf(key);
    if (!row)
        return 0;
    return shift ? row->shifted : row->plain;
}

int scanCodeOf(int key)
{
    const Row* const row = rowOf(key);
    return row ? row->scanCode : UnknownScanCode;
}

} // namespace zr::Keyboard
