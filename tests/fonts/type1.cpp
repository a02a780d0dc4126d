// Fonts for PostScript printers become shape files.
#include <cstdint>
#include <fstream>

#include "fonts/stroke_font.h"
#include "fonts/type1_font.h"
#include "support/temporary_folder.h"

using zr::Type1Fault;

namespace
{

// The cipher of Type 1 fonts. Each byte is mixed with the upper half of the key, and the encrypted
// byte goes into the next key, so bytes can't be encrypted out of order. The four letters in front
// take the place of the lead bytes that a reader throws away.
std::string encrypted(const std::string& plain, std::uint16_t key)
{
    std::string bytes;
    for (const char c : "salt" + plain) {
        bytes += static_cast<char>(static_cast<unsigned char>(c) ^ key >> 8);
        key = static_cast<std::uint16_t>((static_cast<unsigned char>(bytes.back()) + key) * 52845 + 22719);
    }
    return bytes;
}

// Numbers and operators: "100 hsbw". Only what the fonts below need.
std::string program(const std::string& words)
{
    // The codes are octal: closepath is 9, callsubr 10. seac takes two bytes, the escape 12 and
    // then 6.
    static const std::map<std::string, std::string> operators = {
        {"vmoveto", "\4"},   {"rlineto", "\5"}, {"hlineto", "\6"}, {"vlineto", "\7"},  {"closepath", "\11"},
        {"callsubr", "\12"}, {"return", "\13"}, {"hsbw", "\15"},   {"endchar", "\16"}, {"seac", "\14\6"}};
    std::string bytes;
    std::istringstream in(words);
    for (std::string word; in >> word;)
        if (const auto found = operators.find(word); found != operators.end()) {
            bytes += found->second;
        } else {
            const int value = std::stoi(word);
            // Numbers use the longest form, 255 and four bytes with the highest first, so that one
            // rule fits all: 100 becomes FF 00 00 00 64. A word that is neither operator nor
            // number makes stoi throw.
            bytes += '\xFF';
            for (int shift = 24; shift >= 0; shift -= 8)
                bytes += static_cast<char>(value >> shift);
        }
    const std::string secret = encrypted(bytes, 4330);
    // The length counts the four lead bytes, too: a lone endchar has 5. Just one blank may follow
    // RD, as the bytes after it are binary.
    return std::to_string(secret.size()) + " RD " + secret + " ND\n";
}

std::string privatePart(const std::string& accented)
{
    // Encrypted twice: program() has done each glyph with the key 4330, and the whole gets 55665
    // here. The glyph A takes its first line from subroutine 0.
    return encrypted("dup /Private 8 dict dup begin /Subrs 1 array\ndup 0 " + program("200 hlineto return") +
                         "/CharStrings 4 dict dup begin\n/A " +
                         program("50 500 hsbw 0 callsubr 300 vlineto closepath endchar") + "/grave " +
                         program("0 100 hsbw 10 10 rlineto endchar") + "/Agrave " + program(accented) +
                         "/space " + program("0 250 hsbw endchar") + "end mark currentfile closefile\n",
                     55665);
}

const std::string clearPart =
    "%!PS-AdobeFont-1.0: Test\n/FontName /Test def\n/Encoding StandardEncoding def\n"
    "currentfile eexec\n";

// One segment of a binary font file: 0x80, its kind (1 for text, 2 for binary), and its length in
// four bytes with the lowest first.
std::string segment(char kind, const std::string& bytes)
{
    std::string head{'\x80', kind};
    for (int shift = 0; shift < 32; shift += 8)
        head += static_cast<char>(bytes.size() >> shift);
    return head + bytes;
}

} // namespace

TEST(Type1Fonts, BecomeShapes)
{
    // The last numbers put together an accented letter: 65 is A and 193 is grave in the standard
    // encoding, and the accent is moved by (30, 400).
    const std::string secret = privatePart("50 500 hsbw 0 30 400 65 193 seac");
    const zr::CompiledFont font = zr::compileType1(clearPart + secret);
    EXPECT_TRUE(font.faults.empty());
    EXPECT_EQ(font.name, "Test");
    EXPECT_EQ(zr::compileType1(segment(1, clearPart) + segment(2, secret)).bytes, font.bytes);
    std::string digits;
    for (const char c : secret)
        for (const int part : {c >> 4 & 15, c & 15})
            digits += "0123456789abcdef"[part];
    EXPECT_EQ(zr::compileType1(clearPart + digits).bytes, font.bytes);

    const TemporaryFolder folder;
    std::ofstream(folder / "test.shx", std::ios::binary) << font.bytes;
    const zr::StrokeFont* const shapes = zr::StrokeFont::load((folder / "test.shx").wstring().c_str());
    ASSERT_TRUE(shapes);
    EXPECT_EQ(shapes->above(), 100);
    const zr::PenGlyph &plain = *shapes->glyph('A'), &accented = *shapes->glyph(0xC0);
    EXPECT_EQ(plain.advance, ZrGeVector2d(50, 0));
    EXPECT_EQ(plain.low, ZrGePoint2d(5, 0));
    EXPECT_EQ(plain.high, ZrGePoint2d(25, 30)) << "lines that are longer than one step of a shape";
    EXPECT_EQ(accented.advance, plain.advance);
    // The font is drawn at a tenth of its size: the accent ends at 400 + 10, which makes 41.
    EXPECT_EQ(accented.high, ZrGePoint2d(25, 41)) << "the accent stands above the letter";
    // A tenth of 250, the width of the space.
    EXPECT_EQ(shapes->glyph('B')->advance, ZrGeVector2d(25, 0)) << "a blank for what is missing";
}

TEST(Type1Fonts, TellTheirFaults)
{
    EXPECT_TRUE(zr::compileType1("%!PS\nshowpage\n").bytes.empty());
    // Puts the faulty program in the place of the accented letter; the other glyphs stay as they
    // are, so the faults found are its own.
    const auto faultsOf = [](const std::string& glyph) {
        return zr::compileType1(clearPart + privatePart("0 100 hsbw " + glyph)).faults;
    };
    // The second value is the number of the subroutine; there is only number 0.
    EXPECT_EQ(faultsOf("7 callsubr"), (std::set<Type1Fault>{{Type1Fault::SubroutineMissing, 7}}));
    EXPECT_EQ(faultsOf("1 rlineto"), (std::set<Type1Fault>{{Type1Fault::OperandMissing}}));
    EXPECT_EQ(faultsOf("return"), (std::set<Type1Fault>{{Type1Fault::StrayReturn}}));
    EXPECT_EQ(faultsOf("2000000000 hlineto endchar"), (std::set<Type1Fault>{{Type1Fault::GlyphTooLong}}));
}
