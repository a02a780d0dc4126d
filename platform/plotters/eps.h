// Encapsulated PostScript: one page that other programs place in theirs, with a small picture for those that
// can't read it.
#pragma once

#include <functional>
#include <list>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "graphics/pagesink.h"

// Black and white, the topmost row first, eight pixels a byte; bits that are set are white.
struct EpsPreview {
    int size = 0; // of each side; 0: there is none
    std::vector<unsigned char> rows;

    explicit EpsPreview(int side = 0);
    int bytesOfRow() const { return (size + 7) / 8; }
    void blacken(int x, int y); // from the upper left corner
};

struct EpsFacts {
    enum class PreviewForm { Text, Bitmap };

    std::wstring title, creator, user;
    std::string prologue; // PostScript of the user's own
    PreviewForm form = PreviewForm::Text;
};

// How a closed outline is filled: by a procedure that the prologue defines.
struct EpsFill {
    std::string name; // empty: it isn't
    std::string parameters;
    bool isOutlined = true;
};

// PostScript that stands for all that an object draws.
struct EpsFigure {
    std::vector<std::string> lines;        // none: it is drawn as usual
    double matrix[6] = {1, 0, 0, 1, 0, 0}; // from its own coordinates to steps of the page
};

// What the page asks of those who know the drawing.
struct EpsSources {
    // The PostScript font that a text is set in; empty: its letters are drawn as areas.
    std::function<std::string(const ZrFontHandle& font)> fontOf;
    std::function<std::wstring(int layer)> layerName;
    std::function<EpsFill(std::int64_t object)> fillOf;
    std::function<EpsFigure(std::int64_t object)> figureOf;
};

class EpsPage : public VrelPageSink
{
public:
    // What the drawing covers of the page, in steps: other programs cut off the rest.
    struct Area {
        double left, bottom, right, top;
    };
    EpsPage(const Area& area, double stepsPerMillimetre, EpsSources sources = {});

    void pen(const Pen& pen) override { m_pen = pen; }
    void line(double x1, double y1, double x2, double y2) override;
    void polyline(const std::vector<double>& xy) override;
    void polygon(const Loops& loops, Rule rule) override;
    void image(const Image& image) override;
    bool text(const Text& text) override;
    bool arc(const Arc& arc) override;
    void beginClip(const Loops& loops) override;
    void endClip() override;
    void object(std::int64_t key) override;
    void layer(int number) override { m_layer = number; }

    const Area& area() const { return m_area; }
    bool losesTints() const { return m_losesTints; } // on pictures
    std::string file(const EpsFacts& facts, const EpsPreview& preview);

private:
    void item(const std::string& words); // lines are broken between items
    void point(double x, double y, char operation);
    void path(const Loops& loops);
    void useColour(std::uint32_t below = white);
    void useLayer();
    void finishOutline();
    void include(const EpsFigure& figure);
    void fill(const std::vector<double>& xy);
    void useLines();
    void stroke();
    void endLine();
    std::string postScript(const EpsFacts& facts, const EpsPreview& preview) const;

    static constexpr std::uint32_t white = 0xFFFFFF;

    struct Cut {
        std::vector<double> xy;
        std::vector<int> counts;
        Rule rule;
    };
    // Where one colour is seen: within all of its cuts.
    struct Tone {
        std::vector<std::shared_ptr<const Cut>> cuts;
        Area box;
        std::uint32_t colour;
        int tints = 0; // that lie there
    };
    // The paper or a large area, and the place behind it in the file, where see-through ones change it.
    struct Ground {
        std::vector<Tone> tones; // the topmost last
        std::string* changes;
    };
    Tone toneOf(const Loops& loops, Rule rule) const;
    void addGround(Tone tone);
    void tint(const Tone& over);
    void mix(const Tone& over, Ground& ground);
    bool isLarge(const Tone& tone) const;
    void write(const Tone& tone, std::uint32_t below, std::string& part);

    const Area m_area;
    const double m_stepsPerMillimetre;
    std::list<std::string> m_parts; // before the body
    std::string m_body, m_line;
    std::vector<Ground> m_grounds;
    std::vector<Area> m_pictures;
    std::vector<std::shared_ptr<const Cut>> m_clips;
    bool m_losesTints = false;
    const EpsSources m_sources;
    std::map<std::string, std::string> m_fonts; // short names of those that are set up
    Pen m_pen, m_used;
    long m_colour = -1;
    int m_layer = -1, m_usedLayer = -1;
    bool m_isFigure = false;       // the present object is written already
    EpsFill m_fill;                // of the present object
    std::vector<double> m_outline; // what is to be filled
    bool m_hasPen = false;
    bool m_isOpen = false; // a path that goes on where the last line ended
    double m_end[2] = {0, 0};
};
