// The transients of one document. Each is one segment of the display, for all viewports that show it. They
// are drawn when the next picture is due.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <unordered_map>

#include "application/document_region.h"
#include "base/forward.h"
#include "database/ZrDbExtents.h"
#include "geometry/points.h"
#include "gi/ZrGiTransientManager.h"
#include "graphics/vrel.h"
#include "transients/GsTransientManager.h"

class ZrEdSelectedTransient;
class ZrRxObject;
class ZrTransientOcttree;
struct LogicalWindow;
struct TransientPlaces;

class ZrGiTransientManagerImp : public ZrGiTransientManager
{
public:
    explicit ZrGiTransientManagerImp(ZrDocGlobals& globals); // of their document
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
    ZrGsModel* getZrGsModel(Mode mode, int order, int viewport) override;

    const ZrApDocument* document() const { return m_owner; }
    bool shows(const ZrRxObject* drawable) const { return m_shown.contains(drawable); }
    void forget(const ZrRxObject* drawable);                // it ends: only its picture is touched
    std::vector<ZrGiDrawable*> getRootDrawableList() const; // the lowest first
    // What is seen of it now, in the world. It is shown, or part of a compound that is.
    ZrDbExtents boundsOf(const ZrGiDrawable& drawable);
    // What lies under a window of a viewport: one answer for each marker of each transient, the lowest first.
    std::vector<ZrEdSelectedTransient> selectTransientsByBound(const ZrViewport& viewport,
                                                               const LogicalWindow& window);
    void refresh();                                        // before each picture: where the view has changed
    Vrel::Segment segmentOf(const ZrGiDrawable& drawable); // drawn by now; 0: it isn't shown
    Vrel::Segment firstAboveObjects() const; // the lowest one that lies over the drawing; 0: none does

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
        bool isOutdated = true;
        unsigned picture = 0;                 // for which it was drawn last
        std::optional<std::size_t> strokeKey; // of one that has a twin
    };
    // What a viewport looked like when its transients were drawn.
    struct Seen {
        const ZrGsView* inSpace = nullptr;
        int view[4] = {};
        double unitsPerDisplay = 0;
        ZrGeVector3d direction;
        bool isLeftOut = false;
        bool operator==(const Seen& other) const;
    };

    ZrApDocument* const m_owner;
    DestroyedDocWatcher m_document;
    ZrDisplay* const m_display;
    std::map<const ZrRxObject*, Shown> m_shown;
    std::unordered_multimap<std::size_t, ZrGiDrawable*> m_strokes; // by their keys
    std::map<int, Seen> m_seen;                                    // by window number
    // For those who pick, by index of the viewport: from the first question on.
    std::map<int, std::unique_ptr<ZrTransientOcttree>> m_places;
    std::set<ZrGiDrawable*> m_unplaced; // drawn since the last question
    unsigned m_count = 0, m_picture = 0;
    bool m_isDrawing = false;
    GsTransientManager m_inSpace;

    bool isCurrent() const;
    Shown* find(const ZrRxObject* drawable);
    const Shown& rootOf(const Shown& shown) const;
    void markOutdated(const ZrGiDrawable* drawable);
    void askForPicture();
    void noteChangedViews();
    std::vector<const ZrGiDrawable*> outdatedOnes(); // in the order in which to draw them
    void drawTree(const ZrGiDrawable* drawable);     // and its children
    void drawNow(Shown& shown);
    static TransientPlaces placesOf(const Shown& root);
    void showInSpace(const Shown& shown);
    static Viewports orAllOnScreen(const Viewports& viewports);
    static bool isBefore(const Shown& a, const Shown& b); // of one mode, from the bottom up
    bool isBelow(const Shown* a, const Shown* b) const;   // of all
    std::vector<const Shown*> fromBottomUp() const;
    void openSegment(const Shown& shown, DrawingMode mode) const;
    Vrel::Segment segmentBelow(const Shown& shown) const;
    Vrel::Segment lastSegmentOf(const Shown& shown) const;
    void removePicture(Shown& shown);
    void place(const Shown& shown, int viewport, ZrTransientOcttree& places) const;
    const ZrTransientOcttree& placesIn(const ZrViewport& viewport);
    void remove(const ZrRxObject* drawable); // and its children
    void clearLayer(DrawingMode mode, const Viewports& viewports);
    bool eraseSameLine(const ZrGiDrawable* drawable, Mode mode, int order, const Viewports& viewports);
};

ZrGiTransientManagerImp* currentTransients(); // null without a document

// For who remembers what is under the pointer. True, so that a constant can register.
bool whenTransientIsErased(void (*follow)(const ZrApDocument* document, const ZrGiDrawable* transient));
