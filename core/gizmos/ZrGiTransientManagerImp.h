// The transients of one document. Each is one segment of the display, for all viewports that show it.
#pragma once

#include <map>

#include "application/document_region.h"
#include "base/forward.h"
#include "geometry/points.h"
#include "gi/ZrGiTransientManager.h"
#include "graphics/vrel.h"

class ZrGiTransientManagerImp : public ZrGiTransientManager
{
public:
    ZrGiTransientManagerImp(); // of the current document
    ~ZrGiTransientManagerImp() override;
    ZrGiTransientManagerImp(const ZrGiTransientManagerImp&) = delete;
    ZrGiTransientManagerImp& operator=(const ZrGiTransientManagerImp&) = delete;

    bool addTransient(ZrGiDrawable* drawable, Mode mode, int order, const Viewports& viewports) override;
    bool eraseTransient(ZrGiDrawable* drawable, const Viewports& viewports) override;
    bool eraseTransients(Mode mode, int order, const Viewports& viewports) override;
    void updateTransient(ZrGiDrawable* drawable, const Viewports& viewports) override;
    bool addChildTransient(ZrGiDrawable* child, ZrGiDrawable* parent) override;
    bool eraseChildTransient(ZrGiDrawable* child, ZrGiDrawable* parent) override;
    void updateChildTransient(ZrGiDrawable* child, ZrGiDrawable* parent) override;
    int getFreeSubDrawingMode(Mode mode, int& order, const Viewports& viewports) override;

    bool shows(const ZrGiDrawable* drawable) const { return m_shown.contains(drawable); }
    void forget(const ZrGiDrawable* drawable); // it ends: only its picture is touched
    void refresh();                            // before each picture: where the view has changed
    Vrel::Segment firstAboveObjects() const;   // the lowest one that lies over the drawing; 0: none does

private:
    struct Shown {
        ZrGiDrawable* drawable = nullptr;
        Mode mode = kTransientAmongObjects;
        int order = 0;
        unsigned age = 0;
        Viewports viewports; // of a child: empty, its root has them
        ZrGiDrawable* parent = nullptr;
        std::vector<ZrGiDrawable*> children;
        Vrel::Segment segment = 0;
    };
    // What a viewport looked like when its transients were drawn.
    struct Seen {
        int view[4] = {};
        double unitsPerDisplay = 0;
        ZrGeVector3d direction;
        bool operator==(const Seen& other) const;
    };

    DestroyedDocWatcher m_document;
    ZrDisplay* const m_display;
    std::map<const ZrGiDrawable*, Shown> m_shown;
    std::map<int, Seen> m_seen;                 // by window number
    std::vector<const ZrGiDrawable*> m_waiting; // added while another one draws itself
    unsigned m_count = 0;
    bool m_isDrawing = false;

    Shown* find(const ZrGiDrawable* drawable);
    const Shown& rootOf(const Shown& shown) const;
    void draw(const ZrGiDrawable* drawable); // and its children
    void drawTree(const ZrGiDrawable* drawable);
    void drawNow(Shown& shown);
    static bool isBefore(const Shown& a, const Shown& b); // in the order from the bottom up
    std::vector<const ZrGiDrawable*> drawablesAbove(const ZrGiDrawable* drawable);
    void openSegment(const Shown& shown, DrawingMode mode) const;
    Vrel::Segment segmentBelow(const Shown& shown) const;
    Vrel::Segment lastSegmentOf(const Shown& shown) const;
    void removePicture(Shown& shown);
    void remove(const ZrGiDrawable* drawable); // and its children
    bool eraseSameLine(const ZrGiDrawable* drawable, Mode mode, int order);
};

ZrGiTransientManagerImp* currentTransients(); // null without a document
