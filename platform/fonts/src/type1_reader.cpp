/*
 * Takes a Type 1 font apart into a matrix, an encoding, and decrypted programs of glyphs and
 * subroutines. The bytes are first freed of segment heads, then cut at the word eexec: the clear
 * text before it gives matrix, name and encoding, and what follows is decrypted as a whole. In the
 * result each program is found by its length and decrypted once more with another key, unless
 * lenIV is negative. All steps write straight into the caller's font and result, so a failed read
 * can leave both partly filled. A second table answers lookups by standard code without a font.
 */
#include "fonts/src/type1_reader.h"

#include <algorithm>
#include <charconv>
#include <cstdint>
#include <vector>

namespace zr
{

namespace
{

using std::string_view;

// Nul counts as a blank too; the range from tab to carriage return takes in line feed, vertical
// tab and form feed.
constexpr bool isBlank(char c)
{
    return c == ' ' || (c >= '\t' && c <= '\r') || c == '\0';
}

// Encodings

struct Names {
    // Code of the first name; the others take the codes after it, so the part at 177 puts endash
    // there and dagger at 178.
    int first;
    string_view names; // with a blank between them
};

// Covers 32 to 126 without a gap. A name's place is its code, so one added or left out would shift
// all behind it.
constexpr string_view latinNames =
    "space exclam quotedbl numbersign dollar percent ampersand quotesingle parenleft parenright asterisk "
    "plus "
    "comma hyphen period slash zero one two three four five six seven eight nine colon semicolon less equal "
    "greater question at A B C D E F G H I J K L M N O P Q R S T U V W X Y Z bracketleft backslash "
    "bracketright "
    "asciicircum underscore grave a b c d e f g h i j k l m n o p q r s t u v w x y z braceleft bar "
    "braceright "
    "asciitilde";

// As letters of drawings are numbered; their three signs follow the last ASCII letter.
constexpr Names usual[] = {
    {32, latinNames},
    {127, "degree plusminus emptyset"},
    {160,
     "space exclamdown cent sterling currency yen brokenbar section dieresis copyright ordfeminine "
     "guillemotleft logicalnot hyphen registered macron degree plusminus twosuperior threesuperior acute mu "
     "paragraph periodcentered cedilla onesuperior ordmasculine guillemotright onequarter onehalf "
     "threequarters questiondown Agrave Aacute Acircumflex Atilde Adieresis Aring AE Ccedilla Egrave Eacute "
     "Ecircumflex Edieresis Igrave Iacute Icircumflex Idieresis Eth Ntilde Ograve Oacute Ocircumflex Otilde "
     "Odieresis multiply Oslash Ugrave Uacute Ucircumflex Udieresis Yacute Thorn germandbls agrave aacute "
     "acircumflex atilde adieresis aring ae ccedilla egrave eacute ecircumflex edieresis igrave iacute "
     "icircumflex idieresis eth ntilde ograve oacute ocircumflex otilde odieresis divide oslash ugrave "
     "uacute "
     "ucircumflex udieresis yacute thorn ydieresis"}};

// Later parts overwrite earlier ones: latinNames puts quotesingle at 39 and grave at 96, and the
// next two entries replace them, so they must stay behind it.
constexpr Names standard[] = {
    {32, latinNames},
    {39, "quoteright"},
    {96, "quoteleft"},
    {161,
     "exclamdown cent sterling fraction yen florin section currency quotesingle quotedblleft guillemotleft "
     "guilsinglleft guilsinglright fi fl"},
    {177, "endash dagger daggerdbl periodcentered"},
    {182, "paragraph bullet quotesinglbase quotedblbase quotedblright guillemotright ellipsis perthousand"},
    {191, "questiondown"},
    {193, "grave acute circumflex tilde macron breve dotaccent dieresis"},
    {202, "ring cedilla"},
    {205, "hungarumlaut ogonek caron emdash"},
    {225, "AE"},
    {227, "ordfeminine"},
    {232, "Lslash Oslash OE ordmasculine"},
    {241, "ae"},
    {245, "dotlessi"},
    {248, "lslash oslash oe germandbls"}};

// Cuts each part at its blanks and counts the code up by one a name. Codes that no part names keep
// an empty string. The index isn't checked, so a part must end at 255 or before.
template <std::size_t count> std::array<std::string, 256> encodingOf(const Names (&parts)[count])
{
    std::array<std::string, 256> encoding;
    for (const Names& part : parts) {
        std::size_t code = static_cast<std::size_t>(part.first);
        for (string_view rest = part.names; !rest.empty(); ++code) {
            const std::size_t end = std::min(rest.find(' '), rest.size());
            encoding[code] = rest.substr(0, end);
            rest.remove_prefix(std::min(end + 1, rest.size()));
        }
    }
    return encoding;
}

// The parts of the file

// Binary files come in segments: a mark, a kind, and four bytes for the length.
std::string withoutSegments(string_view file)
{
    constexpr char mark = '\x80';
    constexpr std::size_t headSize = 6;
    std::string all;
    while (file.size() > headSize && file[0] == mark && (file[1] == 1 || file[1] == 2)) {
        std::size_t size = 0;
        // The lowest byte comes first, so this runs from byte 5 down to byte 2: 10 02 00 00 in
        // hexadecimal gives 0x210, which is 528.
        for (std::size_t i = headSize; i-- > 2;)
            size = size << 8 | static_cast<unsigned char>(file[i]);
        // substr stops at the end of the file, so a length that is too large takes what is there;
        // the min in the next step keeps remove_prefix in range for the same case.
        all += file.substr(headSize, size);
        file.remove_prefix(std::min(headSize + size, file.size()));
    }
    // A file without segments is passed on as it stands.
    return all.empty() ? std::string(file) : all;
}

// The key moves on with each byte, so an object serves one run of bytes from its start; each use
// below makes a new one.
class Decryption
{
public:
    explicit Decryption(std::uint16_t key) : m_key(key) {}

    std::string operator()(string_view bytes, std::size_t dropped)
    {
        constexpr std::uint16_t factor = 52845, summand = 22719;
        std::string plain;
        plain.reserve(bytes.size());
        for (const char byte : bytes) {
            const auto cipher = static_cast<unsigned char>(byte);
            // The shift binds tighter than the xor, so only the upper byte of the key is used:
            // with key 55665 (0xD971), a first byte of 0xD9 becomes 0.
            plain += static_cast<char>(cipher ^ m_key >> 8);
            m_key = static_cast<std::uint16_t>((cipher + m_key) * factor + summand);
        }
        // The dropped bytes had to go through the loop as well, since the key for the rest depends
        // on them. Input shorter than that gives an empty string.
        return plain.erase(0, dropped);
    }

private:
    std::uint16_t m_key;
};

// -1 for anything but a hexadecimal digit. The bit 0x20 makes small letters of capitals, so 'F'
// and 'f' both give 15.
int digitOf(char c)
{
    const char letter = static_cast<char>(c | 0x20);
    return c >= '0' && c <= '9' ? c - '0' : letter >= 'a' && letter <= 'f' ? letter - 'a' + 10 : -1;
}

class Reader
{
public:
    Reader(string_view file, Type1Font& font, CompiledFont& result)
        : m_file(withoutSegments(file)), m_font(font), m_result(result)
    {
    }

    bool read()
    {
        // The search for eexec begins at the "%!", so the same word in front of the font is not
        // taken.
        const std::size_t start = m_file.find("%!"),
                          secret = m_file.find("eexec", std::min(start, m_file.size()));
        if (start == m_file.npos || secret == m_file.npos)
            return false;
        // Set before the clear part is read, because a font that names a predefined encoding, or
        // has none, keeps this table; only readEncoding replaces it.
        m_font.encoding = encodingOf(usual);
        if (!readClearPart(string_view(m_file).substr(start, secret - start)))
            return false;
        readPrivatePart(decrypted(string_view(m_file).substr(secret + string_view("eexec").size())));
        return !m_font.glyphs.empty();
    }

private:
    // Bytes to drop in front of decrypted data. It also holds for each program until lenIV says
    // otherwise, and is the number of bytes that tell hexadecimal from binary.
    static constexpr std::size_t saltSize = 4;

    bool readClearPart(string_view text)
    {
        // An absent key gives an empty view, which the steps below pass through without effect, so
        // the defaults stay.
        const auto after = [&](string_view key) {
            const std::size_t place = text.find(key);
            return place == text.npos ? string_view() : text.substr(place + key.size());
        };
        string_view numbers = after("/FontMatrix");
        numbers.remove_prefix(std::min(numbers.find_first_of("[{"), numbers.size()));
        // from_chars leaves a value alone when it fails, so the first number that can't be read
        // and those after it keep these defaults.
        std::array<double, 6> matrix{0.001, 0, 0, 0.001, 0, 0};
        for (double& value : matrix) {
            numbers.remove_prefix(std::min(numbers.find_first_of("+-.0123456789"), numbers.size()));
            const auto [end, error] = std::from_chars(numbers.data(), numbers.data() + numbers.size(), value);
            if (error != std::errc())
                break;
            numbers.remove_prefix(static_cast<std::size_t>(end - numbers.data()));
        }
        constexpr double unitsOfEm = 1000;
        // Scaled so that the usual 0.001 becomes 1; a font with 0.0005 gets 0.5.
        std::ranges::transform(matrix, m_font.matrix.begin(), [](double value) { return value * unitsOfEm; });

        string_view name = after("/FontName");
        name.remove_prefix(std::min(name.find('/'), name.size()));
        if (!name.empty())
            m_result.name = name.substr(1, std::ranges::find_if(name, isBlank) - name.begin() - 1);
        const string_view encoding = after("/Encoding");
        // Only the rest of the line is searched, so that such a word further down isn't taken for
        // this entry. The font's own list is read only if neither name is found.
        const string_view firstLine = encoding.substr(0, encoding.find_first_of("\r\n"));
        return encoding.empty() || firstLine.find("StandardEncoding") != firstLine.npos ||
               firstLine.find("ISOLatin1Encoding") != firstLine.npos || readEncoding(encoding);
    }

    // Lines such as "dup 65 /A put".
    bool readEncoding(string_view text)
    {
        // Starts empty and replaces the usual table as a whole, so codes the font doesn't list end
        // up without a name.
        std::array<std::string, 256> own;
        bool isAny = false;
        string_view before;
        for (string_view token; next(text, token) && token != "def"; before = token) {
            int code = 0;
            // A name counts only if the token before it is a number: at "/A" in the line above,
            // before is "65". Names that begin with a dot, such as "/.notdef", are passed over.
            // continue still sets before.
            if (token.size() < 2 || token[0] != '/' || token[1] == '.' ||
                std::from_chars(before.data(), before.data() + before.size(), code).ec != std::errc())
                continue;
            constexpr int lineFeed = 10;
            if (code > 0 && code < 256 && code != lineFeed) {
                own[static_cast<std::size_t>(code)] = token.substr(1);
                isAny = true;
            }
        }
        // With no usable entry the usual table stays, but the false returned here makes the whole
        // read fail.
        if (isAny)
            m_font.encoding = std::move(own);
        else
            m_result.faults.insert(Type1Fault{Type1Fault::NoEncoding});
        return isAny;
    }

    // Four hexadecimal digits at the start mean that the data are written as text; otherwise they
    // are taken as raw bytes.
    std::string decrypted(string_view secret)
    {
        constexpr std::uint16_t key = 55665;
        while (!secret.empty() && isBlank(secret[0]))
            secret.remove_prefix(1);
        const string_view first = secret.substr(0, saltSize);
        if (!std::ranges::all_of(first, [](char c) { return digitOf(c) >= 0; }))
            return Decryption(key)(secret, saltSize);
        std::string bytes;
        // The upper half of a byte that waits for its lower half, -1 if none does. For "D9", 13
        // waits and then gives 13 * 16 + 9 = 217. Blanks may stand between the halves, and a
        // single digit left at the end is dropped.
        int high = -1;
        for (const char c : secret) {
            const int digit = digitOf(c);
            if (digit < 0 && isBlank(c))
                continue;
            if (digit < 0) {
                // Ends the reading, but the bytes gathered so far are still decrypted and used.
                m_result.faults.insert(Type1Fault{Type1Fault::NotHexadecimal});
                break;
            }
            if (high >= 0)
                bytes += static_cast<char>(high << 4 | digit);
            high = high < 0 ? digit : -1;
        }
        return Decryption(key)(bytes, saltSize);
    }

    // Takes the next token off the text; false at the end. The first character always belongs to
    // the token, so a slash starts a new one even without a blank: "65/A" gives "65" and "/A". The
    // text is left directly behind the token, which readPrivatePart relies on to find where a
    // program begins.
    static bool next(string_view& text, string_view& token)
    {
        text.remove_prefix(static_cast<std::size_t>(std::ranges::find_if_not(text, isBlank) - text.begin()));
        const auto end = std::ranges::find_if(text.substr(std::min<std::size_t>(1, text.size())),
                                              [](char c) { return isBlank(c) || c == '/'; });
        token = text.substr(0, static_cast<std::size_t>(end - text.begin()));
        text.remove_prefix(token.size());
        return !token.empty();
    }

    // -1 also stands for what is no number or doesn't fit.
    static long long numberOf(string_view token)
    {
        long long number = -1;
        std::from_chars(token.data(), token.data() + token.size(), number);
        return number;
    }

    // Programs stand behind their length: "dup 5 37 RD", "/A 120 RD".
    void readPrivatePart(const std::string& plain)
    {
        constexpr std::uint16_t key = 4330;
        string_view text = plain, token, before, beforeThat;
        std::string_view dictionary;
        std::string glyph;
        long long salt = saltSize;
        // closefile ends the loop only once the glyphs have begun; before that it is a token like
        // others.
        while (next(text, token) && !(token == "closefile" && dictionary == "/CharStrings")) {
            if (token == "/Subrs" || token == "/CharStrings" || token == "/OtherSubrs") {
                dictionary = token;
            } else if (token[0] == '/') {
                // The latest name is kept as that of a glyph. Others, such as "/lenIV", land here
                // too, but are replaced before a program follows its own name.
                glyph = token.substr(1);
            } else if (before == "/lenIV") {
                salt = numberOf(token);
            } else if (token == "RD" || token == "-|") {
                const long long size = numberOf(before);
                // One blank and then size bytes must remain, hence >= and not >. A bad length ends
                // the loop, since the next token could no longer be found; programs kept so far
                // stay.
                if (size < 0 || static_cast<std::size_t>(size) >= text.size())
                    break;
                const string_view program = text.substr(1, static_cast<std::size_t>(size));
                // Programs are binary and may hold blanks or slashes, so they are skipped whole
                // and never cut into tokens.
                text.remove_prefix(program.size() + 1);
                // In "dup 5 37 RD" beforeThat is "5", the number of the subroutine. In "/A 120 RD"
                // it is "/A", which gives -1, and keep goes by the glyph's name instead.
                keep(dictionary, glyph, numberOf(beforeThat),
                     salt < 0 ? std::string(program)
                              : Decryption(key)(program, std::min<std::size_t>(static_cast<std::size_t>(salt),
                                                                               program.size())));
            }
            beforeThat = before;
            before = token;
        }
    }

    void keep(string_view dictionary, const std::string& glyph, long long number, std::string program)
    {
        // Of subroutines with the same number the last one stays, of glyphs with the same name the
        // first, and the second is reported. A program in any other dictionary, or a subroutine
        // without a number, is stray too. Faults are a set, so many of these leave one entry.
        if (dictionary == "/Subrs" && number >= 0)
            m_font.subroutines[number] = std::move(program);
        else if (dictionary != "/CharStrings" || !m_font.glyphs.emplace(glyph, std::move(program)).second)
            m_result.faults.insert(Type1Fault{Type1Fault::StrayData});
    }

    // An own copy, since joined segments exist nowhere else; the views on the clear and the
    // encrypted part point into it.
    const std::string m_file;
    Type1Font& m_font;
    CompiledFont& m_result;
};

} // namespace

std::string_view standardGlyphName(int code)
{
    // Built at the first call and never changed, so the views handed out stay valid. A code
    // without a name gives the same empty view as one out of range.
    static const std::array<std::string, 256> names = encodingOf(standard);
    return code >= 0 && code < 256 ? string_view(names[static_cast<std::size_t>(code)]) : string_view();
}

bool readType1(string_view file, Type1Font& font, CompiledFont& result)
{
    // Names and programs are copied into strings, so the file may go afterwards. The font should
    // come without glyphs: those already in it would win over the file's.
    return Reader(file, font, result).read();
}

} // namespace zr
