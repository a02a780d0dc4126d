/*
 * Draws the frame and ruler round a text under edit and turns presses and drags on them into
 * changes of its sheet or paragraphs. Places are worked out anew from the editor at each call, and
 * sizes in pixels are multiplied by pixelSize() to keep their size on the screen. press() picks
 * the piece under the pointer and notes its offset; drag() takes back its own last step and
 * applies the piece at the new place, so that a whole drag leaves one step to undo. release() or
 * cancel() ends it. Until then draw() also shows the length being dragged.
 */
#include "texteditor/text_frame.h"

#include <algorithm>
#include <cmath>

#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbLayerTableRecord.h"
#include "display/colour_palette.h"
#include "gi/ZrGiTextStyle.h"
#include "gi/ZrGiWorldDraw.h"
#include "texteditor/IPE_Editor.h"
#include "texteditor/text_questions.h"
#include "window/ZrApView.h"
#include "window/ZrApViewImp.h"

namespace
{
// In pixels
constexpr double rulerHeight = 18, markSize = 5, reach = 6;

constexpr ZrCmEntityColor frameColor(137, 137, 137);
struct Theme {
    ZrCmEntityColor strip, ticks, marks; // of the ruler
};
constexpr Theme onDark{{60, 60, 60}, {118, 118, 118}, {204, 204, 204}},
    onLight{{235, 235, 235}, {153, 153, 153}, {80, 80, 80}};

// What the text covers is hidden by the window's own colour.
ZrCmEntityColor background()
{
    // The colour word holds red in its lowest byte, then green, then blue: 0x332211 gives red
    // 0x11, green 0x22, blue 0x33. Without a view or its colours the word is 0, which is black and
    // so picks the dark theme.
    const ZrApViewImp* const view = ZrApViewImp::getImp(curView());
    const unsigned* const colors = view ? view->getGraphicsSysColors(nullptr) : nullptr;
    const unsigned word = colors ? *colors : 0;
    return {static_cast<std::uint8_t>(word), static_cast<std::uint8_t>(word >> 8),
            static_cast<std::uint8_t>(word >> 16)};
}

// The strongest channel decides, not the average: pure blue (0, 0, 255) counts as light, a grey of
// 128 still as dark.
bool isLight(ZrCmEntityColor colour)
{
    return std::max({colour.red(), colour.green(), colour.blue()}) > 128;
}

const Theme& theme()
{
    return isLight(background()) ? onLight : onDark;
}

// Colours by number keep away from the window's; others, such as the white letters of a sign, are on a white
// sheet what they are.
bool vanishes(const ZrDbEntity& text)
{
    ZrCmEntityColor own = text.color().entityColor();
    // A colour taken from the layer has to be looked up there first, or the test for RGB below
    // would judge the reference and not the colour seen.
    if (const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(text.layerId()); layer && own.isByLayer())
        own = layer->color().entityColor();
    if (!own.isByRGB())
        return false;
    // Packs the channels in the order in which background() unpacks them; both words given to the
    // filter must agree in this.
    const auto wordOf = [](ZrCmEntityColor colour) {
        return static_cast<unsigned>(colour.blue() << 16 | colour.green() << 8 | colour.red());
    };
    unsigned apart = wordOf(own);
    // The filter works on a copy. If it moves the colour away from the window's, the two were too
    // close, and that change is the answer.
    bgfilter(&apart, wordOf(background()));
    return apart != wordOf(own);
}

// Text that would vanish gets the ruler strip of the opposite theme behind it: (60, 60, 60) in a
// light window, (235, 235, 235) in a dark one.
ZrCmEntityColor colourBehind(const ZrDbEntity& text)
{
    if (!vanishes(text))
        return background();
    return isLight(background()) ? onDark.strip : onLight.strip;
}
} // namespace

// --- Places ---

// The whole cell, so that nothing of its old text is seen.
static void growToCell(const ZrDbMText& text, TextEditor::Column& all)
{
    // Attachments run from 1 in rows of three, so the whole-number division gives row 0, 1 or 2,
    // and half of that is the share of the height above the attachment point. Attachment 5 in a
    // height of 10: 4 / 3 = 1, above = 5, so the cell reaches from 5 to -5. Dividing by 2.0 must
    // come last to keep the half.
    const double above = (text.attachment() - 1) / 3 / 2.0 * text.height();
    all.top = std::max(all.top, above);
    all.bottom = std::min(all.bottom, above - text.height());
}

TextFrame::Box TextFrame::box() const
{
    const double margin = m_editor.isCell() ? 0.25 : 0.5; // of the text's height
    TextEditor::Column all = m_editor.extent();
    if (const auto* const text = ZrDbMText::cast(&m_editor.entity()); text && m_editor.isCell())
        growToCell(*text, all);
    // Text without a column takes its height from the first placed letter, so at least one must be
    // placed by then.
    const double height =
        m_editor.hasColumn() ? m_editor.state().sheet.height : m_editor.letters().places.front().look.height;
    const ZrGeVector2d border(margin * height, margin * height);
    return {ZrGePoint2d(all.left, all.bottom) - border, ZrGePoint2d(all.right, all.top) + border};
}

bool TextFrame::hasRuler() const
{
    return m_editor.hasColumn() && m_editor.isOn(TextSetting::Ruler);
}

TextFrame::Box TextFrame::ruler() const
{
    const Box frame = box();
    // Stands on the frame's upper edge and is worked out whether or not the ruler is shown; ask
    // hasRuler() before drawing or hitting it.
    return {{frame.low.x, frame.high.y}, {frame.high.x, frame.high.y + rulerHeight * m_editor.pixelSize()}};
}

std::array<ZrGePoint2d, 4> TextFrame::corners() const
{
    const Box frame = box();
    const double top = hasRuler() ? ruler().high.y : frame.high.y;
    // Anticlockwise from the lower left. contains() relies on this order when it takes the first
    // and third as opposite corners.
    return {frame.low, {frame.high.x, frame.low.y}, {frame.high.x, top}, {frame.low.x, top}};
}

bool TextFrame::contains(ZrGePoint2d at) const
{
    const auto [low, right, high, left] = corners();
    return at.x >= low.x && at.x <= high.x && at.y >= low.y && at.y <= high.y;
}

// Where the text is attached stays: the other side moves.
double TextFrame::endOfWidth() const
{
    // The text is attached at x = 0. A width of 100 reaches from 0 to 100 when attached at the
    // left, giving 100; from -100 to 0 at the right, giving -100; from -50 to 50 in the centre,
    // giving 50. Callers read the sign as the side that moves. With several columns their common
    // extent counts, not one column.
    const bool hasColumns = m_editor.state().sheet.columns.kind != TextColumns::None;
    const TextEditor::Column all = hasColumns ? m_editor.extent() : m_editor.column();
    return all.right > 0 ? all.right : all.left;
}

int TextFrame::columnAbove(ZrGePoint2d at) const
{
    const TextColumns& form = m_editor.state().sheet.columns;
    const double near = reach * m_editor.pixelSize();
    const Box frame = box();
    if (!m_editor.hasColumn() || form.kind == TextColumns::None || std::fabs(at.y - frame.low.y) > near ||
        at.x < frame.low.x || at.x > frame.high.x)
        return -1;
    const std::vector<TextEditor::Column> columns = m_editor.columns();
    // Without heights of their own the columns share one, so 0 stands for them all. Otherwise the
    // first column that does not end left of the point is taken: a point in the gap belongs to the
    // column after it, and the last column takes the rest.
    int column = 0;
    while (!form.heights.empty() && column + 1 < static_cast<int>(columns.size()) &&
           at.x > columns[static_cast<std::size_t>(column)].right)
        ++column;
    return column;
}

double& TextFrame::heightOf(TextEditor::Sheet& sheet, int column) const
{
    // The reference points into the sheet passed in, so writing to it changes that copy until the
    // caller hands it to the editor. A height of 0 or less means that none is set, as in entries
    // just added by resize(); it is then filled with what the column measures now, so that a drag
    // starts from what is seen.
    const auto at = static_cast<std::size_t>(column);
    std::vector<double>& own = sheet.columns.heights;
    if (!own.empty() && at >= own.size())
        own.resize(at + 1);
    double& height = own.empty() ? sheet.columnHeight : own[at];
    if (height <= 0) {
        const TextEditor::Column now = m_editor.columns()[at];
        height = now.top - now.bottom;
    }
    return height;
}

std::vector<TextFrame::Mark> TextFrame::marks() const
{
    const zr::ParagraphForm form = m_editor.paragraph();
    const TextEditor::Column column = m_editor.column();
    const double height = m_editor.state().sheet.height;
    // Indents and tabs are counted in text heights, the first line from the left indent: with a
    // height of 2.5, a left indent of 2 and a first indent of -1 the marks stand 5 and 2.5 from
    // the column's edge. press() finds a tab by its index less three, so these three must stay in
    // front and the tabs in their own order.
    std::vector<Mark> marks{{Piece::FirstLine, column.left + (form.leftIndent + form.firstIndent) * height},
                            {Piece::Left, column.left + form.leftIndent * height},
                            {Piece::Right, column.right - form.rightIndent * height}};
    for (const zr::TabStop& tab : form.tabs)
        marks.push_back({Piece::Tab, column.left + tab.place * height});
    return marks;
}

// --- Picture ---

void TextFrame::line(ZrGiWorldDraw& draw, ZrGePoint2d from, ZrGePoint2d to) const
{
    const ZrGePoint3d ends[] = {m_editor.letters().at(from), m_editor.letters().at(to)};
    draw.geometry().polyline(2, ends);
}

void TextFrame::polygon(ZrGiWorldDraw& draw, const std::vector<ZrGePoint2d>& corners) const
{
    std::vector<ZrGePoint3d> points;
    for (const ZrGePoint2d corner : corners)
        points.push_back(m_editor.letters().at(corner));
    draw.geometry().polygon(static_cast<int>(points.size()), points.data());
}

void TextFrame::draw(ZrGiWorldDraw& draw) const
{
    const auto drawBox = [&](const Box& box) {
        polygon(draw, {box.low, {box.high.x, box.low.y}, box.high, {box.low.x, box.high.y}});
    };
    // What comes later covers what came before: the hiding box, the ruler, then the outlines. Fill
    // and colour stay set until changed, so filling has to be switched off before the frame, or it
    // would hide what lies inside.
    draw.subEntityTraits().setFillType(kFilled);
    draw.subEntityTraits().setTrueColor(colourBehind(m_editor.entity()));
    if (m_editor.isOn(TextSetting::Background) || m_editor.needsBackground())
        drawBox(box());
    if (hasRuler()) {
        draw.subEntityTraits().setTrueColor(theme().strip);
        drawBox(ruler());
        drawRuler(draw);
    }
    draw.subEntityTraits().setFillType(kNotFilled);
    draw.subEntityTraits().setTrueColor(frameColor);
    drawBox(box());
    drawColumns(draw);
    if (m_piece != Piece::None) {
        draw.subEntityTraits().setTrueColor(theme().marks);
        drawValue(draw);
    }
}

void TextFrame::drawRuler(ZrGiWorldDraw& draw) const
{
    draw.subEntityTraits().setTrueColor(theme().ticks);
    drawTicks(draw);
    draw.subEntityTraits().setTrueColor(theme().marks);
    for (const Mark& mark : marks())
        drawMark(draw, mark);
    drawGrip(draw);
}

// In round steps of the drawing's units, each fifth one higher.
void TextFrame::drawTicks(ZrGiWorldDraw& draw) const
{
    constexpr double closest = 8, low = 0.2, high = 0.45; // pixels; of the ruler's height
    constexpr int most = 1000, group = 5;
    const TextEditor::Column column = m_editor.column();
    const Box strip = ruler();
    // Starts at the power of ten not above 8 pixels and doubles until the ticks are at least that
    // far apart, which ends below 16. With 0.3 units to a pixel, 8 pixels are 2.4 units: the step
    // goes 1, 2, 4, about 13 pixels.
    double step = std::pow(10, std::floor(std::log10(closest * m_editor.pixelSize())));
    while (step < closest * m_editor.pixelSize())
        step *= 2;
    const double height = strip.high.y - strip.low.y;
    // The limit keeps a very wide column from costing endless lines. Each place is multiplied out,
    // not summed, so that rounding errors don't pile up.
    for (int i = 0; i < most && column.left + i * step <= column.right; ++i) {
        const double x = column.left + i * step;
        line(draw, {x, strip.low.y}, {x, strip.low.y + (i % group ? low : high) * height});
    }
}

void TextFrame::drawMark(ZrGiWorldDraw& draw, const Mark& mark) const
{
    const Box strip = ruler();
    const double size = markSize * m_editor.pixelSize(), x = mark.x;
    // The first line's mark hangs from the upper edge, the others rise from the lower one. press()
    // tells them apart by the half of the ruler that is hit, so moving a mark to the other half
    // means changing the test there too.
    if (mark.piece == Piece::FirstLine) {
        polygon(draw, {{x - size, strip.high.y}, {x + size, strip.high.y}, {x, strip.high.y - 1.5 * size}});
    } else if (mark.piece == Piece::Tab) {
        const double low = strip.low.y + size / 2, thick = 2 * m_editor.pixelSize();
        polygon(draw, {{x, low}, {x + thick, low}, {x + thick, low + 2 * size}, {x, low + 2 * size}});
        polygon(draw, {{x, low}, {x + 1.5 * size, low}, {x + 1.5 * size, low + thick}, {x, low + thick}});
    } else {
        polygon(draw, {{x - size, strip.low.y}, {x + size, strip.low.y}, {x, strip.low.y + 1.5 * size}});
    }
}

// At the lower corner of the side that can be dragged.
void TextFrame::drawGrip(ZrGiWorldDraw& draw) const
{
    const Box frame = box();
    const bool isRight = endOfWidth() > 0;
    const double size = 2 * markSize * m_editor.pixelSize(), x = isRight ? frame.high.x : frame.low.x;
    polygon(draw, {{x, frame.low.y}, {x, frame.low.y + size}, {x + (isRight ? -size : size), frame.low.y}});
}

// Lines between them
void TextFrame::drawColumns(ZrGiWorldDraw& draw) const
{
    const std::vector<TextEditor::Column> columns = m_editor.columns();
    const Box frame = box();
    for (std::size_t i = 1; i < columns.size(); ++i) {
        // In the middle of the gap: columns from 0 to 40 and from 45 to 85 are parted at 42.5.
        const double x = (columns[i - 1].right + columns[i].left) / 2;
        line(draw, {x, frame.low.y}, {x, frame.high.y});
    }
}

// Beside the mark
void TextFrame::drawValue(ZrGiWorldDraw& draw) const
{
    constexpr double height = 11, above = 5; // pixels
    const double pixel = m_editor.pixelSize();
    const zr::PlacedLetters& letters = m_editor.letters();
    ZrGiTextStyle style;
    style.setFonts(m_editor.look().fonts);
    style.setTextSize(height * pixel);
    const ZrString value = ZrString::format(L"%.12q0", m_value);
    // A width is counted from the first column, since all columns share it; indents and tabs count
    // from the column being edited.
    const double left = m_piece == Piece::Width ? m_editor.columns().front().left : m_editor.column().left;
    const ZrGePoint2d at = m_piece == Piece::Height
                               ? ZrGePoint2d(left, box().low.y + above * pixel)
                               : ZrGePoint2d(left + m_value, ruler().high.y + above * pixel);
    draw.geometry().text(letters.at(at), letters.x.crossProduct(letters.y), letters.x, value.c_str(),
                         static_cast<int>(value.size()), true, style);
}

// --- Dragging ---

bool TextFrame::isOnBorder(ZrGePoint2d at) const
{
    // The reach goes below the frame but not above it, so that a press on the ruler near that side
    // still finds its marks.
    const double near = reach * m_editor.pixelSize();
    const Box frame = box();
    const double side = endOfWidth() > 0 ? frame.high.x : frame.low.x;
    return m_editor.hasColumn() && std::fabs(at.x - side) <= near && at.y >= frame.low.y - near &&
           at.y <= frame.high.y;
}

bool TextFrame::doubleClick(ZrGePoint2d at)
{
    constexpr double spare = 0.01; // of the text's height, so that no line breaks at its own width
    if (isOnBorder(at)) {
        TextEditor::Sheet sheet = m_editor.state().sheet;
        // With several columns the width is left as it is; the double click still counts as
        // handled.
        if (sheet.columns.kind == TextColumns::None)
            sheet.width = m_editor.longestLine() + spare * sheet.height;
        m_editor.change(sheet);
        return true;
    }
    if (!hasRuler() || at.y < ruler().low.y)
        return false;
    m_editor.ask(askIndents);
    return true;
}

bool TextFrame::press(ZrGePoint2d at)
{
    if (!m_editor.hasColumn())
        return false;
    const double near = reach * m_editor.pixelSize();
    const Box strip = ruler();
    // Must be cleared here: left over from an earlier drag, it would make the first movement undo
    // a finished step.
    m_hasChanged = false;
    if (isOnBorder(at)) {
        m_piece = Piece::Width;
        // Keeps the side from jumping to the pointer: pressed at 98 with the side at 100, the
        // offset is 2, and a pointer at 110 gives 112.
        m_offset = endOfWidth() - at.x;
        return true;
    }
    m_column = columnAbove(at);
    if (m_column >= 0) {
        TextEditor::Sheet sheet = m_editor.state().sheet;
        m_piece = Piece::Height;
        // Height grows as the pointer goes down, so the sum of both is kept and y taken from it
        // later. Height 30 pressed at y = -30 gives 0; at y = -40 the height is 40.
        m_offset = heightOf(sheet, m_column) + at.y;
        return true;
    }
    if (!hasRuler() || at.y < strip.low.y || at.y > strip.high.y || at.x < strip.low.x || at.x > strip.high.x)
        return false;
    m_piece = Piece::Tab; // a new one where no mark stands
    m_offset = 0;
    m_tabLetters = zr::TabStop::Begin;
    m_otherTabs = m_editor.paragraph().tabs;
    // Held in a variable because a tab's index is worked out below from the address of its mark.
    const std::vector<Mark> all = marks();
    const bool isHigh = at.y > (strip.low.y + strip.high.y) / 2;
    for (const Mark& mark : all)
        if (std::fabs(mark.x - at.x) <= near && (mark.piece == Piece::FirstLine) == isHigh) {
            m_piece = mark.piece;
            m_offset = mark.x - at.x;
            if (mark.piece == Piece::Tab) { // tabs stand behind the three others
                const auto tab = m_otherTabs.begin() + (&mark - all.data() - 3);
                // Read before the erasing, which makes the iterator invalid.
                m_tabLetters = tab->letters;
                m_otherTabs.erase(tab);
            }
            return true;
        }
    // A new tab is set at once, while a mark that was hit waits for the first movement.
    return drag(at);
}

bool TextFrame::drag(ZrGePoint2d at)
{
    if (m_piece == Piece::None)
        return false;
    if (m_hasChanged)
        m_editor.undo(); // one step in all
    // False when nothing changed; then the next movement must not undo, or it would take back an
    // earlier step of the user's.
    m_hasChanged = apply(at);
    return true;
}

bool TextFrame::cancel()
{
    if (m_piece == Piece::None)
        return false;
    if (m_hasChanged)
        m_editor.undo();
    release();
    return true;
}

bool TextFrame::apply(ZrGePoint2d at)
{
    switch (m_piece) {
    case Piece::Width: return applyWidth(at.x + m_offset);
    case Piece::Height: return applyHeight(m_offset - at.y);
    default: return applyToParagraphs({at.x + m_offset, at.y});
    }
}

// Columns share it.
bool TextFrame::applyWidth(double x)
{
    const std::vector<TextEditor::Column> columns = m_editor.columns();
    // Centred text grows on both sides of its attachment, so the width is twice the distance to
    // the side: dragged to 60 it is 120.
    const bool isCentred = columns.front().left < 0 && endOfWidth() > 0;
    const double width = (endOfWidth() > 0 ? x : -x) * (isCentred ? 2 : 1);
    TextEditor::Sheet sheet = m_editor.state().sheet;
    m_value = std::max(width, sheet.height);
    if (TextColumns& form = sheet.columns; form.kind == TextColumns::None) {
        sheet.width = m_value;
    } else {
        const double count =
            form.kind == TextColumns::Static ? form.count : static_cast<double>(columns.size());
        // Solves count * width + (count - 1) * gutter = whole for the width. A whole of 100 in
        // three columns with gutters of 5 gives 105 / 3 - 5 = 30, and 3 * 30 + 2 * 5 = 100. No
        // column gets narrower than a text height.
        form.width = std::max((m_value + form.gutter) / count - form.gutter, sheet.height);
    }
    return m_editor.change(sheet);
}

bool TextFrame::applyHeight(double height)
{
    TextEditor::Sheet sheet = m_editor.state().sheet;
    m_value = heightOf(sheet, m_column) = std::max(height, sheet.height);
    return m_editor.change(sheet);
}

bool TextFrame::applyToParagraphs(ZrGePoint2d at)
{
    constexpr double steps = 4; // in a height of the text: nobody hits a place exactly
    const TextEditor::Column column = m_editor.column();
    const double height = m_editor.state().sheet.height, width = (column.right - column.left) / height;
    // Rounds to quarters of a text height: 7.3 from the edge at a height of 2 is 3.65, times 4 is
    // 14.6, rounded to 15, so 3.75. The inner max keeps the upper bound from falling below the
    // lower, which clamp does not allow.
    const double value =
        std::clamp(std::round((at.x - column.left) / height * steps) / steps, 0.0, std::max(width, 0.0));
    m_value = value * height;
    const Box strip = ruler();
    const double away = strip.high.y - strip.low.y; // so far from the ruler a tab is taken off
    const bool isOnRuler = at.y > strip.low.y - away && at.y < strip.high.y + away;
    std::vector<zr::TabStop> tabs = m_otherTabs;
    // Put in by place to keep the tabs sorted, behind one at the same place. Every movement starts
    // from the other tabs, so a tab pulled off the ruler returns when the pointer does.
    if (isOnRuler && value > 0)
        tabs.insert(std::ranges::upper_bound(tabs, value, {}, &zr::TabStop::place), {value, m_tabLetters});
    return m_editor.changeParagraphs([&](zr::ParagraphForm& form) {
        switch (m_piece) {
        // Counted from the left indent and so below 0 when the first line hangs out: a left indent
        // of 2 dragged to 0.5 gives -1.5.
        case Piece::FirstLine: form.firstIndent = value - form.leftIndent; break;
        case Piece::Left:
            form.firstIndent += form.leftIndent - value; // the first line stays
            form.leftIndent = value;
            break;
        case Piece::Right: form.rightIndent = width - value; break;
        default: form.tabs = tabs; break;
        }
    });
}
