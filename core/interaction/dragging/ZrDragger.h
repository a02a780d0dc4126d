// The drag engine of one document's display.
#pragma once

#include <memory>

#include "base/forward.h"
#include "display/drag_picture.h"
#include "geometry/points.h"
#include "runtime/status.h"

class ZrDragCallbackVoid;
class IZrEdDraggerKeyHandler;
class ZrEdDraggerKeyInputMonitor;
class ZrEdDragStyle;
class ZrDynamicDimManager;
class ZrGeMatrix3d;

class ZrDragger final : public DragPicture
{
public:
    ZrDragger();
    ~ZrDragger();
    ZrDragger(const ZrDragger&) = delete;
    ZrDragger& operator=(const ZrDragger&) = delete;

    // The engine of a document; null while nobody shows it.
    static ZrDragger* of(const ZrApDocument* document);

    int start(int flags, const ZrDragCallbackVoid* draw, SSet* set, ZrEdDraggerCallback* callback,
              bool keepGraphics, ZrRxObject* customData, const ZrEdDragStyle* style);
    void end();
    void cancel();

    // One drag, from its first sample to its last. An asynchronous one goes on afterwards: its owner supplies
    // the samples.
    int subDrag(ZrEdDragger* dragger);
    int subDragProcessSample(ZrEdDragger* dragger, const ZrGePoint3d& point);
    int doSample(const ZrEdDragger* dragger, ZrGePoint3d& point);

    // Drag graphics.
    void dragon();
    void dragoff(bool erase);
    void dragclr(); // also what a drag has left to be seen
    bool subDrawEntity(ZrDbEntity* entity, int index, bool asynchronous); // false: left off for new input
    // The engine keeps the copy until the object is copied anew or the drag ends.
    Zorv::ErrorStatus subCloneEntity(const ZrDbEntity* entity, ZrDbEntity*& clone, int index);
    ZrDbEntity* copyOf(const ZrDbObjectId& original) const; // null: there is none
    Zorv::ErrorStatus setEntityDragStyle(ZrDbObjectId entity, const ZrEdDragStyle& style);
    void restoreHiddenEntities(); // before a command changes them: shaded views show their lines alone

    // For samplers whose objects keep their shape: what the drawing shows of them is shown once more, moved
    // by the vector (local), however many they are. Null: they are drawn as the callbacks change them.
    void setDrugmoveOffset(const ZrGeVector3d* offset);
    // Where what a callback draws lies now (world). It is drawn once and follows from then on; when it turns
    // or grows it is drawn anew, unless that takes long. Null: it is drawn anew each time.
    void setDrugmovePlace(const ZrGeMatrix3d* place);
    // Others change the objects after each sample: none of these shortcuts shows that.
    void drawEachObject();
    void drawCopy(ZrDbObjectId original, ZrDbEntity* copy, int index); // between two samples
    void refresh();                                                    // after the view has changed

    // A drag inside a drag: of a transparent command, or of a request that a sampler makes. The outer one
    // draws itself anew afterwards.
    void dragpush() override;
    void dragpop() override;

    ZrEdDragger* apiDragger() const; // null between drags
    SSet* dragSet() const;
    void setDragSet(SSet* set);
    ZrDynamicDimManager* dynDimManager() const;
    void setDynDimManager(ZrDynamicDimManager* manager); // not owned
    void forget(const ZrDynamicDimManager* manager);     // also in drags further out
    // The sizes of one dragged object of the drawing; null: those of what is in none.
    void updateDynamicDimension(ZrDbObjectId entity);
    void resetDynamicDimensionsGraphics(); // before their owner makes others
    void handleMainFrameMoved();           // all sizes, in the scale of the new window
    ZrEdDraggerKeyInputMonitor& keyInputMonitor() const;
    void forget(const IZrEdDraggerKeyHandler* handler); // also in drags further out
    ZrGePoint3d samplePoint() const;
    ZrDbEntity* dragEntity() const; // a single entity without a drawing that a command drags
    void setDragEntity(ZrDbEntity* entity);
    // In drags of this document. What is typed for a single point counts all the same.
    void enableSnapping(bool on);
    bool isSnappingEnabled() const;

private:
    struct Level;
    struct State;
    std::unique_ptr<State> m;

    Level& level() const;
    void begin(ZrEdDragger* dragger);
    void finish(ZrEdDragger* dragger);
    void finishAsynchronous(int status);
    int process(ZrEdDragger* dragger);
    void drugdraw(ZrEdDragger* dragger);
    void showLinesOfOriginals(const ZrEdDragger& dragger);
    void drawSet(ZrEdDragger* dragger);
    void drawItem(ZrEdDragger* dragger, ZrDbObjectId original, int index);
    Zorv::ErrorStatus makeClone(const ZrDbEntity& entity, ZrDbEntity*& clone, int index);
    bool drugmove();
    bool drawTurned();
    void copyOriginals();
    void copyFaces();
    void drawOnce();
    bool followPlace();
    void offsetDrugmoveVector(const ZrGeVector3d& world);
    bool hasLeftForSheet();
    void tellObjects(int status);
    bool updateEntity(ZrEdDragger* dragger, int index);
};
