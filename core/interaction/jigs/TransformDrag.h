// Asks for input while the selected objects follow it.
#pragma once

#include <functional>
#include <vector>

#include "dragging/drag_hooks.h"
#include "dragging/ZrEdDraggerManager.h"
#include "geometry/matrices.h"

class SSet;
class ZrDbEntity;
struct ent_id;

// How one object of a selection follows.
using ObjectChange = void (*)(ZrDbEntity& object, const ent_id& entry, const ZrGeMatrix3d& matrix);
void takeWhole(ZrDbEntity& object, const ent_id& entry, const ZrGeMatrix3d& matrix);
void takeSelected(ZrDbEntity& object, const ent_id& entry, const ZrGeMatrix3d& matrix); // only its parts
// Only the points that lay in the area which selected the object; of a picked one all.
void stretchSelectedPoints(ZrDbEntity& object, const ent_id& entry, const ZrGeMatrix3d& matrix);
bool isStretchedWhole(const ent_id& entry); // it was picked by itself, not with a window
bool isReachedByStretch(const ZrDbEntity& object, const ent_id& entry); // else it stays as it is

// What constrained objects are told of the drag.
struct DragPurpose {
    ZrEdDragContext context = kDragOther;
    unsigned long flags = 0; // AssocDraggerParams
};

class TransformDrag : public ZrEdDraggerCallback
{
public:
    // Reads the next input and says where it takes the objects (world). The answer is a drag status.
    using Sampler = std::function<int(ZrGeMatrix3d& matrix)>;
    // Where the objects are shown, if it is more than one place.
    using Places = std::function<std::vector<ZrGeMatrix3d>(const ZrGeMatrix3d& matrix)>;

    TransformDrag(const DragPurpose& purpose, Sampler sampler, ObjectChange change = takeWhole,
                  Places places = {});
    ~TransformDrag() override;
    TransformDrag(const TransformDrag&) = delete;
    TransformDrag& operator=(const TransformDrag&) = delete;

    void keepPicture() { m_keepsPicture = true; } // as long as this lives: more is asked about it
    int run(SSet& objects, bool originalsStay);
    const ZrGeMatrix3d& matrix() const { return m_matrix; }

private:
    ZrEdJig::DragStatus subSample(const ZrEdDragger* dragger, ZrGePoint3d& point) override;
    ZrDbEntity* subCloneEntity(const ZrEdDragger* dragger, const ZrDbEntity* entity, int index) override;
    ZrEdJig::DragStatus subUpdateEntity(const ZrEdDragger* dragger, ZrDbEntity* copy, int index) override;
    Zorv::ErrorStatus subDrawEntity(const ZrEdDragger* dragger, const ZrDbEntity* copy, int index) override;

    AssocDraggerParams m_purpose;
    std::vector<const ent_id*> m_objects; // while the drag runs
    Sampler m_sampler;
    ObjectChange m_change;
    Places m_places;
    bool m_looksTheSame = true; // as the objects do meanwhile
    bool m_mayMirror = false;   // their picture
    bool m_keepsPicture = false;
    ZrGeMatrix3d m_matrix, m_seen; // the last answer, and what the picture shows
};
