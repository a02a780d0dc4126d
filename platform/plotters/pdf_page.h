#pragma once

#include <map>
#include <string>
#include <vector>

#include "geometry/points.h"
#include "graphics/pagesink.h"
#include "plotters/packed_stream.h"

class PdfFonts;

// What is drawn on one page, in the operators of the format.
class PdfPage : public VrelPageSink
{
public:
    struct Picture {
        int width, height;
        std::string colours, alphas; // packed; alphas empty: opaque
        bool isPhotograph = false;   // so its colours are packed as JPEG
    };

    bool isUpsideDown = false; // as readers show it

    PdfPage(PdfFonts& fonts, double width, double height, double stepsPerMillimetre, double leftMargin,
            double lowerMargin);

    void pen(const Pen& pen) override { m_pen = pen; }
    void line(double x1, double y1, double x2, double y2) override;
    void polyline(const std::vector<double>& xy) override;
    void polygon(const Loops& loops, Rule rule) override;
    void image(const Image& image) override;
    void beginClip(const Loops& loops) override;
    void endClip() override;
    void unseenText(const Text& text) override;
    bool text(const Text& text) override;
    bool penText(const PenText& text) override;

    void finish();
    double width() const { return m_width; } // points
    double height() const { return m_height; }
    const std::string& packedContent() const { return m_packed; }
    // Named /A and their value: how opaque, and `merging` where the darker colour is seen.
    static constexpr int merging = 256;
    const std::map<int, bool>& alphas() const { return m_alphas; }
    const std::vector<Picture>& pictures() const { return m_pictures; } // named /I and their place

private:
    void beginLine(ZrGePoint2d start);
    void lineTo(ZrGePoint2d end);
    void number(double steps);
    void point(double x, double y, char operation);
    void path(const Loops& loops);
    bool gather(const Loops& loops); // false: it needs a path of its own
    void add(const std::string& words)
    {
        m_content.bytes += words;
        m_content.passOn();
    }
    void addText(const std::string& font, bool isSeen, const Text& text, double letters,
                 const std::string& shown);
    void useForLines();
    void useForFills();
    void useAlpha();
    void stroke(); // what has been gathered
    void forgetState();

    PdfFonts& m_fonts;
    double m_width, m_height;
    PackedStream m_content;
    std::string m_packed;
    Pen m_pen;     // wanted
    Pen m_linePen; // in force for lines
    bool m_hasLinePen = false;
    long m_fillColour = -1;
    int m_alpha = -1;
    int m_gathered = 0; // lines of the path that isn't drawn yet, or corners of its areas
    bool m_gathersAreas = false;
    int m_inOutline = 0;        // of these, those that go on from one another
    ZrGePoint2d m_start, m_end; // of them
    std::map<int, bool> m_alphas;
    std::vector<Picture> m_pictures;
};

[[gnu::format(printf, 1, 2)]] std::string printed(const char* format, ...);
std::string deflated(const std::string& bytes);
std::string utf16Digits(const std::wstring& text); // hexadecimal: nothing in it needs escaping
