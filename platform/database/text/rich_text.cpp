/*
 * Reads RTF into runs of letters with one look each, and writes such runs as RTF. Reader goes
 * through the bytes once with a stack of groups; readWord() and readSign() interpret what follows
 * a backslash, and add() sends each letter to the runs, the font names or the colours, depending
 * on the part its group belongs to. bytes() writes the tables first and then each run in a group
 * of its own. Letters beyond 16 bits are joined from two halves in reading and split again in
 * writing.
 */
#include "database/text/rich_text.h"

#include <algorithm>
#include <charconv>
#include <utility>

#include "runtime/code_pages.h"
#include "runtime/utf8.h"

namespace zr
{

namespace
{
// How many values 16 bits have, and so also the first letter that takes two halves.
constexpr int utf16Units = 0x10000;
// Each bound is also the end of the range before it: first halves lie from firstHigh up to
// firstLow, second ones from there up to behindLow.
constexpr wchar_t firstHigh = 0xD800, firstLow = 0xDC00, behindLow = 0xE000; // halves of letters

using Look = RichText::Look;

// Good for one reading: it uses up its view of the bytes, which the caller must keep alive
// meanwhile, and read() moves the text out.
class Reader
{
public:
    explicit Reader(std::string_view bytes) : m_left(bytes) {}

    RichText read()
    {
        // An opening brace copies the settings on top and a closing one drops them, so changes end
        // with their group. The lowest group isn't popped, which keeps m_groups.back() valid
        // however many braces close.
        while (!m_left.empty()) {
            const char next = take();
            if (next == '{')
                m_groups.push_back(m_groups.back());
            else if (next == '}' && m_groups.size() > 1)
                m_groups.pop_back();
            else if (next == '\\')
                readWord();
            else if (next != '\r' && next != '\n')
                add(fromWestern(next));
        }
        return std::move(m_text);
    }

private:
    enum class Part { Letters, Fonts, Colours, Hidden }; // pictures and what else isn't text
    // What a closing brace restores.
    struct Group {
        Part part = Part::Letters;
        Look look;
        int replacements = 1; // letters behind a character for those who don't know it
    };
    struct Sign {
        std::string_view word;
        wchar_t letter;
    };
    static constexpr Sign signs[] = {
        {"par", L'\n'},        {"line", L'\n'},       {"row", L'\n'},           {"tab", L'\t'},
        {"cell", L'\t'},       {"emdash", L'\u2014'}, {"endash", L'\u2013'},    {"bullet", L'\u2022'},
        {"lquote", L'\u2018'}, {"rquote", L'\u2019'}, {"ldblquote", L'\u201C'}, {"rdblquote", L'\u201D'}};
    // These words say that the rest of their group belongs elsewhere than in the text.
    static constexpr std::pair<std::string_view, Part> parts[] = {
        {"fonttbl", Part::Fonts}, {"colortbl", Part::Colours}, {"stylesheet", Part::Hidden},
        {"info", Part::Hidden},   {"pict", Part::Hidden},      {"header", Part::Hidden},
        {"footer", Part::Hidden}, {"object", Part::Hidden}};
    static constexpr std::pair<std::string_view, bool Look::*> switches[] = {
        {"b", &Look::isBold},
        {"i", &Look::isItalic},
        {"ul", &Look::isUnderlined},
        {"strike", &Look::isStruckThrough}};
    static constexpr std::pair<std::string_view, int Look::*> numbers[] = {
        {"f", &Look::font}, {"fs", &Look::halfPoints}, {"cf", &Look::colour}};
    static constexpr std::pair<std::string_view, RichText::Script> scripts[] = {
        {"super", RichText::Raised}, {"sub", RichText::Lowered}, {"nosupersub", RichText::Level}};

    static wchar_t fromWestern(char byte) { return fromCodePage({&byte, 1}, CodePageId::Western).front(); }

    // The caller makes sure that a byte is left.
    char take()
    {
        const char next = m_left.front();
        m_left.remove_prefix(1);
        return next;
    }

    void add(wchar_t letter)
    {
        const Group& group = m_groups.back();
        if (m_skips > 0)
            --m_skips;
        else if (group.part == Part::Letters)
            addLetter(letter, group.look);
        else if (group.part == Part::Colours && letter == L';')
            m_text.colours.push_back(std::exchange(m_colour, {}));
        else if (group.part == Part::Fonts && letter != L';')
            m_text.fonts[group.look.font] += letter;
    }

    void addLetter(wchar_t letter, const Look& look)
    {
        if (letter == L'\0') // would end the text for whoever reads it later
            return;
        // A run goes on until the look changes, so neighbouring groups that look alike share one.
        if (m_text.runs.empty() || !(m_text.runs.back().look == look))
            m_text.runs.push_back({look, {}});
        std::wstring& letters = m_text.runs.back().letters;
        // D83D followed by DE00 gives 0x3D * 0x400 + 0x200 + 0x10000 = 0x1F600. Halves in runs
        // with different looks stay apart.
        const bool joins = letter >= firstLow && letter < behindLow && !letters.empty() &&
                           letters.back() >= firstHigh && letters.back() < firstLow;
        if (joins)
            letters.back() = (letters.back() - firstHigh) * 0x400 + (letter - firstLow) + utf16Units;
        else
            letters += letter;
    }

    void readWord()
    {
        std::size_t length = 0;
        // Setting the bit 0x20 makes capitals small, so one comparison covers both.
        while (length < m_left.size() && ((m_left[length] | 0x20) >= 'a' && (m_left[length] | 0x20) <= 'z'))
            ++length;
        // No letter follows: it is a sign such as \' or \~, or the bytes end with the backslash.
        if (length == 0) {
            if (!m_left.empty())
                readSign(take());
            return;
        }
        const std::string_view word = m_left.substr(0, length);
        m_left.remove_prefix(length);
        int value = 0;
        const auto number = std::from_chars(m_left.data(), m_left.data() + m_left.size(), value);
        // A number counts if the parser moved on, which tells \b from \b0; a minus sign belongs to
        // it.
        const bool hasNumber = number.ptr != m_left.data();
        m_left.remove_prefix(static_cast<std::size_t>(number.ptr - m_left.data()));
        // One space ends the word and isn't text; a second one would be.
        if (!m_left.empty() && m_left.front() == ' ')
            m_left.remove_prefix(1);
        apply(word, value, hasNumber);
    }

    void readSign(char sign)
    {
        unsigned byte = 0;
        // Two hexadecimal digits name a byte of the Western code page: \'e9 is an e with an acute
        // accent.
        if (sign == '\'' && m_left.size() >= 2) {
            std::from_chars(m_left.data(), m_left.data() + 2, byte, 16);
            m_left.remove_prefix(2);
            add(fromWestern(static_cast<char>(byte)));
        } else if (sign == '*') {
            // Marks a group that readers may pass over; apply() doesn't let a later word make it
            // visible again.
            m_groups.back().part = Part::Hidden;
        } else if (sign == '~') {
            add(L'\u00A0');
        } else if (sign == '\\' || sign == '{' || sign == '}') {
            add(static_cast<wchar_t>(sign));
        } else if (sign == '\n' || sign == '\r') {
            add(L'\n');
        }
    }

    void apply(std::string_view word, int value, bool hasNumber)
    {
        Group& group = m_groups.back();
        if (word == "u") {
            m_skips = 0;
            // -10179 becomes 55357, which is D83D, the first half of a letter.
            add(static_cast<wchar_t>(value < 0 ? value + utf16Units : value)); // written as signed numbers
            m_skips = group.replacements;
        } else if (word == "uc") {
            // Belongs to the group, so inner groups inherit it and the closing brace ends it.
            group.replacements = value;
        } else if (word == "plain") {
            group.look = {};
        } else if (word == "ulnone") {
            group.look.isUnderlined = false;
        } else if (group.part == Part::Colours) {
            // With its first number a colour stops being the usual one.
            m_colour.isUsual = false;
            (word == "red" ? m_colour.red : word == "green" ? m_colour.green : m_colour.blue) = value;
        }
        const auto forRow = [word](const auto& rows, const auto& take) {
            for (const auto& [name, meaning] : rows)
                if (name == word)
                    take(meaning);
        };
        // A hidden group stays hidden, also for the groups inside it, which start as copies.
        if (group.part != Part::Hidden)
            forRow(parts, [&](Part part) { group.part = part; });
        // A bare \b switches on, \b0 switches off.
        forRow(switches, [&](bool Look::*member) { group.look.*member = !hasNumber || value != 0; });
        // In the font table \f thereby sets the number under which add() collects the name.
        forRow(numbers, [&](int Look::*member) { group.look.*member = value; });
        forRow(scripts, [&](RichText::Script script) { group.look.script = script; });
        // Through add(), so that tabs and line ends in hidden groups vanish like letters.
        for (const Sign& sign : signs)
            if (sign.word == word)
                add(sign.letter);
    }

    std::string_view m_left;
    // Starts with one group, which back() needs before the first brace.
    std::vector<Group> m_groups{{}};
    RichText::Colour m_colour;
    int m_skips = 0;
    RichText m_text;
};

void append(std::string& all, const std::wstring& letters)
{
    const auto unit = [&](int number) {
        all += "\\u" + std::to_string(number < utf16Units / 2 ? number : number - utf16Units) + "?";
    };
    for (const wchar_t letter : letters) {
        if (letter == L'\n')
            all += "\\par\n";
        else if (letter == L'\t')
            all += "\\tab ";
        else if (letter == L'\\' || letter == L'{' || letter == L'}')
            (all += '\\') += static_cast<char>(letter);
        else if (letter < 0x80)
            all += static_cast<char>(letter);
        else if (letter < utf16Units)
            unit(letter);
        else {
            // Undoes the joining in addLetter(): 0x1F600 less 0x10000 is 0xF600, which gives D83D
            // here and DE00 below.
            unit(firstHigh + (letter - utf16Units) / 0x400);
            unit(firstLow + (letter - utf16Units) % 0x400);
        }
    }
}
} // namespace

RichText RichText::read(std::string_view bytes)
{
    return Reader(bytes).read();
}

std::string RichText::bytes() const
{
    std::string all = "{\\rtf1\\ansi\\deff0{\\fonttbl";
    for (const auto& [number, name] : fonts) {
        all += "{\\f" + std::to_string(number) + " ";
        append(all, name.c_str());
        all += ";}";
    }
    all += "}{\\colortbl";
    // A usual colour is a lone semicolon, which reads back as isUsual and keeps the numbers of the
    // colours behind it right.
    for (const Colour& colour : colours)
        all += colour.isUsual
                   ? ";"
                   : "\\red" + std::to_string(colour.red) + "\\green" + std::to_string(colour.green) +
                         "\\blue" + std::to_string(colour.blue) + ";";
    all += "}\n";
    // As each run has its own group, no format needs switching off afterwards.
    for (const Run& run : runs) {
        const Look& look = run.look;
        all += "{\\f" + std::to_string(look.font) + "\\fs" + std::to_string(look.halfPoints) + "\\cf" +
               std::to_string(look.colour);
        all += look.isBold ? "\\b" : "";
        all += look.isItalic ? "\\i" : "";
        all += look.isUnderlined ? "\\ul" : "";
        all += look.isStruckThrough ? "\\strike" : "";
        // The space at the end keeps letters out of the last word or number: without it, colour 1
        // before the text 5 would read as colour 15.
        all += look.script == Raised ? "\\super " : look.script == Lowered ? "\\sub " : " ";
        append(all, run.letters);
        all += "}";
    }
    return all + "}";
}

RichText::Look RichText::usualLook() const
{
    std::map<std::pair<int, int>, std::size_t> letters;
    for (const Run& run : runs)
        letters[{run.look.font, run.look.halfPoints}] += run.letters.size();
    // Of equal counts the first in the map wins, that is the lowest font number and then the
    // smallest size. Without runs the look keeps its defaults.
    const auto most = std::ranges::max_element(letters, {}, [](const auto& each) { return each.second; });
    Look look;
    if (most != letters.end()) {
        look.font = most->first.first;
        look.halfPoints = most->first.second;
    }
    return look;
}

} // namespace zr
