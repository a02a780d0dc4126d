/*
 * Looks up code pages in a table compiled in from a list and converts text with them through
 * iconv. A conversion goes from an id to its row with pageOf, from there to a converter kept by
 * the thread, and then through convert, whose callback decides what becomes of input that doesn't
 * fit. The system page and ids without a row use UTF-8 for text and need no converter. The calls
 * with buffers wrap toCodePage and fromCodePage.
 */
#include "runtime/code_pages.h"

#include "runtime/QnCharFormatter.h"
#include "runtime/utf8.h"

#include <algorithm>
#include <cerrno>
#include <cstdint>
#include <cstring>
#include <iconv.h>
#include <map>

namespace
{

struct CodePage {
    int id;
    const wchar_t* name;
    const char* converter;
    int charSet, language;
};

constexpr CodePage pages[] = {
#define ZR_CODE_PAGE(id, name, converter, charSet, language) {id, name, converter, charSet, language},
#include "runtime/text/code_pages.inc"
#undef ZR_CODE_PAGE
};

// Kept out of the table: the conversions compare its address to choose the UTF-8 way.
constexpr CodePage systemPage = {CodePageId::System, L"UTF-8", "UTF-8", 0, 0x0409};

// Null for an id that is neither the system's nor in the table; callers choose their own fallback.
const CodePage* pageOf(int id)
{
    const auto* found =
        std::find_if(std::begin(pages), std::end(pages), [id](const auto& page) { return page.id == id; });
    return id == CodePageId::System ? &systemPage : found == std::end(pages) ? nullptr : found;
}

// Of several pages that write a language or a character set, the one of today's systems.
template <class Field> const CodePage* lastWith(Field CodePage::*field, int value)
{
    const CodePage* found = nullptr;
    // A later row replaces an earlier one, so the order of the table matters. For value 0 the
    // first match stays instead. Names without ANSI_ and page 43 don't count.
    for (const CodePage& page : pages)
        if (page.*field == value && std::wstring_view(page.name).starts_with(L"ANSI_") && page.id != 43)
            found = found && value == 0 ? found : &page;
    return found;
}

// Opening a converter loads a library: each thread keeps its own.
iconv_t converter(const char* to, const char* from)
{
    struct Converters {
        // Keyed by the pointers, not by the letters they point to, so the names must outlive the
        // thread's use of them; the constants of the table do.
        std::map<std::pair<const char*, const char*>, iconv_t> opened;
        // Runs as the thread ends; openings that failed left nothing to close.
        ~Converters()
        {
            for (const auto& [names, each] : opened)
                if (each != reinterpret_cast<iconv_t>(-1))
                    iconv_close(each);
        }
    };
    thread_local Converters converters;
    // A failed opening stays in the map as -1 and isn't tried again. One in use before is reset by
    // the call with nulls, since an earlier conversion may have stopped halfway and left its shift
    // state.
    const auto [place, isNew] = converters.opened.try_emplace({to, from});
    if (isNew)
        place->second = iconv_open(to, from);
    else if (place->second != reinterpret_cast<iconv_t>(-1))
        iconv(place->second, nullptr, nullptr, nullptr, nullptr);
    return place->second;
}

// The name iconv has for the platform's own wchar_t, so the memory of a wide text can be its input
// or output without change.
constexpr const char* wide = "WCHAR_T";

// Converts what it can; `unknown` gets the place of what it can't, and answers how far to go on.
template <class Unknown>
std::string convert(const char* to, const char* from, std::string_view bytes, const Unknown& unknown)
{
    std::string result;
    const iconv_t open = converter(to, from);
    if (open == reinterpret_cast<iconv_t>(-1))
        return result;
    auto* in = const_cast<char*>(bytes.data());
    std::size_t left = bytes.size();
    while (left > 0) {
        char buffer[1024];
        char* out = buffer;
        std::size_t room = sizeof buffer;
        // E2BIG only says that the buffer is full: what is in it gets appended, and the next round
        // goes on from where iconv left `in`.
        const bool isStuck =
            iconv(open, &in, &left, &out, &room) == static_cast<std::size_t>(-1) && errno != E2BIG;
        result.append(buffer, out);
        if (!isStuck)
            continue;
        // The callback may append a replacement to the result and returns the bytes to skip; 0
        // ends the conversion. The minimum keeps `left`, which is unsigned, from wrapping when
        // fewer bytes remain.
        const std::size_t skipped = std::min(unknown(std::string_view(in, left), result), left);
        if (skipped == 0)
            break;
        in += skipped;
        left -= skipped;
    }
    return result;
}

// The view points into the text and is valid only as long as that stays unchanged.
std::string_view asBytes(const ZrString& text)
{
    return {reinterpret_cast<const char*>(text.c_str()), text.size() * sizeof(wchar_t)};
}

// Needs at least sizeof(wchar_t) bytes. They are copied, because a view of bytes promises no
// alignment for a wchar_t.
wchar_t firstOf(std::string_view rest)
{
    wchar_t character = 0;
    std::copy_n(rest.data(), sizeof character, reinterpret_cast<char*>(&character));
    return character;
}

} // namespace

const wchar_t* CodePageIdUtilities::codePageNameFromId(int id)
{
    const CodePage* page = pageOf(id);
    return page ? page->name : L"";
}

// Searches the table alone, not systemPage, and leaves `id` untouched when nothing matches.
bool CodePageIdUtilities::getCodePageIdFromName(const wchar_t* name, int& id)
{
    for (const CodePage& page : pages) {
        if (ZrString(page.name).equalsNoCase(name)) {
            id = page.id;
            return true;
        }
    }
    return false;
}

int ZrCodePage::CodePageIdToCharSet(int id)
{
    const CodePage* page = pageOf(id);
    return page ? page->charSet : 0;
}

int ZrCodePage::CharSetToLanguage(int charSet)
{
    const CodePage* page = lastWith(&CodePage::charSet, charSet);
    return page ? page->language : systemPage.language;
}

int ZrCodePage::CharSetToLocale(int charSet)
{
    return CharSetToLanguage(charSet);
}

// A language without a matching page counts as Western, so LanguageToCharSet and
// LanguageFromUnicode get a page to work with as well.
int ZrCodePage::LanguageToCodePageId(int language)
{
    const CodePage* page = lastWith(&CodePage::language, language);
    return page ? page->id : CodePageId::Western;
}

int ZrCodePage::LanguageToCharSet(int language)
{
    return CodePageIdToCharSet(LanguageToCodePageId(language));
}

bool ZrCodePage::LanguageFromUnicode(wchar_t character, int language)
{
    return zr::fitsCodePage(ZrString(1, character), LanguageToCodePageId(language));
}

// Being listed isn't enough: the installed iconv must also be able to open the converter.
bool zr::knowsCodePage(int id)
{
    const CodePage* page = pageOf(id);
    return page && converter(wide, page->converter) != reinterpret_cast<iconv_t>(-1);
}

// Beyond 16 bits the letter becomes two escapes, a surrogate pair. For 0x1F600, 0xF600 >> 10 is
// 0x3D and the low ten bits are 0x200, which gives \U+D83D\U+DE00.
ZrString zr::escapedLetter(wchar_t letter)
{
    constexpr unsigned beyond = 0x10000, high = 0xD800, low = 0xDC00, bits = 10;
    const auto code = static_cast<unsigned>(letter);
    return code < beyond ? ZrString::format(L"\\U+%04X", code)
                         : ZrString::format(L"\\U+%04X\\U+%04X", high + ((code - beyond) >> bits),
                                            low + (code & 0x3FF));
}

std::string zr::toCodePage(const ZrString& text, int id, Unknown unknown)
{
    const CodePage* page = pageOf(id);
    if (!page || page == &systemPage)
        return toUtf8(text);
    return convert(page->converter, wide, asBytes(text),
                   [unknown](std::string_view rest, std::string& result) {
                       result += unknown == Unknown::Escape ? toUtf8(escapedLetter(firstOf(rest))) : "?";
                       // iconv stands at the start of a whole character here, so skipping one
                       // wchar_t moves to the next.
                       return sizeof(wchar_t);
                   });
}

// Converts only to see whether the callback is called; its 0 stops at the first character that
// doesn't fit. Where toCodePage would write UTF-8, everything fits.
bool zr::fitsCodePage(const ZrString& text, int id)
{
    const CodePage* page = pageOf(id);
    if (!page || page == &systemPage)
        return true;
    bool fits = true;
    convert(page->converter, wide, asBytes(text), [&fits](std::string_view, std::string&) {
        fits = false;
        return std::size_t(0);
    });
    return fits;
}

ZrString zr::fromCodePage(std::string_view bytes, int id)
{
    const CodePage* page = pageOf(id);
    if (!page || page == &systemPage)
        return fromUtf8(bytes);
    // The result holds the bytes of wide characters, so U+FFFD is appended as its bytes, too.
    // Skipping a single byte lets reading recover at the next one that makes sense.
    const std::string text = convert(wide, page->converter, bytes, [](std::string_view, std::string& result) {
        constexpr wchar_t unknown = 0xFFFD;
        result.append(reinterpret_cast<const char*>(&unknown), sizeof unknown);
        return std::size_t(1);
    });
    std::wstring characters(text.size() / sizeof(wchar_t), L'\0');
    std::copy(text.begin(), text.end(), reinterpret_cast<char*>(characters.data()));
    return characters;
}

// An empty buffer counts as UTF-8, and so does a negative count.
bool IsUtf8Buffer(const char* bytes, int count)
{
    std::string_view rest(bytes, static_cast<std::size_t>(std::max(count, 0)));
    while (!rest.empty()) {
        // Eight plain characters at once: files are long.
        std::uint64_t eight = 0;
        // The mask tests the top bit of each of the eight bytes; none set means ASCII. memcpy, as
        // the address may not be aligned.
        if (rest.size() >= 8 && (std::memcpy(&eight, rest.data(), 8), !(eight & 0x8080808080808080))) {
            rest.remove_prefix(8);
            continue;
        }
        wchar_t character = 0;
        const int length = zr::decodeUtf8(rest, character);
        // Must leave here: removing 0 bytes would loop for ever.
        if (length == 0)
            return false;
        rest.remove_prefix(static_cast<std::size_t>(length));
    }
    return true;
}

namespace
{

// What fits, as calls with buffers answer it.
template <class Character> int give(const Character* text, std::size_t length, Character* out, int size)
{
    // Without a buffer the answer is the length needed. With one, a longer text is cut to `size`,
    // and no closing zero is added.
    if (!out || size <= 0)
        return static_cast<int>(length);
    const std::size_t count = std::min(length, static_cast<std::size_t>(size));
    std::copy_n(text, count, out);
    return static_cast<int>(count);
}

// A negative count means that the text ends at its zero, which isn't counted.
std::size_t lengthOf(const auto* text, int count)
{
    return count >= 0 ? static_cast<std::size_t>(count) : std::basic_string_view(text).size();
}

} // namespace

int MultiByteCIFToWideChar(int codePageId, unsigned, const char* bytes, int count, wchar_t* out, int size)
{
    // The bytes are decoded first, so that fromCIFMIF works on characters and not on parts of
    // them.
    const ZrString text = QnCharFormatter::fromCIFMIF(
        zr::fromCodePage(std::string_view(bytes, lengthOf(bytes, count)), codePageId));
    return give(text.c_str(), text.size(), out, size);
}

int WideCharToMultiByteCIF(int codePageId, unsigned, const wchar_t* text, int count, char* out, int size)
{
    // What the page lacks is written as a \U+ escape instead of a question mark.
    const std::string bytes =
        zr::toCodePage(ZrString(text, lengthOf(text, count)), codePageId, zr::Unknown::Escape);
    return give(bytes.c_str(), bytes.size(), out, size);
}

bool convertMBStringToOneWideChar(int codePageId, const char* bytes, int count, wchar_t& character)
{
    const ZrString text = zr::fromCodePage(std::string_view(bytes, lengthOf(bytes, count)), codePageId);
    // U+FFFD stands for bytes that couldn't be read, so it is no answer; `character` then keeps
    // its value.
    if (text.size() != 1 || text[0] == 0xFFFD)
        return false;
    character = text[0];
    return true;
}

bool IsNewSysCodePageAndUSEnglishDwg(int fileCodePage, int systemCodePage)
{
    return fileCodePage != systemCodePage && (fileCodePage == 1 || fileCodePage == 11 || fileCodePage == 12);
}
