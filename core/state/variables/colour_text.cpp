/*
 * Turns what users and programs type for a colour into a colour, and colours back into texts,
 * either in global words or in those of the user's language. Reading splits the text at colons,
 * then tries a name or index, three values and a colour book in turn, and touches the caller's
 * colour only on success. One table of names serves both directions. The end of it matches
 * gradient names with numbers and answers for GFNAME, whose name the document keeps while users
 * see the number.
 */
#include "variables/colour_text.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "application/document_variables.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_numbers.h"
#include "database/ZrDbImpHatch.h"
#include "gi/colour.h"
#include "gi/colour_books.h"
#include "settings/path_preferences.h"
#include "variables/asymb.h"
#include "variables/change_of_document.h"
#include "variables/message_names.h"
#include "variables/system_variables.h"

namespace
{
// The order is that of the words in Message::ColourNames: readIndex() and colourInWords() pair the
// two by position, so a new entry needs its word at the same place.
constexpr struct {
    const wchar_t* name;
    short index;
} names[] = {{L"BYBLOCK", ZrCm::indexByBlock},
             {L"red", 1},
             {L"yellow", 2},
             {L"green", 3},
             {L"cyan", 4},
             {L"blue", 5},
             {L"magenta", 6},
             {L"white", 7},
             {L"BYLAYER", ZrCm::indexByLayer},
             {L"BYENTITY", ZrCm::indexNone}};

// Empty parts are kept, so "1,,2" gives three, and an empty text gives one empty part. The result
// thus has at least one element, on which scanColor() relies when it takes the last.
std::vector<ZrString> split(const ZrString& text, wchar_t separator)
{
    std::vector<ZrString> parts;
    for (std::size_t start = 0;;) {
        const std::size_t end = text.find(separator, start);
        parts.push_back(text.substr(start, end == ZrString::npos ? end : end - start).trim());
        if (end == ZrString::npos)
            return parts;
        start = end + 1;
    }
}

// Digits only, so signs, spaces and decimals are refused. At most three of them, which also keeps
// wcstol() from overflowing: "007" is 7, "0255" is nothing.
std::optional<int> wholeNumber(const ZrString& text, int greatest)
{
    const bool isNumber =
        !text.empty() && text.size() < 4 &&
        std::all_of(text.begin(), text.end(), [](wchar_t c) { return c >= L'0' && c <= L'9'; });
    const int number = isNumber ? static_cast<int>(std::wcstol(text.c_str(), nullptr, 10)) : -1;
    return isNumber && number <= greatest ? std::optional(number) : std::nullopt;
}

bool readIndex(const ZrString& text, ZrCmColor& colour)
{
    // Local words count as they are typed; the underscore is taken off for the global ones only,
    // so "_red" is understood in any language.
    const std::vector<ZrString> local = split(rcCoreMsg(Message::ColourNames), L' ');
    const ZrString global = text.substr(text.starts_with(L"_") ? 1 : 0); // as programs write all words
    // The message may have fewer words than the table has rows, hence the test of `i`.
    for (std::size_t i = 0; i < std::size(names); ++i) {
        if (global.equalsNoCase(names[i].name) || (i < local.size() && text.equalsNoCase(local[i]))) {
            colour = ZrCmColor::fromIndex(names[i].index);
            return true;
        }
    }
    const std::optional<int> index = wholeNumber(text, ZrCm::indexNone);
    if (index)
        colour = ZrCmColor::fromIndex(static_cast<short>(*index));
    return index.has_value();
}

bool readTriple(const ZrString& text, ZrCmColor& colour)
{
    const std::vector<ZrString> parts = split(text, L',');
    if (parts.size() != 3)
        return false;
    // All three are collected before the colour is set, so "0,128,256" fails at its last part and
    // leaves it alone.
    std::uint8_t values[3];
    for (std::size_t i = 0; i < 3; ++i) {
        const std::optional<int> part = wholeNumber(parts[i], 255);
        if (!part)
            return false;
        values[i] = static_cast<std::uint8_t>(*part);
    }
    colour = ZrCmEntityColor(values[0], values[1], values[2]);
    return true;
}

// Where the book isn't at hand, a colour that comes with its own values keeps the names.
bool readBook(const ZrString& text, ZrCmColor& colour)
{
    const std::vector<ZrString> parts = split(text, L'$');
    if (parts.size() != 2 || parts[0].empty() || parts[1].empty())
        return false;
    const std::vector<ColourBook> books = readColourBooks(GetPrefDynamicColorBookPath());
    const ColourBook* const book = findColourBook(books, parts[0]);
    // A colour found in the book replaces the values that were read before it. If it isn't found,
    // those values stay and only get the names; with no values there is nothing to show, and the
    // text is refused.
    if (const ZrCmColor* const known = book ? book->find(parts[1]) : nullptr)
        colour = *known;
    else if (colour.isNone())
        return false;
    else
        colour.setNames(parts[0], parts[1]);
    return true;
}

BagVars::ColourChooser chooser = nullptr;
} // namespace

bool BagVars::letsUsersChoose(ColourChooser choose)
{
    chooser = choose;
    return true;
}

// "RGB:0,128,255:book$colour", or one of its parts.
bool BagVars::scanColor(const wchar_t* text, ZrCmColor& colour)
{
    // The chooser works on the caller's colour itself. Until one is registered, the answer is
    // false.
    if (ZrString(text).equalsNoCase(L"ColorBook:"))
        return chooser && chooser(colour);
    const std::vector<ZrString> fields = split(text, L':');
    // "RGB:0,128,255:book$colour" gives three fields. "RGB" is no triple, the second field is, and
    // the last then goes to readBook(). A name or index must stand alone, so "red:x" isn't read as
    // red.
    ZrCmColor read = ZrCmColor::fromIndex(ZrCm::indexNone);
    bool isRead = fields.size() == 1 && readIndex(fields[0], read);
    for (std::size_t i = 0; i < fields.size() && !isRead; ++i)
        isRead = readTriple(fields[i], read);
    // With one field that is already read there is no book to look for. With several, a last field
    // that names no book leaves the earlier success as it is: "RGB:0,128,255" stays read.
    if (!isRead || fields.size() > 1)
        isRead |= readBook(fields.back(), read);
    if (isRead)
        colour = read;
    return isRead;
}

ZrString BagVars::printColor(const ZrCmColor& colour)
{
    // Names come first, since a colour from a book can have RGB values as well, and these alone
    // would lose the book. An index is written as a number: red gives "1". The table is left for
    // the likes of BYLAYER; what isn't there gives an empty text.
    if (colour.hasNames())
        return colour.dictionaryKey();
    if (colour.isByRGB())
        return ZrString::format(L"RGB:%d,%d,%d", colour.red(), colour.green(), colour.blue());
    if (colour.isByIndex())
        return ZrString::format(L"%d", colour.colorIndex());
    for (const auto& [name, index] : names)
        if (colour.colorIndex() == index)
            return name;
    return {};
}

ZrString BagVars::colourInWords(const ZrCmColor& colour)
{
    const std::vector<ZrString> words = split(rcCoreMsg(Message::ColourNames), L' ');
    if (colour.isByRGB())
        return colour.colorNameForDisplay();
    const short index = colour.colorIndex();
    const auto* const named =
        std::ranges::find(names, index, &std::remove_reference_t<decltype(*names)>::index);
    // When nothing is found, `named` is the end of the table and `place` its size. The test
    // catches this together with words that the message lacks, and the bare number is shown.
    const std::size_t place = static_cast<std::size_t>(named - names);
    if (place >= std::min(std::size(names), words.size()))
        return ZrString::format(L"%d", index);
    return colour.isByIndex() ? ZrString::format(L"%d (%s)", index, words[place]) : words[place];
}

bool zrediScanColor(const wchar_t* text, ZrCmColor& colour)
{
    return BagVars::scanColor(text, colour);
}

// Gradients

bool BagVars::GetGradientName(short number, ZrString& name)
{
    // Numbers start at 1, the array at 0: number 1 is its first name.
    if (number < 1 || number > std::ssize(zr::gradientNames))
        return false;
    name = zr::gradientNames[number - 1];
    return true;
}

short BagVars::GetGradientNumber(const wchar_t* name)
{
    const auto* const found = std::ranges::find_if(
        zr::gradientNames, [&](const wchar_t* each) { return std::wcscmp(each, name) == 0; });
    return found == std::end(zr::gradientNames) ? short{-1}
                                                : static_cast<short>(found - zr::gradientNames + 1);
}

// The document keeps the name.
namespace
{
bool b_gfname(bool set, const asymb& variable, SysvarValue& value)
{
    ZrDocGlobals* const globals = GetDocGlobals();
    if (!globals)
        return false;
    if (!set) {
        value.number = BagVars::GetGradientNumber(globals->GetGradientName());
        return true;
    }
    ZrString name;
    // The lock lasts until the function returns, so it covers SetGradientName(). A document that
    // can't be locked, or a number without a name, refuses the value before anything is changed.
    const ChangeOfDocument change(variable.name);
    return change.isLocked() && BagVars::GetGradientName(static_cast<short>(value.number), name) &&
           globals->SetGradientName(name, SetVariable::Undo | SetVariable::Notices) == Zorv::eOk;
}
} // namespace

[[maybe_unused]] static const bool areHandled = handleVariables({{L"GFNAME", b_gfname}});
