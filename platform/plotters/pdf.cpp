/*
 * Puts a PDF together in memory from pages that others draw, and finds its own marks again in
 * files on disk. The pages share one PdfFonts, which learns letters while they are drawn, so
 * drawing has to be over before bytes() runs. That closes the pages, adds their contents, pictures
 * and entries, then the fonts, and fills in the objects whose numbers were reserved. Objects notes
 * where they begin and ends the file with the table of those places and the marks for drawingOfPdf
 * and sourceOfPdf.
 */
#include "plotters/pdf.h"

#include "pal/FileSystem.h"
#include "plotters/pdf_font.h"
#include "plotters/pdf_page.h"
#include "runtime/utf8.h"

#include <zlib.h>

namespace
{

// Stands before the place of the table, near the end: who adds remarks to the file writes another end.
constexpr std::string_view writtenHere = "% Written by zorv\n", ofDrawing = "% Sheets of ",
                           ofSource = "% Source ", endOfFile = "%%EOF\n";

// Folders bear the names of customers.
std::string markOf(const ZrString& source)
{
    const std::string path = zr::toUtf8(source);
    const auto sum = crc32(0, reinterpret_cast<const Bytef*>(path.data()), static_cast<uInt>(path.size()));
    return std::string(ofSource) + printed("%08lx\n", sum);
}

// Numbered objects one after the other, and where each begins.
class Objects
{
public:
    Objects() : m_bytes("%PDF-1.4\n%\xE2\xE3\xCF\xD3\n") {}

    // Gives a number before there is a body, so that others can refer to it. Numbers count from 1,
    // as the format keeps 0 for itself. The place stays 0 until write(), which has to come before
    // finish(), or the table would point at the start of the file.
    int reserve()
    {
        m_places.push_back(0);
        return static_cast<int>(m_places.size());
    }
    void write(int number, const std::string& body)
    {
        m_places[static_cast<std::size_t>(number) - 1] = m_bytes.size();
        m_bytes += printed("%d 0 obj\n", number) + body + "\nendobj\n";
    }
    int add(const std::string& body)
    {
        const int number = reserve();
        write(number, body);
        return number;
    }
    int addStream(const std::string& head, const std::string& packed, const char* packing = "FlateDecode")
    {
        return add("<< " + head + printed(" /Filter /%s /Length %zu >>\nstream\n", packing, packed.size()) +
                   packed + "\nendstream");
    }
    std::string finish(int catalogue, int information, const ZrString& source, const ZrString& drawing)
    {
        const auto table = m_bytes.size();
        m_bytes += printed("xref\n0 %zu\n0000000000 65535 f \n", m_places.size() + 1);
        // An entry has exactly 20 bytes, the space before the line end included, because readers
        // reach the one they want by multiplying.
        for (const std::size_t place : m_places)
            m_bytes += printed("%010zu 00000 n \n", place);
        m_bytes += printed("trailer\n<< /Size %zu /Root %d 0 R /Info %d 0 R >>\n", m_places.size() + 1,
                           catalogue, information);
        if (!source.empty())
            m_bytes += markOf(source);
        // The two lines belong together: drawingOfPdf finds the second and takes the name from the
        // one right above. Without a drawing neither is written.
        if (!drawing.empty())
            m_bytes += std::string(ofDrawing) + zr::toUtf8(drawing) + '\n' + std::string(writtenHere);
        m_bytes += printed("startxref\n%zu\n", table) + std::string(endOfFile);
        // A member isn't moved out by itself; a plain return would copy the whole file.
        return std::move(m_bytes);
    }

private:
    std::string m_bytes;
    std::vector<std::size_t> m_places;
};

std::string textString(const std::wstring& text)
{
    return "<FEFF" + utf16Digits(text) + ">";
}

std::string mapOfCodes(const std::string& ranges, const char* allCodes = "<0000> <FFFF>")
{
    return "/CIDInit /ProcSet findresource begin 12 dict begin begincmap\n"
           "/CMapName /Letters def /CMapType 2 def\n"
           "1 begincodespacerange " +
           std::string(allCodes) + " endcodespacerange\n" + ranges +
           "endcmap CMapName currentdict /CMap defineresource pop end end\n";
}

struct Measures {
    int descent, ascent, capitals;
    std::string widths;
};

// Works from the inside out, since an object names others by number: program and map, descriptor,
// the font of outlines, and last the one that pages use, whose number is returned. Identity-H
// takes two bytes as the place of an outline in the program, so program, widths and map must keep
// the same order.
int addFont(Objects& objects, const std::string& name, const std::string& program, const Measures& measures,
            const std::string& codes)
{
    const int file = objects.addStream("/Subtype /CIDFontType0C", deflated(program));
    const int letters = objects.addStream("", deflated(mapOfCodes(codes)));
    const int look = objects.add(
        "<< /Type /FontDescriptor /FontName /" + name +
        printed(" /Flags 4 /FontBBox [-1000 %d 2000 %d] /ItalicAngle 0 /Ascent %d /Descent %d /CapHeight %d "
                "/StemV 80 /FontFile3 %d 0 R >>",
                measures.descent, measures.ascent, measures.ascent, measures.descent, measures.capitals,
                file));
    const int font = objects.add("<< /Type /Font /Subtype /CIDFontType0 /BaseFont /" + name +
                                 " /CIDSystemInfo << /Registry (Adobe) /Ordering (Identity) /Supplement 0 >> "
                                 "/DW 1000 /W [1 [" +
                                 measures.widths + printed("]] /FontDescriptor %d 0 R >>", look));
    return objects.add("<< /Type /Font /Subtype /Type0 /BaseFont /" + name +
                       printed("-Identity-H /Encoding /Identity-H /DescendantFonts [%d 0 R] /ToUnicode %d 0 "
                               "R >>",
                               font, letters));
}

// Nobody sees its letters. Their codes are those of UTF-16, and readers are told so.
int addUnseenFont(Objects& objects)
{
    // A code is the character itself: page 65 writes <4100> <41FF> <4100>. The 256 lines go into
    // four lists of 64, opened at pages 0, 64, 128 and 192.
    std::string codes;
    constexpr int pages = 256, mostRanges = 64; // a range stays within a page, a list is short
    for (int page = 0; page < pages; ++page) {
        if (page % mostRanges == 0)
            codes += printed("%d beginbfrange\n", mostRanges);
        codes += printed("<%02X00> <%02XFF> <%02X00>\n", page, page, page);
        if (page % mostRanges == mostRanges - 1)
            codes += "endbfrange\n";
    }
    // Without widths the 1000 of /DW counts, one em for a letter, which is what
    // PdfPage::unseenText reckons with.
    return addFont(objects, "Words", emptyFontProgram("Words"), {-200, 800, 700, {}}, codes);
}

// A name of its own for what is left of a font: six letters.
std::string partOf(const std::string& font, std::size_t number)
{
    // Digits of base 26 from the right, with A for 0: the number 27 gives AAAABB.
    std::string tag(6, 'A');
    for (auto letter = tag.rbegin(); letter != tag.rend(); ++letter, number /= 26)
        *letter = static_cast<char>('A' + number % 26);
    return tag + "+" + font;
}

// Its letters are small pages of their own. Readers guess from the width of its m how large the type is, and
// part words where that changes: each font has the same one, so that those with an umlaut are found as well.
int addPenFont(Objects& objects, const PdfPenFont& font)
{
    constexpr int guessedBy = PdfPenFont::lettersOfBlock + 1,
                  usualWidth = 857; // where capitals are 1000 high
    auto letters = font.letters();
    letters.push_back({guessedBy, usualWidth, printed("%d 0 0 0 0 0 d1", usualWidth)});
    std::string drawings, names, widths;
    int next = letters.front().code;
    for (const PdfPenFont::Letter& letter : letters) {
        const std::string name = letter.code == guessedBy ? "m" : printed("g%d", letter.code);
        drawings += "/" + name + printed(" %d 0 R ", objects.addStream("", deflated(letter.drawing)));
        names += printed("%d /", letter.code) + name + " ";
        // /Widths holds no codes, so gaps are filled with 0: for codes 1 and 3 it is the width of
        // 1, a 0, the width of 3. That needs rising codes, which is why the m is added last.
        for (; next < letter.code; ++next)
            widths += "0 ";
        widths += printed("%.3f ", letter.advance);
        ++next;
    }
    const int words = objects.addStream("", deflated(mapOfCodes(font.toUnicode(), "<00> <FF>")));
    return objects.add("<< /Type /Font /Subtype /Type3 /FontMatrix [0.001 0 0 0.001 0 0] /FontBBox [0 0 0 0] "
                       "/Resources << >> /CharProcs << " +
                       drawings + ">> /Encoding << /Type /Encoding /Differences [" + names +
                       "] >> /Widths [" + widths +
                       printed("] /FirstChar %d /LastChar %d /ToUnicode %d 0 R >>", letters.front().code,
                               letters.back().code, words));
}

// As the pages name them.
std::string addFonts(Objects& objects, const PdfFonts& fonts)
{
    // The names must be those that PdfPage writes into its contents: T and P with numbers that
    // count from 0 separately, and F for unseen text.
    std::string list;
    std::size_t number = 0;
    for (const PdfFont& font : fonts.all()) {
        const Measures measures{font.descent(), font.ascent(), font.capitalHeight(), font.widths()};
        const int object =
            addFont(objects, partOf(font.name(), number), font.program(), measures, font.toUnicode());
        list += printed("/T%zu %d 0 R ", number++, object);
    }
    number = 0;
    for (const PdfPenFont& font : fonts.pen.all())
        list += printed("/P%zu %d 0 R ", number++, addPenFont(objects, font));
    if (fonts.hasUnseenText)
        list += printed("/F %d 0 R ", addUnseenFont(objects));
    return list;
}

std::string resourcesOf(const PdfPage& page, Objects& objects, int fonts)
{
    std::string states, pictures;
    // The key comes from PdfPage::useAlpha: the alpha, with merging added for pens that merge. The
    // remainder takes that off again, so an alpha of 128 gives 0.5020 either way and only the
    // blend mode differs.
    for (const auto& [alpha, used] : page.alphas()) {
        const double opaque = alpha % PdfPage::merging / 255.0;
        states += printed("/A%d << /ca %.4f /CA %.4f /BM /%s >> ", alpha, opaque, opaque,
                          alpha < PdfPage::merging ? "Normal" : "Darken");
    }
    int number = 0;
    for (const PdfPage::Picture& picture : page.pictures()) {
        const auto head = printed("/Type /XObject /Subtype /Image /Width %d /Height %d /BitsPerComponent 8",
                                  picture.width, picture.height);
        std::string mask;
        // The mask is a grey picture of its own and goes first, since the colours refer to its
        // number. It stays deflated even where they are a JPEG.
        if (!picture.alphas.empty())
            mask = printed(" /SMask %d 0 R",
                           objects.addStream(head + " /ColorSpace /DeviceGray", picture.alphas));
        const int object = objects.addStream(head + " /ColorSpace /DeviceRGB" + mask, picture.colours,
                                             picture.isPhotograph ? "DCTDecode" : "FlateDecode");
        pictures += printed("/I%d %d 0 R ", number++, object);
    }
    return "<< /ExtGState << " + states + ">> /XObject << " + pictures + printed(">> /Font %d 0 R >>", fonts);
}

} // namespace

// Both stand here because the header only declares PdfFonts and PdfPage, and unique_ptr has to
// know a type in full to delete it.
PdfDocument::PdfDocument() : m_fonts(std::make_unique<PdfFonts>()) {}
PdfDocument::~PdfDocument() = default;

VrelPageSink& PdfDocument::addPage(double width, double height, double stepsPerMillimetre, double leftMargin,
                                   double lowerMargin, bool isUpsideDown)
{
    m_pages.push_back(
        std::make_unique<PdfPage>(*m_fonts, width, height, stepsPerMillimetre, leftMargin, lowerMargin));
    m_pages.back()->isUpsideDown = isUpsideDown;
    return *m_pages.back();
}

std::string PdfDocument::bytes() const
{
    Objects objects;
    // Pages refer to their tree and to the fonts, which are written only after them, so these need
    // numbers now.
    const int catalogue = objects.reserve(), tree = objects.reserve(), fonts = objects.reserve();
    std::string pages;
    for (const auto& page : m_pages) {
        page->finish();
        const int content = objects.addStream("", page->packedContent());
        const std::string resources = resourcesOf(*page, objects, fonts);
        const std::string head = printed(
            "<< /Type /Page /Parent %d 0 R /MediaBox [0 0 %.4f %.4f] /Rotate %d /Contents %d 0 R /Resources ",
            tree, page->width(), page->height(), page->isUpsideDown ? 180 : 0, content);
        pages += printed("%d 0 R ", objects.add(head + resources + " >>"));
    }
    // The argument is worked out before write() runs, so the objects that addFonts adds are
    // complete when this one notes its place.
    objects.write(fonts, "<< " + addFonts(objects, *m_fonts) + ">>"); // the pages share them
    objects.write(catalogue, printed("<< /Type /Catalog /Pages %d 0 R >>", tree));
    objects.write(tree, printed("<< /Type /Pages /Count %zu /Kids [", m_pages.size()) + pages + "] >>");
    const int information = objects.add("<< /Title " + textString(m_title) + " >>");
    return objects.finish(catalogue, information, m_source, m_drawing);
}

bool PdfDocument::write(const wchar_t* path) const
{
    return zr::replaceFile(path, bytes());
}

std::optional<ZrString> drawingOfPdf(const wchar_t* path)
{
    // Counted from the start of the mark: 18 characters for it, 10 for startxref, 6 for the last
    // line and the number with its line end, so 42 for seven digits. What is added later pushes
    // the mark beyond the limit.
    constexpr std::size_t longestEnd = 64; // "startxref", a number, "%%EOF"
    std::string bytes;
    if (!zr::readFile(path, bytes))
        return {};
    const std::size_t mark = bytes.rfind(writtenHere);
    if (mark == std::string::npos || bytes.size() - mark > longestEnd)
        return {};
    // The character at mark - 1 ends the line above, so the search for the start of that line
    // begins one before it. If it finds nothing, npos + 1 is 0, the start of the file.
    const std::size_t line = bytes.rfind('\n', mark - 2) + 1;
    const std::string before = bytes.substr(line, mark - 1 - line);
    return before.starts_with(ofDrawing) ? zr::fromUtf8(before.substr(ofDrawing.size())) : ZrString();
}

PdfSource sourceOfPdf(const wchar_t* path, const ZrString& source)
{
    std::string bytes;
    if (!zr::readFile(path, bytes) || !bytes.starts_with("%PDF"))
        return PdfSource::Same;
    const std::size_t mark = bytes.rfind(ofSource);
    // Programs that change a PDF may append to it, with an end of their own, so the first end
    // after the mark must also be the last bytes. If there is none, npos + 6 wraps round to 5,
    // less than the size of a file that holds a mark.
    if (mark == std::string::npos || bytes.find(endOfFile, mark) + endOfFile.size() != bytes.size())
        return PdfSource::Unknown;
    return bytes.compare(mark, markOf(source).size(), markOf(source)) == 0 ? PdfSource::Same
                                                                           : PdfSource::Another;
}
