/*
 * Feeds small shape sources through compileShapes, writes the bytes to a temporary file, loads
 * that as a StrokeFont and compares the strokes and advances of its glyphs with values worked out
 * by hand. Wrong sources must give a fault, its line and no bytes. The second half asks installed
 * outline fonts for faces, glyphs and text boxes, so it depends on which fonts the machine has.
 * Compiled carries a source through all of its steps, and its folder lasts as long as the object.
 */
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <thread>

#include "fonts/font_list.h"
#include "fonts/shape_compiler.h"
#include "fonts/stroke_font.h"
#include "fonts/text_measure.h"

using Points = std::vector<std::vector<double>>;

namespace
{

// Compiles shapes into a file of its own and loads them.
class Compiled
{
public:
    explicit Compiled(const std::string& source)
    {
        // mkdtemp overwrites the six X in place, so it needs a string that can be changed. As each
        // object gets a folder of its own, two of them can live in one test although both files
        // are called test.shx.
        std::string name = std::filesystem::temp_directory_path() / "shapesXXXXXX";
        m_folder = ::mkdtemp(name.data());
        const zr::CompiledShapes result = zr::compileShapes(source);
        EXPECT_EQ(result.fault, zr::ShapeFault::None) << "line " << result.line;
        // The stream is a temporary that closes at the end of this statement, so the file is
        // complete before load reads it.
        std::ofstream(m_folder / "test.shx", std::ios::binary) << result.bytes;
        font = zr::StrokeFont::load((m_folder / "test.shx").wstring().c_str());
    }
    ~Compiled() { std::filesystem::remove_all(m_folder); }

    // A glyph keeps the points of all its strokes in one list, and counts tells how many belong to
    // each. The iterator therefore runs on from stroke to stroke. Three points (3,-4), (4,-2),
    // (3,-2) with the count 3 give {{3, -4, 4, -2, 3, -2}}. The glyph must exist, as its pointer
    // isn't checked.
    Points strokes(int number) const
    {
        Points found;
        const zr::PenGlyph* const glyph = font->glyph(number);
        auto point = glyph->points.begin();
        for (const int count : glyph->counts) {
            found.emplace_back();
            for (int i = 0; i < count; ++i, ++point)
                found.back().insert(found.back().end(), {point->x, point->y});
        }
        return found;
    }

    const zr::StrokeFont* font = nullptr;

private:
    std::filesystem::path m_folder;
};

// Starts from 0, so a glyph that is empty or lies below the base line has its top at 0.
double topOf(const zr::PenGlyph& glyph)
{
    double top = 0;
    for (const ZrGePoint2d& point : glyph.points)
        top = std::max(top, point.y);
    return top;
}

} // namespace

TEST(Shapes, AreDrawnAsTheirCodesSay)
{
    const Compiled shapes("*1,5,BOX\n014,018,01C,010,0 ; up, left, down, right\n"
                          "*2,13,STEPS\n2,8,3,-4,1,9,1,2,-1,0,0,0,0\n"
                          "*3,10,TWICE\n5,4,2,7,2,3,2,024,6,0\n"
                          "*4,4,\n10,10,-022,0\n"
                          "*5,5,\n12,10,0,127,0\n"
                          "*6,9,\n14,8,0,-5,2,8,3,0,0\n");
    ASSERT_TRUE(shapes.font);
    EXPECT_FALSE(shapes.font->isTextFont());
    // Names are found whatever their case: the source says STEPS.
    EXPECT_EQ(shapes.font->find(L"steps"), 2);
    EXPECT_EQ(shapes.font->find(L"other"), -1);
    EXPECT_EQ(shapes.strokes(1), (Points{{0, 0, 0, 1, -1, 1, -1, 0, 0, 0}}));
    EXPECT_EQ(shapes.strokes(2), (Points{{3, -4, 4, -2, 3, -2}}));
    EXPECT_EQ(shapes.strokes(3), (Points{{6, -8, 8, -4, 6, -4, 6, -2}}));
    EXPECT_EQ(shapes.font->glyph(3)->advance.y, 0); // back to where it began

    // A quarter clockwise from the top of a circle, and half a circle by its bulge.
    const auto quarter = shapes.font->glyph(4)->advance, half = shapes.font->glyph(5)->advance;
    EXPECT_NEAR(quarter.x, 10, 1e-9);
    EXPECT_NEAR(quarter.y, -10, 1e-9);
    EXPECT_NEAR(half.x, 10, 1e-9);
    // 127 is the greatest bulge, a half circle. Counterclockwise from (0,0) to (10,0) it runs
    // below its chord with a radius of 5, so the point halfway lies at -5.
    EXPECT_NEAR(shapes.font->glyph(5)->points[shapes.font->glyph(5)->points.size() / 2].y, -5, 1e-9);

    EXPECT_EQ(shapes.font->glyph(6)->advance.y, 0);
    // Code 14 makes the next command count in vertical text only: there the move by (0,-5) is
    // made, otherwise it is skipped.
    EXPECT_EQ(shapes.font->glyph(6, true)->advance.y, -5);
}

TEST(Shapes, ThatRepeatEachOtherHoldNobody)
{
    std::string source = "*1,2,\n010,0\n";
    for (int shape = 2; shape <= 8; ++shape) {
        // Each shape has 202 bytes: the 2 that lifts the pen, 100 calls of two bytes each, and the
        // closing 0.
        source += "*" + std::to_string(shape) + ",202,\n2,\n";
        for (int call = 0; call < 100; ++call)
            source += "7," + std::to_string(shape - 1) + ",\n";
        source += "0\n";
    }
    const Compiled shapes(source);
    EXPECT_GT(shapes.font->glyph(8)->advance.x, 0); // 100 to the power of 7 steps, if nobody stopped it
}

TEST(Shapes, AreFoundInBigFontsAndUnicodeFonts)
{
    // Both numbers begin with the byte 0x81 (33057 is 0x8121, 33206 is 0x81B6), which is the lower
    // end of the range 081 to 0FE in the header.
    const Compiled big("*BIGFONT 100,1,081,0FE\n*33057,2,\n1,0\n*33206,4,\n2,010,010,0\n");
    ASSERT_TRUE(big.font);
    EXPECT_EQ(big.font->kind(), zr::StrokeFont::BigFont);
    EXPECT_EQ(big.font->glyph(33206)->advance.x, 2); // its slot was taken, so it lies in the next one
    // In a Unicode font the shape number after a 7 takes two bytes, so 7,65,0 counts as 4. Letter
    // 300 draws letter 65 and gets its advance of 3 + 3.
    const Compiled unicode("*UNIFONT,6,Test\n20,5,0,0,0,0\n*65,3,\n030,030,0\n*300,4,\n7,65,0\n");
    ASSERT_TRUE(unicode.font);
    EXPECT_EQ(unicode.font->above(), 20);
    EXPECT_EQ(unicode.font->letter(300).advance.x, 6);
}

TEST(Shapes, RefuseWrongSources)
{
    struct Case {
        const char* source;
        int fault, line;
    };
    for (const Case& wrong :
         {Case{"", 1, 0}, Case{"1,0\n", 1, 1}, Case{"*259,2,\n1,0\n", 2, 1}, Case{"*0,3,\n1,1,0\n", 3, 1},
          Case{"*1,2,\n1\n", 4, 2}, Case{"*1,3,\n8,200,0\n", 5, 2}, Case{"*1,2,\n1,0,0\n", 6, 2},
          Case{"*1,3,\n1,0,0\n", 7, 2}, Case{"*1,2,\n1,1\n", 8, 2}, Case{"*1,4,\n10,0,1,0\n", 10, 2},
          Case{"*1,4,\n10,1,-018,0\n", 11, 2}, Case{"*1,2,\n1,0\n;\n*1,2,\n1,0\n", 12, 4},
          Case{"*BIGFONT 0,1,1,1\n", 13, 1}, Case{"*STAR,2,\n1,0\n", 16, 1}, Case{"*1,2,\n1,0", 5, 2}}) {
        const zr::CompiledShapes result = zr::compileShapes(wrong.source);
        EXPECT_EQ(static_cast<int>(result.fault), wrong.fault) << wrong.source;
        EXPECT_EQ(result.line, wrong.line) << wrong.source;
        EXPECT_TRUE(result.bytes.empty()) << wrong.source;
    }
}

TEST(StrokeFonts, HaveTheLettersOfWesternLanguages)
{
    const zr::StrokeFont& font = *zr::StrokeFont::fallback();
    ASSERT_TRUE(font.isTextFont());
    // Made into a string first, as a loop over the bare literal would also visit its closing null.
    for (const char32_t letter : std::u32string(U"Az09~\u00C4\u00E9\u00F1\u0159\u00B0\u00B1\u2205"))
        EXPECT_TRUE(font.hasLetter(letter)) << static_cast<int>(letter);
    // The mark above the letter must not change its advance.
    EXPECT_EQ(font.letter(U'\u00C4').advance.x, font.letter(U'A').advance.x);
    EXPECT_EQ(topOf(font.letter(U'H')), font.above());

    // Others come from an outline, in the same size.
    EXPECT_FALSE(font.hasLetter(U'\u0416'));
    EXPECT_NEAR(topOf(font.letter(U'\u0416')), font.above(), 0.5);
}

TEST(OutlineFonts, AreFoundByTypefaceAndByForeignFile)
{
    VrelFontDescriptor used;
    ZrFontHandle* const sans = ZrFontHandle::load({L"Arial"}, &used);
    ASSERT_TRUE(sans);
    EXPECT_EQ(used.typeface, L"Liberation Sans");
    // The same pointer comes back for a name in other case, so a face that is loaded already is
    // used again.
    EXPECT_EQ(ZrFontHandle::load({L"ARIAL"}), sans);
    ZrFontHandle* const bold = ZrFontHandle::load({L"C:\\Fonts\\arialbd.ttf"}, &used);
    EXPECT_TRUE(used.bold);
    EXPECT_NE(bold, sans);
    EXPECT_EQ(zr::findFontByFullName(L"liberation sans bold")->file, bold->file());

    EXPECT_GT(sans->glyph(U'W').advance, sans->glyph(U'i').advance);
    EXPECT_FALSE(sans->hasGlyph(0x2200));
    EXPECT_FALSE(sans->glyph(0x2200).pieces.empty());  // another font stands in
    // 0xFFFFFFFF is beyond the last code point, 0x10FFFF, and must still give a glyph that can be
    // measured.
    EXPECT_TRUE(sans->glyph(0xFFFFFFFF).advance >= 0); // no letter at all
}

// Narrow and light ones have the name of the plain one, too.
TEST(OutlineFonts, AreFoundByTheirOwnNames)
{
    for (const zr::InstalledFont& font : zr::installedFonts())
        if (font.typeface.starts_with(L"DejaVu")) {
            // Only the typeface and the two flags are passed on, so the typeface alone has to tell
            // a narrow face from the plain one. Without any DejaVu font installed nothing is
            // checked.
            const ZrFontHandle* const found = ZrFontHandle::load({font.typeface, font.bold, font.italic});
            ASSERT_TRUE(found) << zr::toUtf8(font.fullName);
            EXPECT_EQ(found->file(), font.file) << zr::toUtf8(font.fullName);
        }
}

TEST(OutlineFonts, MeasureTextByTheHeightOfItsCapitals)
{
    const ZrFontHandle& font = *ZrFontHandle::load({L"Liberation Sans"});
    // The first number is the height of capitals, the second stretches the width: with 2 in its
    // place the box below gets twice as wide.
    const zr::TextSize size{10, 1, 1, font.emPerHeight()};
    double box[4][3], ink[4][3];
    float widths[3];
    zr::inkBox(font, L"HHH", 3, size, true, ink);
    EXPECT_NEAR(ink[2][1], 10, 0.01);
    zr::textBox(font, L"H i", 3, size, box, widths);
    // The widths are fractions of an em and come as floats, hence the factor and the wider
    // tolerance.
    EXPECT_NEAR(box[1][0], (widths[0] + widths[1] + widths[2]) * size.em(), 1e-5);
    EXPECT_LT(box[0][1], 0);
    zr::textBox(font, L"H i", 3, {10, 2, 1, font.emPerHeight()}, ink);
    EXPECT_NEAR(ink[1][0], 2 * box[1][0], 1e-9);
    zr::inkBox(font, L" i ", 3, size, true, ink);
    zr::inkBox(font, L" i ", 3, size, false, box);
    // With true the box closes round the ink of the i; with false the blanks on both sides belong
    // to it.
    EXPECT_GT(ink[0][0], box[0][0]);
    EXPECT_LT(ink[1][0], box[1][0]);
}

TEST(OutlineFonts, AnswerManyThreads)
{
    const ZrFontHandle& font = *ZrFontHandle::load({L"Liberation Mono"});
    // Each thread writes to a row of its own, so no lock is needed here. The first 33 places stay
    // null in all rows and compare equal.
    const zr::Glyph* seen[4][1000] = {};
    std::vector<std::thread> threads;
    for (auto& mine : seen)
        threads.emplace_back([&font, &mine] {
            for (char32_t letter = 33; letter < 1000; ++letter)
                mine[letter] = &font.glyph(letter);
        });
    for (std::thread& thread : threads)
        thread.join();
    // Addresses are compared, not contents: a glyph that several threads ask for at once must be
    // made once and stay where it is.
    for (int i = 1; i < 4; ++i)
        EXPECT_TRUE(std::equal(seen[0], seen[0] + 1000, seen[i])) << i;
}
