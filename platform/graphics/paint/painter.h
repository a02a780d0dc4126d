// Paints the kept drawing into a picture. Colours, widths and visibility are resolved here, so a
// layer's new colour or a zoom needs no new graphics.
#pragma once

#include "graphics/paint/viewports.h"
#include "graphics/raster/framebuffer.h"
#include "graphics/scene/scene.h"
#include "runtime/units.h"

#include <optional>

class VrelPageSink;

namespace zr
{

struct PenText;

// How a whole segment looks in place of its own colours.
struct Look {
    std::optional<ComplexColor> colour; // else its own
    double strength = 1;                // below it the background shines through
};

struct PaintSettings {
    static constexpr std::size_t looks = 10;
    Look look[looks];

    std::uint32_t palette[256] = {};        // 0x00RRGGBB
    std::vector<ComplexColor> layerColours; // what "by layer" means
    std::vector<std::uint8_t> layerWeights; // weight index of each layer
    bool showsWeights = false;
    bool weightsAreAnnotational = false; // a factor of millimetres on the screen, not of the drawing
    double annotationalFactor = 1;
    double pixelsPerMillimetre = 96 / zr::inch;
    bool hasPixels = true; // else lines are as wide as they are meant, also between two whole widths
    int defaultWeight = 0;
    std::vector<double> customWeights; // millimetres
    bool showsTransparency = true;
    bool smoothsLines = false;
    ComplexColor highlightColour{0xC8000000}; // none: the object's own
    int highlightPattern = 0;                 // 1 to 16; 0: even dashes
    int highlightWidth = 3;                   // pixels of a thick highlight, at least
    int usualHighlight = 3;                   // look of highlights that name none
    bool skipsImages = false;
    bool highlightsImageFrames = true; // else all of the image
    bool dragsWholeImages = true;      // else their frames
    bool mergesLines = false;
    double strength = 1; // of the main mode, as that of a look

    std::optional<std::uint32_t> colourOf(ComplexColor colour) const; // none: off, frozen, never painted
};

bool smoothsLines(const PaintSettings& settings, const Scene& scene);

struct InvertedStroke { // a vector of the layers where drawing a second time erases
    int viewport;
    int x1, y1, x2, y2;
    Pen pen;
};

// Segments that are shown a second time, moved, while they are dragged.
struct DragList {
    std::vector<SegmentId> segments;
    LogicalBox box;     // round all of them
    int dx = 0, dy = 0; // pixels
    bool isShown = false;
    // In their place, when they are turned or scaled: what they consist of, as it lies there.
    struct Turned {
        struct Piece {
            std::size_t firstWord;
            std::uint32_t length;
            LogicalBox box;
        };
        std::vector<Piece> pieces;
        std::vector<std::uint32_t> words;
        LogicalBox box;
    };
    Turned turned, next; // the second one is room for the next place
};

inline constexpr int strokeMargin = 12; // pixels that a wide or glowing stroke may reach over its box

class Painter
{
public:
    Painter(const Scene& scene, const ViewportList& viewports, const PaintSettings& settings);

    // Background and main mode inside the areas.
    void paintMain(FrameBuffer& picture, const std::vector<PixelRect>& areas);
    // One more segment on top of what is there.
    void paintSegment(FrameBuffer& picture, SegmentId id);
    // What lies over the main mode: up to what is highlighted, and all above it.
    enum class Overlays { UpToHighlights, AboveHighlights };
    static Overlays partOf(DrawingMode mode);
    void paintOverlays(FrameBuffer& picture, const std::vector<PixelRect>& areas, Overlays part,
                       const std::vector<InvertedStroke> (&strokes)[drawingModes],
                       const std::map<int, DragList>& dragged);
    int pixelWidth(int weightIndex) const;
    // The main mode as primitives; false when interrupted.
    bool writePage(VrelPageSink& sink, const std::function<bool()>& goesOn) const;

private:
    struct ResolvedPen {
        Ink ink;
        bool visible = false, onlyHighlighted = false;
        bool weightByLayer = false;
    };

    // What painting a list takes, without a look at the list itself: a million of them are read in no order
    // that the memory likes.
    struct ListWords {
        const std::uint32_t* words;
        std::uint32_t length;
        std::uint8_t look;
    };

    ListWords wordsOf(const SceneList& list, std::uint8_t look = 0) const
    {
        constexpr std::uint8_t faded = 2;
        const std::uint8_t own = m_scene.isPale(list) ? faded : list.look;
        return {m_scene.words(list), list.length, look ? look : own};
    }
    ResolvedPen resolve(const Pen& pen) const;
    double widthOf(double millimetres) const;
    double widthOfWeight(int index) const;
    // Primitives that show, each with its own look.
    template <class Visit>
    void forEachVisible(const ListWords& list, const ViewportState& viewport, Visit visit) const
    {
        const ResolvedPen* pen = nullptr;
        std::uint32_t layer = 0;
        for (std::uint32_t i = 0; i < list.length; i += 1 + entryLength(list.words[i])) {
            const auto kind = entryKind(list.words[i]);
            const auto* values = list.words + i + 1;
            if (kind == Entry::Pen)
                pen = &m_pens[values[0]];
            else if (kind == Entry::Layer)
                layer = values[0];
            else if (kind >= Entry::Vector && pen && pen->visible && !(layer & hiddenLayer)) {
                if constexpr (requires { visit.layer(layer); })
                    visit.layer(layer);
                if constexpr (requires { visit.wants(kind, values, 0U); })
                    if (!visit.wants(kind, values, entryLength(list.words[i])))
                        continue;
                visit(kind, values, entryLength(list.words[i]), inkOf(*pen, layer, list.look, viewport));
            }
        }
    }
    int strokeReach() const;
    Ink inkOf(const ResolvedPen& pen, std::uint32_t layer, int look, const ViewportState& viewport) const;
    void paintList(FrameBuffer& picture, const PixelRect& clip, const ListWords& list,
                   const ViewportState& viewport, const Highlight* highlight);
    void paintHighlighted(FrameBuffer& picture, const PixelRect& clip, const ListWords& list,
                          const ViewportState& viewport, const Highlight& highlight) const;
    void paintPenText(FrameBuffer& picture, const PixelRect& clip, const PenText& text,
                      const ViewportState& viewport, const Ink& ink) const;
    void paintEntry(FrameBuffer& picture, const PixelRect& clip, Entry kind, const std::uint32_t* words,
                    std::uint32_t length, const ViewportState& viewport, const Ink& ink) const;
    void paintHighlights(FrameBuffer& picture, const PixelRect& area, const ViewportState& viewport,
                         int index);
    void paintHighlightedEntry(FrameBuffer& picture, const PixelRect& clip, Entry kind,
                               const std::uint32_t* words, std::uint32_t length,
                               const ViewportState& viewport, const Ink& ink) const;
    // Any lists, by their boxes (logical) and what they are.
    template <class BoxAt, class WordsAt>
    void paintBands(FrameBuffer& picture, const PixelRect& area, const ViewportState& viewport,
                    std::size_t count, const BoxAt& boxAt, const WordsAt& wordsAt);
    void paintImageFrame(FrameBuffer& picture, const PixelRect& clip, const ImageRecord& image,
                         const Affine& toPixels, const ViewportState& viewport, const Ink& ink) const;
    // With another look than their own, where one is given.
    void paintBands(FrameBuffer& picture, const PixelRect& area, const ViewportState& viewport,
                    const std::vector<const SceneList*>& lists, std::uint8_t look = 0);
    void paintDragged(FrameBuffer& picture, const PixelRect& area, const ViewportState& viewport, int index,
                      const DragList& drag);
    std::uint8_t draggedLook() const;
    int lookOf(const Highlight& highlight) const;
    struct SeenLists {
        int viewport;
        LogicalBox within{INT_MIN, INT_MIN, INT_MAX, INT_MAX};
        std::vector<const SceneList*> lists = {};
    };
    void gather(std::vector<SeenLists>& seen) const; // in one walk: there may be millions
    Ink withLook(Ink ink, const Look& look, std::uint32_t background) const;

    const Scene& m_scene;
    const ViewportList& m_viewports;
    const PaintSettings& m_settings;
    std::vector<ResolvedPen> m_pens;
    bool m_showsImageFrames = false; // in place of images
    double m_strength = 1;           // of what is being painted; below it the background shines through
};

} // namespace zr
