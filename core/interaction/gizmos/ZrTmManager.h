// The tools that one document shows. They go with the last of their objects.
#pragma once

#include <vector>

#include "database/ZrDbObjectReactor.h"
#include "gizmos/ZrGzManager.h"
#include "gizmos/ZrTmTool.h"

class ZrApDocument;
class ZrDocGlobals;
class SSet;

class ZrTmManager : public ZrDbEntityReactor, private ZrGzManagerReactor
{
public:
    explicit ZrTmManager(ZrDocGlobals& globals);
    ~ZrTmManager() override;
    static ZrTmManager* GetInstance(); // of the current document; null without one

    bool add(ZrTmTool* tool);
    bool erase(ZrTmTool* tool);

    // Between two corners in display coordinates. True: a tool has taken it, and no object is selected.
    bool doWindowOrCrossing(const ZrGePoint2d& from, const ZrGePoint2d& to);
    void clearAllSelection();
    void eraseAll();

    // What is picked shows tools of its own, until something else is. Null: nothing is.
    void doPickFirst(const SSet* picked);
    void followDrag();                                                 // these look as the copies do
    void enableAllBut(const ZrDbObjectIdArray& entities, bool enable); // those of all other objects

    bool setDragged(ZrTmTool* tool); // false: it isn't shown. Null: none is
    ZrTmTool* dragged() const { return m_dragged; }

    bool showGizmoAt(ZrTmTool* tool, const wchar_t* name, const ZrGePoint3d& place);
    bool hideGizmo(const ZrTmTool* tool);
    bool hasLentGizmo() const { return m_lender != nullptr; }
    // False: no tool has lent the gizmo for this object, or it leaves that to others.
    bool transformEntity(ZrDbEntity* entity, const ZrDbObjectId& original, const ZrGeMatrix3d& matrix);

    void modified(const ZrDbObject* object) override;
    void erased(const ZrDbObject* object, bool isErasing) override;

private:
    struct Service {
        ZrDbObjectId entity;
        ZrTmTool* tool;
    };
    ZrApDocument* const m_document;
    std::vector<ZrTmTool*> m_shown;
    std::vector<Service> m_services;
    std::vector<std::unique_ptr<ZrTmTool>> m_ofPicked;
    ZrTmTool* m_dragged = nullptr;
    ZrTmTool* m_lender = nullptr; // of the gizmo that is shown

    void gizmoToBeHidden(ZrGzGizmo* gizmo) override;

    template <class Test> void endServices(Test test);
};
