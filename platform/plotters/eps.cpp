/*
 * Writes a drawing as one page of Encapsulated PostScript. Drawing calls become short items that
 * gather in m_line, and endLine() moves them to m_body. Layer, colour and pen are written when
 * something is drawn with them and the file doesn't have them yet. A large opaque area closes the
 * body into m_parts and leaves an empty part behind it, into which later see-through areas write
 * their mixed colours. At the end file() closes the open path and line, and postScript() joins
 * header, prologue, parts and body.
 */
#include "plotters/eps.h"

#include <algorithm>
#include <cmath>
#include <ctime>
#include <iterator>
#include <numbers>
#include <string_view>
#include <utility>

#include "gi/colour.h"
#include "plotters/pdf_page.h"
#include "runtime/units.h"
#include "runtime/utf8.h"

namespace
{

constexpr double pointsPerMillimetre = 72 / zr::inch;
constexpr int margin = 20; // points between the page and the corner of the file's coordinates

// What users redefine in a prologue of their own, and short names.
constexpr std::string_view procedures = R"(/ZORVLayer  { pop } def
/ZORVColor { setrgbcolor pop } def
)";
// `ea` puts the old matrix back before it strokes, so that an ellipse doesn't distort the line's
// width. `lf` copies a font without its FID and gives it the Latin-1 encoding, which the octal
// codes of literal() count on. `tx` scales the string to a width of 1, so its matrix says how long
// the whole text gets; a string without width isn't scaled, as that would divide by zero.
constexpr std::string_view shortNames = R"(/bd{bind def}bind def /m{moveto}bd /l{lineto}bd /s{stroke}bd
/sm{setmiterlimit}bd /gs{gsave}bd /gr{grestore}bd /cp{closepath}bd /np{newpath}bd
/sw{setlinewidth}bd /sj{setlinejoin}bd /sc{setlinecap}bd /sd{setdash}bd
/cl{clip}bd /ec{eoclip}bd /fi{fill}bd /ef{eofill}bd
/xd{exch def}bd
/ea{/to xd /from xd matrix currentmatrix exch concat np 0 0 1 from to arc setmatrix s}bd
/lf{findfont dup length dict begin {1 index /FID ne {def}{pop pop} ifelse} forall
/Encoding ISOLatin1Encoding def currentdict end definefont pop}bd
/tx{findfont setfont gs concat np 0 0 m dup stringwidth pop dup 0 gt {1 exch div 1 scale}{pop} ifelse show gr}bd
)";

// As short as it goes.
std::string number(double value, int places = 4)
{
    std::string text = printed("%.*f", places, value);
    // The decimal point stops this loop, so there must be at least one place: 12.5000 becomes
    // 12.5, and 3.0000 becomes 3. A tiny negative value ends as -0 and is turned into 0 below.
    while (text.back() == '0')
        text.pop_back();
    if (text.back() == '.')
        text.pop_back();
    return text == "-0" ? "0" : text;
}

// Comments end with their line.
std::string comment(std::wstring text)
{
    // A line break in a title would end the comment, and the rest of it would run as PostScript.
    std::erase_if(text, [](wchar_t c) { return c < ' ' || c == 127; });
    return zr::toUtf8(text.c_str());
}

// Names and texts can't get out of their brackets.
std::string literal(const std::wstring& text)
{
    constexpr std::size_t lettersOfLine = 60;
    std::string letters = "(";
    std::size_t written = 0;
    for (const wchar_t each : text) {
        // A backslash at the end of a line continues the string without adding to it, so long
        // texts can be broken here.
        if (++written % lettersOfLine == 0)
            letters += "\\\n";
        // Three octal digits, so that a digit that follows isn't taken for a part of the code: é,
        // 0xE9, becomes \351. One byte is all that fits, and text() turns away letters beyond it.
        if (each < L' ' || each > L'~')
            letters += printed("\\%03o", static_cast<unsigned>(each) & 0xFF);
        else
            letters += (each == L'(' || each == L')' || each == L'\\' ? "\\" : "") +
                       std::string(1, static_cast<char>(each));
    }
    return letters + ")";
}

std::string hexadecimal(const std::vector<unsigned char>& bytes, int perLine, std::string_view lineStart)
{
    std::string text;
    for (std::size_t i = 0; i < bytes.size(); ++i) {
        if (i % static_cast<std::size_t>(perLine) == 0)
            text += (i ? "\n" : "") + std::string(lineStart);
        // Bytes are inverted on their way out: 0xFF, eight white pixels of the preview, becomes
        // 00. Whoever wants them unchanged has to invert them before, as image() does.
        text += printed("%02x", static_cast<unsigned>(static_cast<unsigned char>(~bytes[i])));
    }
    return text + "\n";
}

std::string littleEndian(std::uint32_t value, int bytes)
{
    std::string text;
    for (int i = 0; i < bytes; ++i)
        text += static_cast<char>(value >> 8 * i);
    return text;
}

// The picture as a file of its own format, without a unit for its resolution.
std::string bitmapFile(const EpsPreview& preview)
{
    // The picture is a TIFF file: 8 bytes of header, 2 for the number of entries, 12 for each
    // entry and 4 that end the list, 170 together. The two fractions of the resolution follow at
    // 170 and 178, and the rows start at 186. A new entry moves all of these, and `entries` has to
    // grow with it.
    constexpr std::uint32_t entries = 13, headSize = 10 + 12 * entries + 4, pixelsPerInch = 30;
    constexpr int number16 = 3, number32 = 4, fraction = 5;
    struct Entry {
        int tag, type;
        std::uint32_t value;
    };
    const auto size = static_cast<std::uint32_t>(preview.size),
               bytes = static_cast<std::uint32_t>(preview.rows.size());
    // The format wants its tags in ascending order.
    const Entry all[entries] = {{255, number16, 1},
                                {256, number16, size},
                                {257, number16, size},
                                {258, number16, 1},
                                {259, number16, 1},
                                {262, number16, 1},
                                {273, number32, headSize + 16},
                                {277, number16, 1},
                                {278, number32, size},
                                {279, number32, bytes},
                                {282, fraction, headSize},
                                {283, fraction, headSize + 8},
                                {284, number16, 1}};
    std::string file = "II" + littleEndian(42, 2) + littleEndian(8, 4) + littleEndian(entries, 2);
    // With the lowest byte first, a 16-bit value sits at the start of its four-byte field, so both
    // number types can be written alike.
    for (const Entry& entry : all)
        file += littleEndian(static_cast<std::uint32_t>(entry.tag), 2) +
                littleEndian(static_cast<std::uint32_t>(entry.type), 2) + littleEndian(1, 4) +
                littleEndian(entry.value, 4);
    file += littleEndian(0, 4);
    for (int axis = 0; axis < 2; ++axis)
        file += littleEndian(pixelsPerInch, 4) + littleEndian(1, 4);
    file.append(preview.rows.begin(), preview.rows.end());
    return file;
}

// A head before the text tells where the picture lies behind it.
std::string withBitmap(const std::string& text, const EpsPreview& preview)
{
    constexpr std::uint32_t headSize = 30;
    const std::string picture = bitmapFile(preview);
    const auto length = static_cast<std::uint32_t>(text.size());
    // Six numbers of four bytes, the four bytes before them and the two after them make the 30 of
    // headSize. Offsets count from the start of the head: with 1000 bytes of text the picture
    // begins at 1030.
    return "\xC5\xD0\xD3\xC6" + littleEndian(headSize, 4) + littleEndian(length, 4) + littleEndian(0, 4) +
           littleEndian(0, 4) + littleEndian(headSize + length, 4) +
           littleEndian(static_cast<std::uint32_t>(picture.size()), 4) + "\xFF\xFF" + text + picture;
}

} // namespace

// All white at first. `size` is declared before `rows`, so bytesOfRow() can use it here already.
// Rows end at whole bytes: a side of 100 takes 13 bytes a row.
EpsPreview::EpsPreview(int side) : size(side), rows(static_cast<std::size_t>(bytesOfRow() * side), 0xFF) {}

void EpsPreview::blacken(int x, int y)
{
    // The highest bit is the leftmost pixel: x = 10 clears 0x20 in the second byte of its row.
    // Points outside are ignored.
    if (x >= 0 && y >= 0 && x < size && y < size)
        rows[static_cast<std::size_t>(y * bytesOfRow() + x / 8)] &=
            static_cast<unsigned char>(~(0x80 >> x % 8));
}

EpsPage::EpsPage(const Area& area, double stepsPerMillimetre, EpsSources sources)
    : m_area(area), m_stepsPerMillimetre(stepsPerMillimetre), m_sources(std::move(sources))
{
    // The paper is the first ground: without cuts and without end, so that a see-through area
    // finds something to mix with wherever it lies.
    addGround({{}, {-HUGE_VAL, -HUGE_VAL, HUGE_VAL, HUGE_VAL}, white});
}

void EpsPage::item(const std::string& words)
{
    constexpr std::size_t longestLine = 78;
    // An item is never split here; one that is too long by itself gets a line of its own.
    if (m_line.size() + 1 + words.size() > longestLine)
        endLine();
    if (!m_line.empty())
        m_line += ' ';
    m_line += words;
}

void EpsPage::endLine()
{
    // Whoever appends to m_body directly has to call this first, or the waiting items would land
    // behind the new text.
    if (!m_line.empty())
        m_body += m_line + "\n";
    m_line.clear();
}

void EpsPage::point(double x, double y, char operation)
{
    constexpr int places = 2; // of steps that nobody sees any more
    item(number(x, places) + " " + number(y, places) + " " + operation);
}

void EpsPage::stroke()
{
    // The path that line() leaves open takes the colour and pen that are set when it is stroked.
    // So this has to come before each change of them, and before another path begins.
    if (m_isOpen)
        item("s");
    m_isOpen = false;
}

void EpsPage::object(std::int64_t key)
{
    // The gathered outline belongs to the object before, and needs that one's fill and figure
    // state. So it is written before both are replaced.
    finishOutline();
    m_fill = m_sources.fillOf ? m_sources.fillOf(key) : EpsFill();
    const EpsFigure figure = m_sources.figureOf ? m_sources.figureOf(key) : EpsFigure();
    m_isFigure = !figure.lines.empty();
    if (m_isFigure)
        include(figure);
}

// Other programs find it by the comments around it.
void EpsPage::include(const EpsFigure& figure)
{
    // The layer is announced outside of the figure's own `gs` and `gr`. As `gr` brings the
    // graphics state back, the remembered colour and pen stay true after the figure.
    useLayer();
    stroke();
    endLine();
    m_body += "%%  Begin included image.\n";
    item("gs [");
    for (const double each : figure.matrix)
        item(number(each, 8));
    item("] concat 0 0 m");
    endLine();
    m_body += "IncludeFig\n";
    for (const std::string& line : figure.lines)
        m_body += line + "\n";
    m_body += "EndIncludeFig gr\n%%  End included image.\n";
}

// Prologues may treat layers on their own.
void EpsPage::useLayer()
{
    if (m_layer == m_usedLayer || !m_sources.layerName)
        return;
    stroke();
    m_usedLayer = m_layer;
    item(literal(m_sources.layerName(m_layer)) + " ZORVLayer");
}

// Nothing shines through in this format.
static std::uint32_t mixture(std::uint32_t colour, int alpha, std::uint32_t below)
{
    std::uint32_t sum = 0;
    for (const int shift : {16, 8, 0}) {
        const int own = static_cast<int>(colour >> shift & 0xFF),
                  other = static_cast<int>(below >> shift & 0xFF);
        // Black with an alpha of 128 over white gives 255 + (0 - 255) * 128 / 255 = 127 in each
        // channel. An alpha of 0 leaves what is below, 255 gives the colour itself.
        sum |= static_cast<std::uint32_t>(other + (own - other) * alpha / 255) << shift;
    }
    return sum;
}

void EpsPage::useColour(std::uint32_t below)
{
    const std::uint32_t mix = mixture(m_pen.colour, m_pen.alpha, below);
    const auto red = static_cast<std::uint8_t>(mix >> 16), green = static_cast<std::uint8_t>(mix >> 8),
               blue = static_cast<std::uint8_t>(mix);
    // A mix has 24 bits and can't be negative, so -1 in m_colour stands for a colour that isn't
    // known and forces it to be written.
    const long colour = mix;
    // Before the comparison, as a new layer has to be announced even if the colour stays the same.
    useLayer();
    if (colour == m_colour)
        return;
    stroke();
    m_colour = colour;
    item(printed("%d ", ZrCmEntityColor::nearestIndex(red, green, blue)) + number(red / 255.0) + " " +
         number(green / 255.0) + " " + number(blue / 255.0) + " ZORVColor");
}

void EpsPage::useLines()
{
    useColour();
    // Colour and alpha are settled by useColour(). Levelled here, they don't make the pen look
    // changed when just the colour is.
    Pen wanted = m_pen;
    wanted.colour = 0;
    wanted.alpha = 255;
    if (m_hasPen && wanted == m_used)
        return;
    stroke();
    // From the pen's own values to the codes of PostScript, where 1 is round for ends and joins
    // alike.
    constexpr int caps[] = {1, 0, 2}, joins[] = {1, 0, 2};
    item(number(wanted.width) + " sw");
    item(printed("%d sc %d sj", caps[static_cast<int>(wanted.ends)], joins[static_cast<int>(wanted.joins)]));
    std::string dashes = "[";
    // The runs end with a zero. No runs give an empty array, which is a solid line.
    for (const int* run = wanted.dashes; run && *run; ++run)
        dashes += " " + number(*run * wanted.dashUnit);
    item(dashes + " ] 0 sd");
    m_used = wanted;
    m_hasPen = true;
}

// Of an object that is filled its lines are gathered first.
void EpsPage::finishOutline()
{
    // The outline is emptied before it is drawn, and the fill is cleared afterwards, since
    // polyline() still asks for it. An empty outline is too short for polyline() and writes
    // nothing.
    polyline(std::exchange(m_outline, {}));
    m_fill = {};
}

// Lines that follow each other are one path.
void EpsPage::line(double x1, double y1, double x2, double y2)
{
    if (m_isFigure)
        return;
    if (!m_fill.name.empty()) {
        // The first line gives both of its points, later ones just their ends. So the lines of a
        // filled object must follow each other.
        if (m_outline.empty())
            m_outline = {x1, y1};
        m_outline.insert(m_outline.end(), {x2, y2});
        return;
    }
    useLines();
    // Ends are compared exactly. (0,0)-(10,0) and then (10,0)-(10,10) become one `m` and two `l`,
    // so the corner gets a proper join. useLines() has to come first: if the pen changes, it
    // strokes the path, and a new one begins here.
    if (!m_isOpen || m_end[0] != x1 || m_end[1] != y1) {
        stroke();
        point(x1, y1, 'm');
    }
    point(x2, y2, 'l');
    m_isOpen = true;
    m_end[0] = x2;
    m_end[1] = y2;
}

void EpsPage::polyline(const std::vector<double>& xy)
{
    if (xy.size() < 4 || m_isFigure)
        return;
    useLines();
    stroke();
    // A closed outline has at least four points, the last on the first. A line there and back has
    // three and stays open.
    const bool isClosed = xy.size() > 6 && xy[0] == xy[xy.size() - 2] && xy[1] == xy.back();
    if (isClosed && !m_fill.name.empty())
        return fill(xy);
    // The last point of a closed outline is left out, as `cp` draws back to the first and joins
    // them. A triangle of eight numbers gives three points.
    for (std::size_t i = 0; i + 1 < xy.size() - (isClosed ? 2 : 0); i += 2)
        point(xy[i], xy[i + 1], i == 0 ? 'm' : 'l');
    item(isClosed ? "cp s" : "s");
}

// The procedure gets points per unit in both directions, and its own parameters.
void EpsPage::fill(const std::vector<double>& xy)
{
    const std::string scale = number(pointsPerMillimetre / m_stepsPerMillimetre, 8);
    item("gs PreFill " + number(m_pen.width) + " sw 0 sj 10 sm np");
    for (std::size_t i = 0; i + 3 < xy.size(); i += 2)
        point(xy[i], xy[i + 1], i == 0 ? 'm' : 'l');
    // The inner `gs` keeps a copy of the path, since filling uses it up and DoOutline still needs
    // it. Each `gs` has its `gr` in the last item, so both have to change together.
    item(std::string(m_fill.isOutlined ? "cp gs " : "cp ") + scale + " " + scale + " DoFill");
    if (!m_fill.parameters.empty())
        item(m_fill.parameters);
    item(m_fill.name + (m_fill.isOutlined ? " EndFill gr DoOutline gr" : " EndFill gr"));
}

bool EpsPage::arc(const Arc& arc)
{
    if (m_isFigure)
        return true;
    constexpr double degrees = 180 / std::numbers::pi;
    useLines();
    stroke();
    // The matrix turns a unit circle into the ellipse: its two axes, then its centre. `ea` strokes
    // by itself, so no path stays open.
    item("[ " + number(arc.x[0]) + " " + number(arc.x[1]) + " " + number(arc.y[0]) + " " + number(arc.y[1]) +
         " " + number(arc.centre[0]) + " " + number(arc.centre[1]) + " ]");
    item(number(arc.from * degrees) + " " + number(arc.to * degrees) + " ea");
    return true;
}

// As letters of the font, as long together as they are in the drawing.
bool EpsPage::text(const Text& text)
{
    constexpr wchar_t last = 0xFF; // of the alphabet that such fonts have
    if (m_isFigure)
        return true;
    const std::string font = m_sources.fontOf ? m_sources.fontOf(*text.font) : std::string();
    // Refused before anything is written, so the caller can still draw the letters as areas.
    if (font.empty() || std::ranges::any_of(text.letters, [](wchar_t each) { return each > last; }))
        return false;
    useColour();
    stroke();
    std::string& name = m_fonts[font];
    if (name.empty()) {
        // The lookup above has already added the entry, so the first font is /ZF1. Being set up
        // once is enough, because `gr` doesn't undo a defined font.
        name = printed("/ZF%d", static_cast<int>(m_fonts.size()));
        endLine();
        m_body += "%%IncludeFont: " + font + "\n" + name + " /" + font + " lf\n";
    }
    item(literal(text.letters));
    item("[ " + number(text.along[0]) + " " + number(text.along[1]) + " " + number(text.up[0]) + " " +
         number(text.up[1]) + " " + number(text.start[0]) + " " + number(text.start[1]) + " ]");
    item(name + " tx");
    return true;
}

void EpsPage::path(const Loops& loops)
{
    std::size_t at = 0;
    item("np");
    for (const int count : loops.counts) {
        // `at` runs on through all loops, whose points lie one behind the other in `xy`. The
        // counts must not add up to more points than there are.
        for (int i = 0; i < count; ++i, at += 2)
            point(loops.xy[at], loops.xy[at + 1], i == 0 ? 'm' : 'l');
        if (count > 0)
            item("cp");
    }
}

void EpsPage::polygon(const Loops& loops, Rule rule)
{
    if (m_isFigure)
        return;
    // A see-through area isn't written at this place at all: tint() writes it behind the paper and
    // the large areas that it touches.
    const Tone tone = toneOf(loops, rule);
    if (m_pen.alpha < 255)
        return tint(tone);
    useColour();
    stroke();
    path(loops);
    item(rule == Rule::EvenOdd ? "ef" : "fi");
    if (isLarge(tone))
        addGround(tone);
}

// Small ones stay as they are where others lie over them: there are many, and letters are to be read.
bool EpsPage::isLarge(const Tone& tone) const
{
    // The longer side counts: at 40 steps per millimetre an area is large from more than 400
    // steps.
    constexpr double largestLetter = 10; // millimetres
    return std::max(tone.box.right - tone.box.left, tone.box.top - tone.box.bottom) >
           largestLetter * m_stepsPerMillimetre;
}

EpsPage::Tone EpsPage::toneOf(const Loops& loops, Rule rule) const
{
    // The box starts inside out, so that the first point sets all four sides. Without points it
    // stays so and meets nothing.
    Tone tone{m_clips, {HUGE_VAL, HUGE_VAL, -HUGE_VAL, -HUGE_VAL}, m_pen.colour};
    for (std::size_t i = 0; i + 1 < loops.xy.size(); i += 2) {
        const double x = loops.xy[i], y = loops.xy[i + 1];
        tone.box = {std::min(tone.box.left, x), std::min(tone.box.bottom, y), std::max(tone.box.right, x),
                    std::max(tone.box.top, y)};
    }
    // The own outline comes last, behind the clips in force. write() relies on this: it fills the
    // last cut and clips to the others.
    tone.cuts.push_back(std::make_shared<const Cut>(Cut{loops.xy, loops.counts, rule}));
    return tone;
}

void EpsPage::addGround(Tone tone)
{
    endLine();
    // What was written so far becomes one part, and the empty one behind it takes the changes of
    // this ground. Grounds keep pointers to their parts, which hold because a list doesn't move
    // its elements as it grows.
    m_parts.push_back(std::exchange(m_body, {}));
    m_grounds.push_back({{std::move(tone)}, &m_parts.emplace_back()});
}

static bool meet(const EpsPage::Area& a, const EpsPage::Area& b)
{
    // Areas that just touch at an edge don't meet.
    return a.left < b.right && b.left < a.right && a.bottom < b.top && b.bottom < a.top;
}

// Lines and letters lie above it, whenever they came: it colours the paper, and each large area on it.
void EpsPage::tint(const Tone& over)
{
    // write() exchanges m_body for another part, so a path or line still waiting would end up in
    // the wrong place of the file.
    stroke();
    endLine();
    for (Ground& ground : m_grounds)
        mix(over, ground);
    // The pixels of a picture can't be recoloured here, so it is just noted that a tint over one
    // gets lost.
    m_losesTints = m_losesTints || std::ranges::any_of(m_pictures, [&](const Area& picture) {
                       return meet(picture, over.box);
                   });
}

void EpsPage::mix(const Tone& over, Ground& ground)
{
    constexpr int deepest = 3; // of those that lie over each other, each doubles what is below it
    constexpr std::size_t most = 20'000;
    std::vector<Tone> mixed;
    for (const Tone& below : ground.tones) {
        // A ground has one tone, then 2, 4, 8 and 16 as see-through areas pile up on one spot. A
        // tone with four tints isn't mixed any further, and a crowded ground takes no more on its
        // tinted tones. Its untinted tone is exempt from the second limit, so each area still
        // colours the ground itself.
        if (!meet(below.box, over.box) || below.tints > deepest ||
            (below.tints > 0 && ground.tones.size() + mixed.size() >= most))
            continue;
        // Gathered apart, because adding to ground.tones would disturb the loop over it. The tones
        // run from the lowest to the topmost, so the mix of several areas is written after the
        // simpler ones and covers them.
        Tone& both = mixed.emplace_back(below);
        // Both may lie in the same clip, which is shared by pointer and needs to be cut just once.
        std::ranges::copy_if(over.cuts, std::back_inserter(both.cuts), [&](const auto& cut) {
            return std::ranges::find(below.cuts, cut) == below.cuts.end();
        });
        both.box = {std::max(below.box.left, over.box.left), std::max(below.box.bottom, over.box.bottom),
                    std::min(below.box.right, over.box.right), std::min(below.box.top, over.box.top)};
        ++both.tints;
        both.colour = mixture(m_pen.colour, m_pen.alpha, below.colour);
        write(both, below.colour, *ground.changes);
    }
    // Small areas are written, but later ones don't mix with them. This keeps the number of tones
    // down.
    if (isLarge(over))
        std::ranges::move(mixed, std::back_inserter(ground.tones));
}

void EpsPage::write(const Tone& tone, std::uint32_t below, std::string& part)
{
    // item() and path() write to m_body, so the part takes its place until the end. The colour and
    // layer known for the body don't hold there and are put aside.
    std::swap(m_body, part);
    const long colour = std::exchange(m_colour, -1);
    const int layer = std::exchange(m_usedLayer, -1);
    item("gs");
    for (const auto& cut : tone.cuts) {
        const bool isLast = cut == tone.cuts.back(), isEvenOdd = cut->rule == Rule::EvenOdd;
        if (isLast)
            useColour(below);
        path({cut->xy, cut->counts});
        // Clipping leaves the path in place, so `np` has to drop it before the next cut. Filling
        // uses it up.
        item(isLast ? (isEvenOdd ? "ef" : "fi") : (isEvenOdd ? "ec np" : "cl np"));
    }
    item("gr");
    endLine();
    m_colour = colour;
    m_usedLayer = layer;
    std::swap(m_body, part);
}

void EpsPage::beginClip(const Loops& loops)
{
    stroke();
    item("gs");
    path(loops);
    item("ec np");
    endLine();
    // Remembered for see-through areas, which may be written to places of the file outside of this
    // `gs` and then have to clip themselves.
    m_clips.push_back(std::make_shared<const Cut>(Cut{loops.xy, loops.counts, Rule::EvenOdd}));
}

void EpsPage::endClip()
{
    // What is gathered or still open belongs inside the clip, so it has to be written before `gr`.
    // Each call needs a beginClip() before it, as a clip is taken off the list unasked.
    finishOutline();
    stroke();
    endLine();
    item("gr");
    m_clips.pop_back();
    // `gr` brought back the colour and pen from before the clip, which aren't remembered here.
    // Both are written anew at their next use.
    m_colour = -1;
    m_hasPen = false;
}

namespace
{
// Columns from where to where.
using Runs = std::vector<std::pair<int, int>>;

Runs coveredRuns(const std::uint32_t* row, int width)
{
    Runs runs;
    for (int x = 0; x < width; ++x) {
        // Any alpha but 0 counts as covered. Runs end before their second number: alphas of 0, 9,
        // 9, 0, 9 give 1 to 3 and 4 to 5.
        if (row[x] >> 24 == 0)
            continue;
        if (runs.empty() || runs.back().second != x)
            runs.emplace_back(x, x);
        ++runs.back().second;
    }
    return runs;
}

// Round what isn't clear, as a path in pixels from the upper left corner: logos let photos below them
// through. Empty: all is covered, or in too many pieces.
std::string covered(const EpsPage::Image& image)
{
    constexpr int most = 20'000;
    std::string path;
    int pieces = 0;
    bool isWhole = true;
    for (int top = 0, y = 0; top < image.height && pieces < most; top = y) {
        const auto runsAt = [&](int row) {
            return coveredRuns(
                &image.pixels[static_cast<std::size_t>(row) * static_cast<std::size_t>(image.width)],
                image.width);
        };
        const Runs runs = runsAt(top);
        // Rows with the same runs become one band, so a plain rectangle takes a single box however
        // high it is.
        for (y = top + 1; y < image.height && runsAt(y) == runs;)
            ++y;
        isWhole &= runs == Runs{{0, image.width}};
        for (const auto& [from, to] : runs) {
            path += printed("%d %d %d %d box\n", from, top, to - from, y - top);
            ++pieces;
        }
    }
    return isWhole || pieces >= most ? std::string() : path;
}
} // namespace

void EpsPage::image(const Image& image)
{
    if (m_isFigure)
        return;
    stroke();
    std::vector<unsigned char> colours;
    const auto count = static_cast<std::size_t>(image.width) * static_cast<std::size_t>(image.height);
    for (std::size_t i = 0; i < count; ++i)
        for (const int shift : {16, 8, 0}) { // over white, and inverted as `hexadecimal` inverts
            const std::uint32_t pixel = image.pixels[i];
            const int colour = static_cast<int>(pixel >> shift & 0xFF), alpha = static_cast<int>(pixel >> 24);
            // The pixels must have their alpha multiplied in already; then white shows through by
            // 255 - alpha. Black with an alpha of 128 gives 255 + (0 - 128) = 127, which the pen's
            // alpha may pale further.
            colours.push_back(static_cast<unsigned char>(~(255 + (colour - alpha) * m_pen.alpha / 255)));
        }
    // PostScript places a picture in a unit square that starts at the lower left. So the origin
    // moves from the upper left corner along `down`, and the upward axis is its reverse.
    item("gs [ " + number(image.along[0]) + " " + number(image.along[1]) + " " + number(-image.down[0]) +
         " " + number(-image.down[1]) + " " + number(image.corner[0] + image.down[0]) + " " +
         number(image.corner[1] + image.down[1]) + " ] concat");
    endLine();
    // For the boxes the unit square is divided into pixels, counted downwards from its top. The
    // old matrix waits on the stack and is back before the picture is drawn; the clip lasts until
    // `gr`.
    if (const std::string path = covered(image); !path.empty())
        m_body += "/box { 4 2 roll moveto 1 index 0 rlineto 0 exch rlineto neg 0 rlineto closepath } def\n" +
                  printed("matrix currentmatrix 0 1 translate %.10g %.10g scale newpath\n", 1.0 / image.width,
                          -1.0 / image.height) +
                  path + "clip newpath setmatrix\n";
    // The negative height tells that the topmost row comes first. The operator reads its data from
    // the file itself, so the digits have to follow it directly.
    m_body += printed("/row %d string def %d %d 8 [ %d 0 0 -%d 0 %d ]\n", 3 * image.width, image.width,
                      image.height, image.width, image.height, image.height) +
              "{ currentfile row readhexstring pop } false 3 colorimage\n" + hexadecimal(colours, 35, "") +
              "gr\n";
    const double x[] = {image.corner[0], image.corner[0] + image.along[0]},
                 y[] = {image.corner[1], image.corner[1] + image.along[1]};
    // All four corners count, as the picture may be turned or slanted. tint() compares this box
    // with its areas.
    const auto [left, right] = std::minmax({x[0], x[1], x[0] + image.down[0], x[1] + image.down[0]});
    const auto [bottom, top] = std::minmax({y[0], y[1], y[0] + image.down[1], y[1] + image.down[1]});
    m_pictures.push_back({left, bottom, right, top});
}

std::string EpsPage::postScript(const EpsFacts& facts, const EpsPreview& preview) const
{
    const bool hasText = preview.size && facts.form == EpsFacts::PreviewForm::Text;
    const double scale = pointsPerMillimetre / m_stepsPerMillimetre;
    const auto points = [&](double steps) { return steps * scale + margin; };
    const std::time_t now = std::time(nullptr);
    char date[16] = "";
    std::strftime(date, sizeof date, "%Y-%m-%d", std::localtime(&now));

    std::string text = hasText ? "%!PS-Adobe-3.0 EPSF-3.0\n" : "%!PS-Adobe-2.0 EPSF-2.0\n";
    // The box is widened to whole points: a right side at 303.46 becomes 304. The blur keeps
    // rounding errors from adding a point, so 304.0000000001 stays 304.
    constexpr double lastStep = 1, blur = 1e-6; // clips end behind the last step
    text +=
        printed("%%%%BoundingBox: %.0f %.0f %.0f %.0f\n", std::floor(points(m_area.left) + blur),
                std::floor(points(m_area.bottom) + blur), std::ceil(points(m_area.right - lastStep) - blur),
                std::ceil(points(m_area.top - lastStep) - blur));
    text += "%%Title: " + comment(facts.title) + "\n%%Creator: " + comment(facts.creator) +
            "\n%%For: " + comment(facts.user) + "\n%%Pages: 1\n%%CreationDate: " + date + "\n";
    // The first font follows the name of the list, the others stand on lines that continue it.
    // Without fonts neither list appears.
    for (const char* const list : {"%%DocumentFonts: ", "%%DocumentNeededFonts: "})
        for (const auto& [font, name] : m_fonts)
            text += (font == m_fonts.begin()->first ? list : "%%+ ") + font + "\n";
    text += "%%EndComments\n";
    if (hasText) {
        constexpr int bytesOfLine = 35;
        text += printed("%%%%BeginPreview: %d %d 1 %d\n", preview.size, preview.size,
                        static_cast<int>(preview.rows.size()) / bytesOfLine + 1) +
                hexadecimal(preview.rows, bytesOfLine, "%%") + "%%EndPreview\n";
    }
    // From here on coordinates are steps of the page, as the drawing calls give them. The
    // translation comes before the scale, so that the margin is in points.
    text += "save\n" + printed("%d %d translate\n%.10g dup scale\n", margin, margin, scale);
    // The order matters: the user's prologue can replace the procedures before it, but not the
    // short names behind it, which the page relies on.
    text += std::string(procedures) + facts.prologue + std::string(shortNames) + "%%EndProlog\n%%Page: 1 1\n";
    // Contents and changes take turns in the parts, so each tint lies over its ground and under
    // all that was drawn later. What followed the last large area is still in m_body.
    for (const std::string& part : m_parts)
        text += part;
    return text + m_body + "showpage\n%%Trailer\nrestore\n%%EOF\n";
}

std::string EpsPage::file(const EpsFacts& facts, const EpsPreview& preview)
{
    // postScript() reads just the parts and the body, so nothing may be left in the open path or
    // line.
    stroke();
    endLine();
    const std::string text = postScript(facts, preview);
    return preview.size && facts.form == EpsFacts::PreviewForm::Bitmap ? withBitmap(text, preview) : text;
}
