// What a device holds. Readers of the kept drawing (picking, clipping, previews) use it too.
#pragma once

#include "graphics/paint/damage.h"
#include "graphics/paint/painter.h"
#include "graphics/vrel.h"

#include <set>

// What lies over the finished picture.
struct SpyglassState {
    Vrel::Spyglass look;
    bool isOn = false;
    int x = 0, y = 0; // the pointer

    PixelRect place(const zr::FrameBuffer& picture) const;
    PixelRect seen(const zr::FrameBuffer& picture) const;
    void paint(zr::FrameBuffer& picture, const zr::PaintSettings& settings) const;
};

struct Vrel::State {
    State();

    void damage(int viewport, DrawingMode mode, const zr::LogicalBox& box);
    void damageViewport(int index);
    void damageAll();
    void forgetCovered();
    void damageHighlights();
    void paintLit(zr::Painter& painter);
    void add(int viewport, DrawingMode mode, const zr::Pen& pen, zr::Entry kind, const std::uint32_t* words,
             std::size_t count, const zr::LogicalBox& box);
    void addRecord(int viewport, DrawingMode mode, const zr::Pen& pen, zr::Record record,
                   const zr::LogicalBox& box);
    void addPoints(int viewport, int count, const int* xy, zr::Entry kind, const zr::Pen& pen,
                   DrawingMode mode);
    void damageDragged(int viewport);
    void addStroke(const zr::InvertedStroke& stroke, DrawingMode mode);
    void resize(int width, int height);
    void placePage(int width, int height); // without a picture: white paper
    void readPalette(const ZrGfxWin& window);

    zr::Scene scene;
    zr::ViewportList viewports;
    zr::PaintSettings settings;
    std::vector<zr::InvertedStroke> strokes[drawingModes];
    std::map<int, zr::DragList> dragged; // by viewport
    bool prunesStrokes = false;
    std::set<std::pair<int, DrawingMode>> unmerged; // viewports whose new strokes hide what they cross

    ZrGfxWin* window = nullptr;
    // The main mode alone, with what is highlighted, and with all that lies over it. Damage to one goes on to
    // the next: moving the pointer paints none of thousands of highlights anew.
    zr::FrameBuffer main, lit, screen;
    zr::Damage mainDamage, litDamage, screenDamage;
    bool keepsLit = false;            // while something is highlighted
    bool paintsAlone = false;         // what closes now lies on top of all others and damages nothing
    std::vector<Vrel::Segment> fresh; // closed last in the order, so painted on top of what is there
    SpyglassState spyglass;
    bool updatesDisabled = false;
    bool wasSmooth = false; // the last picture
    bool (*goesOn)(void*) = nullptr;
    void* goesOnData = nullptr;
};
