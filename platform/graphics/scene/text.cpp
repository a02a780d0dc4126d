/*
 * Packs a line of text into 32-bit words for a list and reads it back. textWords fits a frame to
 * the text, from its corners if they span an area and otherwise from height, rotation and slant,
 * then stores a Head followed by a word for each letter. TextRun::read unpacks those words, and
 * moveText rewrites the Head in place. All three copy the same Head layout, so they must change
 * together.
 */
#include "graphics/scene/text.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <cstring>

#include "fonts/ZrFontHandle.h"
#include "graphics/records.h"

namespace zr
{

namespace
{

// Goes to and from the words as raw bytes, so its members must stay trivially copyable. Words of
// 32 bits promise no alignment for doubles, hence memcpy and not a cast.
struct Head {
    double x, y, alongX, alongY, upX, upY;
    double tracking;
    const ZrFontHandle* font; // lives as long as the program
    TextRun::Look look;
};
constexpr std::uint32_t headWords = sizeof(Head) / sizeof(std::uint32_t);

// The caller's widths go before the font's advances: 0.5 and 0.7 with a tracking of 2 give 2.4.
double lengthOf(const TextInfo& text)
{
    double length = 0;
    for (int i = 0; i < text.length; ++i)
        length +=
            text.widths ? text.widths[i] : text.font->glyph(static_cast<char32_t>(text.text[i])).advance;
    return length * text.tracking;
}

// The corners hold whatever became of the text on its way here: leaning, mirroring, a tilted plane.
bool frameByCorners(const TextInfo& text, double length, Head& head)
{
    const auto& c = text.corners;
    const double height = text.font->ascent() + text.font->descent();
    // Cross product of the bottom and left edges. It is zero when they are parallel or have no
    // length, as with corners left at zero, and then frameByValues takes over.
    const double area = (c[1][0] - c[0][0]) * (c[3][1] - c[0][1]) - (c[1][1] - c[0][1]) * (c[3][0] - c[0][0]);
    if (!(length > 0) || !(height > 0) || area == 0)
        return false;
    head.alongX = (c[1][0] - c[0][0]) / length;
    head.alongY = (c[1][1] - c[0][1]) / length;
    head.upX = (c[3][0] - c[0][0]) / height;
    head.upY = (c[3][1] - c[0][1]) / height;
    // The corner lies a descent below the baseline: with upY 10 and a descent of 0.25, the
    // baseline starts 2.5 further up.
    head.x = c[0][0] + head.upX * text.font->descent();
    head.y = c[0][1] + head.upY * text.font->descent();
    return true;
}

void frameByValues(const TextInfo& text, Head& head)
{
    const double cosine = std::cos(text.rotation), sine = std::sin(text.rotation);
    const double along = text.flags & TextInfo::Backward ? -text.height : text.height;
    const double up = text.flags & TextInfo::UpsideDown ? -text.height : text.height;
    // Takes its sign from along, so text that runs backward leans the other way too.
    const double lean = std::tan(text.obliquing) * along;
    head.x = text.origin[0];
    head.y = text.origin[1];
    head.alongX = cosine * along * text.widthFactor;
    head.alongY = sine * along * text.widthFactor;
    head.upX = cosine * lean - sine * up;
    head.upY = sine * lean + cosine * up;
}

} // namespace

// letters points into words and lives no longer than they do; length must be at least headWords.
TextRun TextRun::read(const std::uint32_t* words, std::uint32_t length)
{
    Head head;
    std::memcpy(&head, words, sizeof head);
    return {head.x,        head.y,    head.alongX, head.alongY,       head.upX,          head.upY,
            head.tracking, head.font, head.look,   words + headWords, length - headWords};
}

std::vector<std::uint32_t> textWords(const TextInfo& text, LogicalBox& box)
{
    if (!text.font || !text.text || text.length <= 0)
        return {};
    Head head{};
    const double length = lengthOf(text);
    if (!frameByCorners(text, length, head))
        frameByValues(text, head);
    head.tracking = text.tracking;
    head.font = text.font;
    head.look = text.flags & TextInfo::OnlyFound   ? TextRun::Look::Unseen
                : text.flags & TextInfo::NotFilled ? TextRun::Look::Outlined
                                                   : TextRun::Look::Filled;
    // Tested before the box is touched, so text that is turned away leaves the caller's box as it
    // was.
    for (const double value : {head.x, head.y, head.alongX, head.alongY, head.upX, head.upY, head.tracking})
        if (!std::isfinite(value))
            return {};

    // Letters may reach a little over their box.
    constexpr double over = 0.3;
    for (const double along : {-over, length + over})
        for (const double up : {-text.font->descent() - over, text.font->ascent() + over}) {
            const auto whole = [](double value) {
                return static_cast<int>(
                    std::clamp<double>(std::lround(std::clamp(value, -4e9, 4e9)), INT_MIN + 1, INT_MAX));
            };
            box.add(whole(head.x + head.alongX * along + head.upX * up),
                    whole(head.y + head.alongY * along + head.upY * up));
        }
    std::vector<std::uint32_t> words(headWords + static_cast<std::size_t>(text.length));
    std::memcpy(words.data(), &head, sizeof head);
    std::copy_n(text.text, text.length, words.begin() + headWords);
    return words;
}

void moveText(std::uint32_t* words, const Affine& by)
{
    Head head;
    std::memcpy(&head, words, sizeof head);
    const auto turn = [&](double& x, double& y) {
        const double before = x;
        x = by.xx * x + by.xy * y;
        y = by.yx * before + by.yy * y;
    };
    // The origin is turned and shifted, the two directions only turned: doubling and moving by 5
    // takes x from 10 to 25, but alongX from 10 to 20.
    turn(head.x, head.y);
    head.x += by.x0;
    head.y += by.y0;
    turn(head.alongX, head.alongY);
    turn(head.upX, head.upY);
    std::memcpy(words, &head, sizeof head);
}

} // namespace zr
