// One line of text as it is written: codes resolved, letters measured and drawn. Its frame begins at the
// pen's start; capitals are 1 high.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "database/ZrFontDescription.h"
#include "geometry/points.h"

namespace zr
{

enum class Codes { Resolve, Literal };

struct TextRule { // a line under, over or through letters
    enum Kind { Under, Over, Through };
};

// What %% and the characters behind it stand for: a letter, or the begin or end of such a line.
struct ControlCode {
    wchar_t letter = 0; // 0: a line
    TextRule::Kind rule = TextRule::Under;
    int length = 0; // 0: there is no code
};
ControlCode readControlCode(const wchar_t* text, const wchar_t* end);

class WrittenLine
{
public:
    struct Rule : TextRule {
        Rule(Kind kind, int from, int to) : kind(kind), from(from), to(to) {}

        Kind kind;
        int from, to; // letters
        double height() const { return kind == Under ? -0.2 : kind == Over ? 1.2 : 0.5; }
    };
    struct Box {
        ZrGePoint2d low, high; // of the ink, with blanks at the end if asked for
        ZrGeVector2d advance;  // to where the next text would begin
        bool isEmpty = true;
    };

    // A length of -1 means all of it. Shorter ones come from the text editor: the complement of the length.
    WrittenLine(const wchar_t* text, int length, Codes codes);

    const std::wstring& letters() const { return m_letters; }
    const std::vector<Rule>& rules() const { return m_rules; }
    void addRule(Rule::Kind kind); // along the whole line

    Box measure(const ZrFontDescription& fonts, double tracking, bool countsBlanks) const
    {
        return measure(m_letters, fonts, tracking, countsBlanks);
    }
    static Box measure(std::wstring_view letters, const ZrFontDescription& fonts, double tracking,
                       bool countsBlanks);
    // Draws with drawStroke(points, count): open lines, or the outlines of letters, which are closed.
    template <class DrawStroke>
    void draw(const ZrFontDescription& fonts, double tracking, const DrawStroke& drawStroke) const
    {
        std::vector<ZrGePoint2d> points;
        std::vector<int> counts;
        collect(fonts, tracking, points, counts);
        const ZrGePoint2d* next = points.data();
        for (const int count : counts) {
            drawStroke(next, count);
            next += count;
        }
    }

private:
    void resolve(const wchar_t* text, int length);
    void collect(const ZrFontDescription& fonts, double tracking, std::vector<ZrGePoint2d>& points,
                 std::vector<int>& counts) const;

    std::wstring m_letters;
    std::vector<Rule> m_rules;
};

// The number of characters that such a length means.
int lengthOf(const wchar_t* text, int length);

} // namespace zr
