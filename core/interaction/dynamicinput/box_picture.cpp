/*
 * Measures boxes of text and paints them into one image with transparent gaps. A painter reads
 * font, colours and scaled sizes once, when it is built, and keeps them for the whole picture.
 * Places are worked out first, because the image needs its size before anything is painted, and
 * the same places go back to the caller. Layout counts y from the upper edge, but image rows and
 * baselines count from the lower one, so each step that paints turns y over.
 */
#include "dynamicinput/box_picture.h"

#include <algorithm>
#include <array>

#include "application/ZrApColorSettings.h"
#include "display/display_services.h"
#include "fonts/ZrFontHandle.h"
#include "graphics/picture_text.h"
#include "variables/system_variables.h"
#include "viewaids/axis_tints.h"
#include "viewaids/viewport_colours.h"

namespace
{
// Alpha is the top byte of a pixel and red the lowest.
constexpr unsigned opaque = 0xFF000000;

struct Area {
    int left, top, width, height; // from above
};

// Pixels of this screen for what is so many on a usual one.
int scaled(int pixels)
{
    // The fraction is cut off: at a scaling of 1.25, 13 becomes 16 and 3 stays 3.
    return static_cast<int>(static_cast<float>(pixels) * zredGetDpiScalingValue());
}

class Painter
{
public:
    explicit Painter(const ZrViewport& viewport)
        : m_font(ZrFontHandle::ofProgram()), m_size(scaled(usualSize + getSysVarInt(L"TOOLTIPSIZE")))
    {
        const auto colour = [&](unsigned first) {
            return opaque | settingFor(colourContext(viewport), first);
        };
        m_text = colour(InterfaceColour::ModelTipText);
        m_frame = colour(InterfaceColour::ModelTipFrame);
        const unsigned paper = settingFor(colourContext(viewport), InterfaceColour::ModelTipBackground);
        const bool hasTints = settingFor(colourContext(viewport), InterfaceColour::ModelTipTint);
        // Full transparency still leaves 20 percent of the paper: a setting of 50 gives 100 - 40 =
        // 60, and 100 gives 20.
        const unsigned opacity = 100 - static_cast<unsigned>(getSysVarInt(L"TOOLTIPTRANSPARENCY")) * 80 / 100;
        // Dividing comes first, as opaque times a percentage would overflow 32 bits. The mask then
        // drops what spills into the colour bytes: 60 gives 42781900 * 60 = 2566914000, of which
        // alpha 0x98 remains.
        const auto paperOf = [&](unsigned tint) { return (opaque / 100 * opacity & opaque) | tint; };
        m_paper = paperOf(paper);
        // Each axis has a valid paper even when tints are off, so paint needs no check of the
        // setting.
        m_tints.fill(m_paper);
        for (std::size_t axis = 0; axis < m_tints.size() && hasTints; ++axis)
            m_tints[axis] = paperOf(getTintForXYZColors(paper)[axis]);
    }

    int lineHeight() const
    {
        return static_cast<int>((m_font.ascent() + m_font.descent()) * m_size) + 2 * m_margin;
    }
    // Room for the sign comes on top of the least width, so a sign never eats into the text.
    // Unscaled, a text of 30 with margins of 4 makes 38; a least width of 50 raises that to 50,
    // and a lock to 62.
    int widthOf(const InputBox& box) const
    {
        const int text = box.text.empty() ? 0 : zr::inkBox(box.text.c_str(), m_font, m_size).width();
        return std::max(text + 2 * m_margin, scaled(box.leastWidth)) +
               (box.isLocked || box.hasOptions ? m_sign : 0);
    }
    void paint(Imvel::Image& picture, const InputBox& box, const Area& area) const;
    Imvel::Image tip(const std::vector<ZrString>& lines) const;

private:
    static constexpr int usualSize = 13; // of the letters, in pixels
    static void fill(Imvel::Image& picture, const Area& area, unsigned colour);
    void paintSign(Imvel::Image& picture, const InputBox& box, const Area& area, unsigned colour) const;

    const ZrFontHandle& m_font;
    const double m_size;
    const int m_margin = scaled(4), m_sign = scaled(12); // room for a lock or an arrow
    unsigned m_text, m_frame, m_paper;
    std::array<unsigned, 3> m_tints{}; // the paper of coordinates
};

// Replaces pixels without blending and doesn't clip, so the area must lie within the picture. In a
// picture 20 high, y = 0 from above is row 19.
void Painter::fill(Imvel::Image& picture, const Area& area, unsigned colour)
{
    for (int y = area.top; y < area.top + area.height; ++y)
        std::fill_n(picture.row(picture.height() - 1 - y) + area.left, area.width, colour);
}

void Painter::paint(Imvel::Image& picture, const InputBox& box, const Area& area) const
{
    constexpr unsigned white = 0xFFFFFFFF, black = opaque, red = opaque | 0xFF;
    // Relies on the order of InputBox::Look: Focused and all after it are open, with black on
    // white. Warning comes before it and keeps the paper of a tip, though its frame is red like
    // that of Refused.
    const bool isOpen = box.look >= InputBox::Focused;
    const bool isWrong = box.look == InputBox::Refused || box.look == InputBox::Warning;
    const unsigned ink = isOpen ? black : m_text;
    fill(picture, area, isWrong ? red : m_frame);
    // Leaves one pixel of the first fill on each side, which is the frame.
    fill(picture, {area.left + 1, area.top + 1, area.width - 2, area.height - 2},
         isOpen         ? white
         : box.axis < 0 ? m_paper
                        : m_tints[static_cast<std::size_t>(box.axis)]);
    int end = area.left + m_margin;
    if (!box.text.empty()) {
        const PixelRect inked = zr::inkBox(box.text.c_str(), m_font, m_size);
        // Counted from the lower edge of the picture: with a height of 40, an area from 0 to 20, a
        // margin of 4 and a descent of 3, it is 40 - 0 - 20 + 4 + 3 = 27.
        const double baseline =
            picture.height() - area.top - area.height + m_margin + m_font.descent() * m_size;
        // Taking off x1 makes the ink itself, not the pen, begin at the margin.
        zr::paintText(picture, box.text.c_str(), m_font, m_size, end - inked.x1, baseline, ink);
        end += inked.width() + 1;
    }
    // The caret follows the last ink, or stands at the margin when the box is empty.
    if (box.look == InputBox::Typing || box.look == InputBox::Refused)
        fill(picture, {end, area.top + m_margin, 1, area.height - 2 * m_margin}, ink);
    if (box.isLocked || box.hasOptions)
        paintSign(picture, box, area, ink);
}

Imvel::Image Painter::tip(const std::vector<ZrString>& lines) const
{
    // Neighbouring lines share one margin: with a line height of 24 and a margin of 4, two lines
    // need 2 * 20 + 4 = 44.
    const int row = lineHeight() - m_margin, height = row * static_cast<int>(lines.size()) + m_margin;
    int width = 0;
    // Measured from the pen to the right end of the ink, since the text is painted below with its
    // pen at the margin.
    for (const ZrString& line : lines)
        width = std::max(width, zr::inkBox(line.c_str(), m_font, m_size).x2 + 1 + 2 * m_margin);
    Imvel::Image picture(width, height, 0);
    fill(picture, {0, 0, width, height}, m_frame);
    fill(picture, {1, 1, width - 2, height - 2}, m_paper);
    double baseline = height - m_margin - m_font.ascent() * m_size;
    for (const ZrString& line : lines) {
        zr::paintText(picture, line.c_str(), m_font, m_size, m_margin, baseline, m_text);
        baseline -= row;
    }
    return picture;
}

// Draws in the strip that widthOf has added at the right end. A lock and an arrow share that
// strip, so a locked box with options shows the lock alone.
void Painter::paintSign(Imvel::Image& picture, const InputBox& box, const Area& area, unsigned colour) const
{
    const int left = area.left + area.width - m_sign, middle = area.top + area.height / 2;
    const auto paint = [&](int x, int y, int width, int height, unsigned with) {
        fill(picture, {left + scaled(x), middle + scaled(y), scaled(width), scaled(height)}, with);
    };
    if (box.isLocked) { // a padlock
        paint(2, -4, 5, 4, colour);
        // Hollows out the block painted just before, leaving a bow one unit thick; the order
        // matters.
        paint(3, -3, 3, 3, m_paper);
        paint(1, 0, 7, 5, colour);
        return;
    }
    // Each row starts one pixel further right and is two shorter: 7, 5, 3, 1 at a scaling of 1.
    for (int i = 0; i < scaled(4); ++i) // an arrow down
        fill(picture, {left + scaled(1) + i, middle - scaled(2) + i, scaled(7) - 2 * i, 1}, colour);
}
} // namespace

BoxPicture paintBoxes(const ZrViewport& viewport, const std::vector<InputBox>& row,
                      const std::vector<InputBox>& column)
{
    const Painter painter(viewport);
    const int line = painter.lineHeight(), gap = scaled(3);
    BoxPicture picture;
    // The column starts below the row and a gap, or at the very top if there is no row.
    int left = 0, top = row.empty() ? 0 : line + gap, columnWidth = 0;
    for (const InputBox& box : column)
        columnWidth = std::max(columnWidth, painter.widthOf(box));
    for (const InputBox& box : row) {
        const int width = painter.widthOf(box);
        // The corners are inclusive, hence the - 1.
        picture.row.push_back({left, 0, left + width - 1, line - 1});
        left += width + gap;
    }
    // Options touch each other and all take the width of the widest.
    for (std::size_t i = 0; i < column.size(); ++i, top += line)
        picture.column.push_back({0, top, columnWidth - 1, top + line - 1});
    // Takes back the gap behind the last box of the row. The 1 keeps the image from having no
    // width when both lists are empty. After the loop top is the lower end of the column: a line
    // of 24, a gap of 3 and two options give 27 + 48 = 75.
    picture.image = Imvel::Image(std::max({left - gap, columnWidth, 1}), column.empty() ? line : top, 0);
    const auto paint = [&](const std::vector<InputBox>& boxes, const std::vector<PixelRect>& places) {
        for (std::size_t i = 0; i < boxes.size(); ++i)
            painter.paint(picture.image, boxes[i],
                          {places[i].x1, places[i].y1, places[i].width(), places[i].height()});
    };
    paint(row, picture.row);
    paint(column, picture.column);
    return picture;
}

Imvel::Image paintTip(const ZrViewport& viewport, const std::vector<ZrString>& lines)
{
    return Painter(viewport).tip(lines);
}
