/*
 * Joins a tool to the manager of the current document, leads input from the display to it and runs
 * its drags. The drawable points back to its tool, and an input extension on the drawable's class
 * finds by that whom an event is for. A drag is a command: startDrag() marks the tool at the
 * manager, DraggerAction() picks it up there, wraps a copy of its first entity in a jig and
 * reports the outcome to onDragEnd(). The acquire functions ask that jig, so they work only while
 * m_drag is set.
 */
#include "gizmos/ZrTmTool.h"

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "dragging/dragger.h"
#include "dragging/ZrDragger.h"
#include "gizmos/private/gizmo_input.h"
#include "gizmos/ZrTmManager.h"
#include "pal/messages.h"

ZR_RX_QUEUED_CLASS(ZrTmTool, L"ZrTmTransient", zrrxInstantiateClass<ZrTmTool>)

namespace WindowMessage = zr::WindowMessage;

namespace
{
// What the display knows of a tool: its class is that by which the pointer finds the way to it.
class ZrTmToolImp : public ZrTmTransientImp
{
    ZR_RX_MEMBERS(ZrTmToolImp)

public:
    ZrTmTool* tool = nullptr;
};
ZR_RX_QUEUED_CLASS(ZrTmToolImp, L"ZrTmTransientImp", nullptr)

class ToolInput : public ZrEdInputProcessorExtension
{
public:
    static void attach()
    {
        static ToolInput input;
        if (!ZrTmToolImp::desc()->getX(desc()))
            ZrTmToolImp::desc()->addX(desc(), &input);
    }

    bool onDeviceInput(ZrGiDrawable* drawable, long long part, unsigned message, unsigned long long word,
                       long long place) override
    {
        ZrTmTool& tool = toolOf(drawable);
        // During a drag the tool gets no device input. Only a left release matters here, and only
        // while this drawable has the capture.
        if (tool.isDragging()) {
            if (message == WindowMessage::LeftUp && getCapture() == drawable)
                m_press.end(zr::pointerAt(place));
            return false;
        }
        const bool isUsed = tool.isEnabled() && tool.onDeviceInput(part, message, word, place);
        // The tool may have called startDrag() in its handler, so the question is put again; only
        // then does this press begin a drag.
        if (message == WindowMessage::LeftDown && tool.isDragging())
            m_press.begin(drawable, zr::pointerAt(place));
        return isUsed;
    }
    bool onInputPoint(ZrGiDrawable* drawable, long long, const ZrEdInputPoint* point,
                      ZrEdInputPointFilterResult& result) override
    {
        return toolOf(drawable).onInputPoint(point, result);
    }
    void onCaptured(ZrGiDrawable* drawable) override { toolOf(drawable).onCaptured(); }
    void onCaptureReleased(ZrGiDrawable* drawable) override { toolOf(drawable).onCaptureReleased(); }

private:
    static ZrTmTool& toolOf(ZrGiDrawable* drawable) { return *ZrTmToolImp::cast(drawable)->tool; }

    DragPress m_press;
};
} // namespace

ZrTmTool::ZrTmTool() : ZrTmTransient(std::make_unique<ZrTmToolImp>())
{
    ToolInput::attach();
    // Needed before any input arrives, as toolOf() follows the pointer without a test. The cast
    // holds because the base was just given a ZrTmToolImp.
    static_cast<ZrTmToolImp*>(drawable())->tool = this;
}

ZrTmTool::~ZrTmTool()
{
    // The tool may be shown in another document than the current one; erase() does nothing where
    // it isn't known. The derived part is gone by now, so erase() reaches only the hooks of
    // ZrTmTool: a class that needs its own onHide() must be hidden earlier.
    if (const ZrApDocImpManager* const documents = ZrApDocImpManager::zrDocMgrObj())
        for (ZrApDocImpDocument* const document : documents->documents())
            document->globals()->part<ZrTmManager>().erase(this);
}

bool ZrTmTool::show()
{
    ZrTmManager* const manager = ZrTmManager::GetInstance();
    return manager && manager->add(this);
}

bool ZrTmTool::hide()
{
    ZrTmManager* const manager = ZrTmManager::GetInstance();
    return manager && manager->erase(this);
}

bool ZrTmTool::onSelectionChanging(const Markers& wanted, Markers& result)
{
    result = wanted;
    return true;
}

bool ZrTmTool::onDeviceInput(long long, unsigned, unsigned long long, long long)
{
    return false;
}

bool ZrTmTool::setCapture()
{
    return ZrEdInputProcessorExtension::setCapture(drawable()) == Zorv::eOk;
}

bool ZrTmTool::releaseCapture()
{
    return ZrEdInputProcessorExtension::getCapture() == drawable() &&
           ZrEdInputProcessorExtension::releaseCapture() == Zorv::eOk;
}

bool ZrTmTool::showGizmoAt(const wchar_t* name, const ZrGePoint3d& place)
{
    ZrTmManager* const manager = ZrTmManager::GetInstance();
    return manager && manager->showGizmoAt(this, name, place);
}

bool ZrTmTool::hideGizmo()
{
    ZrTmManager* const manager = ZrTmManager::GetInstance();
    return manager && manager->hideGizmo(this);
}

// Drags

namespace
{
class ToolDrag : public ZrEdJig
{
public:
    ToolDrag(ZrTmTool& tool, const ZrDbObjectId& id) : m_tool(tool), m_id(id)
    {
        if (const ZrDbObjectPointer<ZrDbEntity> original(id); original)
            m_copy.reset(ZrDbEntity::cast(original->clone()));
    }

    DragStatus sampler() override
    {
        ZrGePoint3d point;
        // The point is dropped here. update() gets only the copy and the id, so a tool must keep
        // what it needs from its sampler.
        return m_tool.sampler(point);
    }
    bool update() override { return m_tool.update(m_copy.get(), m_id); }
    ZrDbEntity* entity() const override { return m_copy.get(); }
    ZrArray<ZrDbDimData*>* dimData(double scale) override { return m_tool.getDimDataArray(scale); }
    Zorv::ErrorStatus setDimValue(const ZrDbDimData* size, double value) override
    {
        return m_tool.setDimValue(size, value) ? Zorv::eOk : Zorv::eBadArgument;
    }

private:
    ZrTmTool& m_tool;
    const ZrDbObjectId m_id;
    std::unique_ptr<ZrDbEntity> m_copy;
};
} // namespace

bool ZrTmTool::startDrag()
{
    ZrTmManager* const manager = ZrTmManager::GetInstance();
    // Comes before the command, for DraggerAction() finds the tool only through the manager. Fails
    // if the tool isn't shown or a drag goes on.
    if (!manager || !manager->setDragged(this))
        return false;
    DragPress::run(L"'_.ZRTMDRAGACTION ");
    return true;
}

bool ZrTmTool::isDragging() const
{
    const ZrTmManager* const manager = ZrTmManager::GetInstance();
    return manager && manager->dragged() == this;
}

// The tool may be gone afterwards.
void ZrTmTool::DraggerAction()
{
    ZrTmManager* const manager = ZrTmManager::GetInstance();
    ZrTmTool* const tool = manager ? manager->dragged() : nullptr;
    if (!tool)
        return;
    ToolDrag drag(*tool, tool->entities()[0]);
    // Set before onDragStart(), so that a prompt and keywords can be given there.
    tool->m_drag = &drag;
    const ZrEdJig::DragStatus status = tool->onDragStart() ? drag.drag() : ZrEdJig::Cancelled;
    // erase() clears dragged(), also when the tool is destroyed during the drag, so this test
    // comes before any use of the pointer.
    if (ZrTmManager::GetInstance() != manager || manager->dragged() != tool)
        return;
    tool->m_drag = nullptr;
    // Ends the drag before the hook runs: in onDragEnd() isDragging() is false, and the manager
    // would accept a new drag.
    manager->setDragged(nullptr);
    tool->onDragEnd(status);
}

ZrDbEntity* ZrTmTool::dragCloneEntity(const ZrDbObjectId& id) const
{
    // In a drag of its own only the first entity has a copy: with 7 and 8 served, 7 gives it and 8
    // gives null. Otherwise the running command is asked.
    if (m_drag)
        return entities()[0] == id ? m_drag->entity() : nullptr;
    const ZrDragger* const engine = curDragger();
    return engine ? engine->copyOf(id) : nullptr;
}

ZrEdJig::DragStatus ZrTmTool::acquirePoint(ZrGePoint3d& point)
{
    return m_drag ? m_drag->acquirePoint(point) : ZrEdJig::Cancelled;
}

ZrEdJig::DragStatus ZrTmTool::acquirePoint(ZrGePoint3d& point, const ZrGePoint3d& from)
{
    return m_drag ? m_drag->acquirePoint(point, from) : ZrEdJig::Cancelled;
}

ZrEdJig::DragStatus ZrTmTool::acquireAngle(double& angle)
{
    return m_drag ? m_drag->acquireAngle(angle) : ZrEdJig::Cancelled;
}

ZrEdJig::DragStatus ZrTmTool::acquireDistance(double& distance)
{
    return m_drag ? m_drag->acquireDist(distance) : ZrEdJig::Cancelled;
}

void ZrTmTool::setKeywordList(const wchar_t* keywords)
{
    if (m_drag)
        m_drag->setKeywordList(keywords);
}

void ZrTmTool::setDisplayPrompt(const ZrString& question)
{
    // Passed as an argument, so a percent sign in the question stays text.
    if (m_drag)
        m_drag->setDispPrompt(L"%s", question.c_str());
}
